import { useRef, useState } from 'react'
import {
  type BanRow,
  MODERATION_MINUTES,
  type ModerateRequest,
  refused,
} from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { Field } from '../ui/Field.tsx'
import { Row, Rows } from '../ui/Rows.tsx'
import { Segments } from '../ui/Segments.tsx'
import { useAsked } from '../ui/use-asked.ts'
import { useNote } from '../ui/use-note.ts'
import { GiveSeat } from './GiveSeat.tsx'
import { useModerationLists } from './use-moderation-lists.ts'

const IN_WORDS = { 5: '5 min', 15: '15 min', 60: '1 hour', 1440: 'Today' }
const SPANS = MODERATION_MINUTES.map((minutes) => ({
  key: `${minutes}` as const,
  name: IN_WORDS[minutes],
}))

/** How a GM keeps order: who steps away, who is quiet for a while, and who may come back. */
export function ModerationPanel({ table }: { table: TableHandle }) {
  const panel = useRef<HTMLElement>(null)
  const [lists, setLists] = useModerationLists(table, panel)
  const players = table.use((state) => state.players)
  const ownId = table.use(({ me }) => me?.id)
  const isHost = table.use(({ me }) => me?.isGM === true && !me.coGM)
  const [pickedId, setPickedId] = useState('')
  const [span, setSpan] = useState<(typeof SPANS)[number]['key']>('15')
  const { busy, ask } = useAsked()
  const { note, say } = useNote()

  const people = players.filter(({ id }) => id !== ownId)
  const picked = people.find(({ id }) => id === pickedId)

  async function moderate(asked: ModerateRequest) {
    const answer = await ask(() => table.moderate(asked))
    if (refused(answer)) return say(answer)
    // A host needn't know of seats that were set aside.
    setLists((before) => ({ ...before, ...answer }))
    setPickedId('')
  }
  const act = (action: ModerateRequest['action'], more: Partial<ModerateRequest> = {}) => {
    if (picked) moderate({ action, seatId: picked.id, ...more })
  }
  async function appoint() {
    if (!picked) return
    const { id, name, coGM } = picked
    const asked = ask(() => table.coGM(id, !coGM))
    say(asked, coGM ? `${name} is a player again.` : `${name} is now a co-GM.`)
  }
  const minutes = Number(span)
  return (
    <section ref={panel} className="moderation">
      <h2 className="label">People at this table</h2>
      {people.length === 0 ? (
        <p>Nobody else is here yet.</p>
      ) : (
        <>
          <Field label="Who">
            <select
              className="input"
              value={picked?.id ?? ''}
              disabled={busy}
              onChange={({ target }) => setPickedId(target.value)}
            >
              <option value="">Pick somebody…</option>
              {people.map(({ id, name, isGM, coGM, online }) => (
                <option key={id} value={id}>
                  {name}
                  {coGM ? ' (co-GM)' : isGM && ' (host)'}
                  {!online && ' (away)'}
                </option>
              ))}
            </select>
          </Field>
          <div className="sidebar-line">
            <span>For</span>
            <Segments
              label="For"
              options={SPANS}
              chosen={span}
              disabled={busy}
              onChoose={setSpan}
            />
          </div>
          <div className="sidebar-line">
            {isHost && (
              <Button
                size="small"
                title={
                  picked?.coGM
                    ? 'Back to being a player.'
                    : 'They get the GM’s view and tools, to run the game with you.'
                }
                asks
                off={busy}
                disabled={!picked || (picked.isGM && !picked.coGM)}
                onClick={appoint}
              >
                {picked?.coGM ? 'Remove co-GM' : 'Make co-GM'}
              </Button>
            )}
            <Button
              size="small"
              title="Out now. They can come back."
              asks
              off={busy}
              disabled={!picked}
              onClick={() => act('kick')}
            >
              Ask to step away
            </Button>
            <Button
              size="small"
              title="They keep their seat, their character and their turn. Their messages stop."
              asks
              off={busy}
              disabled={!picked}
              onClick={() => act('mute', { minutes })}
            >
              Mute
            </Button>
            <Button
              size="small"
              title="Out now, and they cannot come back until the time is up."
              asks
              off={busy}
              disabled={!picked}
              onClick={() => act('timeout', { minutes })}
            >
              Time out
            </Button>
            <Button
              look="remove"
              size="small"
              title="Out, and not coming back until you lift it."
              asks
              off={busy}
              disabled={!picked}
              onClick={() => {
                const sure = `Ban ${picked?.name} from this table? They can’t rejoin until you lift it, and you can lift it from this panel.`
                if (window.confirm(sure)) act('ban')
              }}
            >
              Ban
            </Button>
          </div>
          <p>
            Asking somebody to step away is not a ban — they can rejoin. Muting keeps them in the
            fight, which is usually what you want mid-combat.
          </p>
        </>
      )}
      <GiveSeat table={table} setAside={lists.setAside} />
      <Lifted
        title="Kept out"
        entries={lists.banned}
        nameless="Somebody, before names were kept"
        facts={({ until, ends, by, reason }) =>
          `${until === null ? '' : 'back '}${ends}${by && ` · by ${by}`}${reason && ` · ${reason}`}`
        }
        words="Let them back"
        busy={busy}
        onLift={(token) => moderate({ action: 'unban', token })}
      />
      <Lifted
        title="Muted"
        entries={lists.muted}
        nameless="Somebody"
        facts={({ ends }) => ends}
        words="Let them speak"
        busy={busy}
        onLift={(token) => moderate({ action: 'unmute', token })}
      />
      {note && <p role="status">{note}</p>}
    </section>
  )
}

/** What was decided about people, until it is lifted. */
function Lifted({
  title,
  entries,
  nameless,
  facts,
  words,
  busy,
  onLift,
}: {
  title: string
  entries: BanRow[]
  nameless: string
  facts: (entry: BanRow) => string
  words: string
  busy: boolean
  onLift: (token: string) => void
}) {
  if (entries.length === 0) return null
  return (
    <>
      <h3 className="label">{title}</h3>
      <Rows label={title}>
        {entries.map((entry) => (
          <Row key={entry.token} name={entry.name || nameless} facts={facts(entry)}>
            <Button asks size="small" off={busy} onClick={() => onLift(entry.token)}>
              {words}
            </Button>
          </Row>
        ))}
      </Rows>
    </>
  )
}
