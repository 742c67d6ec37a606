// The page on which people make game systems of their own. Only the computer that hosts the games shows it.
import { useState } from 'react'
import { isRecord } from '../../../engine/records.ts'
import type { EditorReads } from '../../../protocol/index.ts'
import { useAnswer } from '../service/use-answer.ts'
import { askEditor } from '../stored/editor-key.ts'
import { LoneCard } from '../ui/LoneCard.tsx'
import { Wordmark } from '../ui/Wordmark.tsx'
import { EditorStart } from './EditorStart.tsx'
import { PackEditor } from './PackEditor.tsx'
import './SystemEditor.css'

/** In the address. A game may be called that too, and is opened from there. */
const START = 'start'

export function SystemEditor() {
  const answer = useAnswer('/api/editor/allowed', askEditor)
  const [id, setId] = useState(idInAddress)
  function open(next: string | null) {
    setEditorAddress(next ?? START)
    setId(next)
  }
  if (answer === undefined) return <p className="editor-waiting hint">Opening the editor…</p>
  if (!isAllowed(answer)) return <Elsewhere />
  if (id === null) return <EditorStart onOpen={open} />
  const { functions = [] } = answer
  return <PackEditor key={id} id={id} functions={functions} onBack={() => open(null)} />
}

/** Null on the start screen. */
function idInAddress(): string | null {
  const named = new URLSearchParams(location.search).get('edit-system')
  return named === START ? null : named || null
}

/** The address names what is shown, so that loading the page anew shows it again. */
function setEditorAddress(id: string): void {
  history.replaceState(null, '', `/?edit-system=${encodeURIComponent(id)}`)
}

type Allowed = Partial<EditorReads['/api/editor/allowed']>

const isAllowed = (answer: unknown): answer is Allowed =>
  isRecord(answer) && answer.allowed === true

function Elsewhere() {
  return (
    <LoneCard>
      <h1>
        <Wordmark />
      </h1>
      <p>
        The game-system editor opens on the computer that hosts your games — press{' '}
        <b>Make or edit a game system</b> in the Quorvell app there.
      </p>
      <p className="hint">
        Was the server started without the app? Then open the address for this machine that it
        printed, and add “?edit-system” in the browser’s address bar.
      </p>
      <a className="button" href="/">
        Back to the games
      </a>
    </LoneCard>
  )
}
