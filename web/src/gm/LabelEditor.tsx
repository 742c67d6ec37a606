import { useCallback, useMemo, useState } from 'react'
import { own } from '../../../engine/records.ts'
import { refused } from '../../../protocol/index.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import type { TableHandle } from '../table/handle.ts'
import { kept } from '../table/kept.ts'
import type { TableState } from '../table/types.ts'
import { Button } from '../ui/Button.tsx'
import { PanelPart } from '../ui/PanelPart.tsx'
import { SearchBox } from '../ui/SearchBox.tsx'
import { useAsked } from '../ui/use-asked.ts'
import { LabelRow } from './LabelRow.tsx'
import { findWords, labelGroups } from './label-groups.ts'
import './LabelEditor.css'

const NO_LABELS: Record<string, string> = {}
const labelsOf = kept(({ room }: TableState) => room?.labels ?? NO_LABELS)

/** The table's own words for what stands on the sheets. */
export function LabelEditor({ table, pack }: { table: TableHandle; pack: PackFile | null }) {
  const [open, setOpen] = useState(false)
  return (
    <PanelPart
      title="Names on the sheet"
      beside={
        <Button size="small" aria-expanded={open} onClick={() => setOpen(!open)}>
          {open ? 'Hide' : 'Rename things'}
        </Button>
      }
    >
      {!open && (
        <p className="hint">
          Call anything whatever your table calls it — Inspiration to Luck, Hit Dice to Wind. Yours
          alone; the game system isn’t changed.
        </p>
      )}
      {open && !pack && (
        <p className="hint" role="status">
          Loading the game system…
        </p>
      )}
      {open && pack && <Words table={table} pack={pack} onDone={() => setOpen(false)} />}
    </PanelPart>
  )
}

function Words({
  table,
  pack,
  onDone,
}: {
  table: TableHandle
  pack: PackFile
  onDone: () => void
}) {
  const labels = table.use(labelsOf)
  const groups = useMemo(() => labelGroups(pack), [pack])
  const [query, setQuery] = useState('')
  const { problem, ask, heard } = useAsked()
  const rename = useCallback(
    async (key: string, name: string) => {
      const answer = await table.setLabel(key, name)
      heard(answer)
      return !refused(answer)
    },
    [table, heard],
  )
  const found = findWords(groups, labels, query)
  const renamed = Object.keys(labels)
  async function resetAll() {
    if (!window.confirm(`Put the game system’s own words back for all ${renamed.length}?`)) return
    await ask(async () => {
      // One after another: each is told to the whole table.
      for (const key of renamed) {
        const answer = await table.setLabel(key, '')
        if (refused(answer)) return answer
      }
      return {}
    })
  }
  return (
    <div className="label-editor">
      <SearchBox
        label="Find a name…"
        value={query}
        onChange={setQuery}
        beside={
          <>
            {renamed.length > 0 && (
              <Button asks size="small" onClick={resetAll}>
                Reset all {renamed.length}
              </Button>
            )}
            <Button size="small" onClick={onDone}>
              Done
            </Button>
          </>
        }
      />
      <p className="hint">
        These names are this table’s only. The game system itself isn’t changed, and nothing is sent
        back to us.
      </p>
      {problem && (
        <p className="hint" role="alert">
          {problem}
        </p>
      )}
      {found.length === 0 && <p className="hint">Nothing on the sheets has that name.</p>}
      {found.map(({ title, words }) => (
        <section key={title}>
          <h4 className="label">{title}</h4>
          <ul>
            {words.map(({ key, word }) => (
              <LabelRow
                key={key}
                labelKey={key}
                word={word}
                name={own(labels, key) ?? ''}
                onRename={rename}
              />
            ))}
          </ul>
        </section>
      ))}
    </div>
  )
}
