import { type FormEvent, useState } from 'react'
import { isRecord } from '../../../engine/records.ts'
import {
  type EditorReads,
  MAX_SYSTEM_NAME,
  type PackListItem,
  refuse,
} from '../../../protocol/index.ts'
import { ask as post } from '../service/post-json.ts'
import { useAnswer } from '../service/use-answer.ts'
import { askEditor } from '../stored/editor-key.ts'
import { Button } from '../ui/Button.tsx'
import { Field } from '../ui/Field.tsx'
import { useAsked } from '../ui/use-asked.ts'
import { Wordmark } from '../ui/Wordmark.tsx'
import { DiceWays } from './form/DiceWays.tsx'
import './EditorStart.css'

/** One's own games, a new one, and those to begin from. */
export function EditorStart({ onOpen }: { onOpen: (id: string) => void }) {
  const packs = usePacks()
  const [name, setName] = useState('')
  const [isPool, setIsPool] = useState(false)
  const { busy, problem, ask, heard } = useAsked()

  async function openMade(made: () => ReturnType<typeof make>) {
    const answer = await ask(made)
    if (!('error' in answer)) onOpen(answer.id)
  }
  function submit(event: FormEvent) {
    event.preventDefault()
    if (name.trim() === '') heard(refuse('Give it a name first.'))
    else openMade(() => make(name, isPool))
  }
  const yours = packs?.yours ?? []
  return (
    <main className="editor-start">
      <h1>
        <Wordmark /> <small>game systems</small>
      </h1>
      <div>
        <div>
          <section>
            <h2 className="name">Your games</h2>
            {yours.length === 0 && (
              <p className="hint">{packs ? 'You haven’t made one yet.' : 'Looking…'}</p>
            )}
            <ul>
              {yours.map(({ file, id, name: title, readable }) => (
                <li key={file}>
                  <b className="name">{title}</b>
                  {readable && id !== null ? (
                    <Button size="small" aria-label={`Edit ${title}`} onClick={() => onOpen(id)}>
                      Edit
                    </Button>
                  ) : (
                    <span className="hint">this file needs fixing by hand first</span>
                  )}
                </li>
              ))}
            </ul>
          </section>
          <section>
            <h2 className="name">Make a new one</h2>
            <form onSubmit={submit}>
              <Field label="What’s it called?">
                <input
                  className="input"
                  maxLength={MAX_SYSTEM_NAME}
                  placeholder="The name of your game"
                  autoComplete="off"
                  value={name}
                  onChange={({ target }) => setName(target.value)}
                />
              </Field>
              <DiceWays
                one="Roll one die and add a number"
                handful="Roll a handful of dice and count the hits"
                notes={['(like a d20 game)', '(a dice-pool game)']}
                isPool={isPool}
                onChoose={setIsPool}
              />
              <Button look="main" type="submit" off={busy}>
                Make it
              </Button>
            </form>
          </section>
        </div>
        <section>
          <h2 className="name">Or start from a game that already works</h2>
          <p className="hint">
            You get your own copy to change. The original stays exactly as it is.
          </p>
          <ul>
            {packs &&
              startersOf(packs).map(({ file, id, name: title }) => (
                <li key={file}>
                  <b className="name">{title}</b>
                  <Button
                    size="small"
                    aria-label={`Make a copy of ${title}`}
                    off={busy}
                    onClick={() => openMade(() => copy(id))}
                  >
                    Make a copy
                  </Button>
                </li>
              ))}
          </ul>
        </section>
      </div>
      {problem && <p role="alert">{problem}</p>}
    </main>
  )
}

const make = (name: string, pool: boolean) =>
  post('/api/editor/new', { name, pool }, undefined, askEditor)
const copy = (id: string) => post('/api/editor/copy', { id }, undefined, askEditor)

type Packs = EditorReads['/api/editor/packs']
type Readable = PackListItem & { id: string }

const startersOf = ({ builtIn, yours }: Packs): Readable[] =>
  [...builtIn, ...yours].filter((pack): pack is Readable => pack.readable && pack.id !== null)

/** Null until the list is there. */
function usePacks(): Packs | null {
  const answer = useAnswer('/api/editor/packs', askEditor)
  if (answer === undefined) return null
  return isPacks(answer) ? answer : { yours: [], builtIn: [] }
}

const isPacks = (answer: unknown): answer is Packs =>
  isRecord(answer) && Array.isArray(answer.yours) && Array.isArray(answer.builtIn)
