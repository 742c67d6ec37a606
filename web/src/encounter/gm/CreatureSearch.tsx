import { useEffect, useRef, useState } from 'react'
import {
  type CreatureSummary,
  MOST_CREATURES_AT_ONCE,
  refused,
} from '../../../../protocol/index.ts'
import type { TableHandle } from '../../table/handle.ts'
import type { Report } from '../../table/use-report.ts'
import { Button } from '../../ui/Button.tsx'
import { CheckBox } from '../../ui/CheckBox.tsx'
import { DigitBox } from '../../ui/DigitBox.tsx'
import { Row, Rows } from '../../ui/Rows.tsx'
import { SearchBox } from '../../ui/SearchBox.tsx'
import './CreatureSearch.css'

const TYPING_MS = 200

/** The game system's creatures and the table's own, to be put into the fight. */
export function CreatureSearch({
  table,
  report,
  made,
  onMake,
}: {
  table: TableHandle
  report: Report
  /** Goes up when the table has creatures that were not there before. */
  made: number
  onMake: () => void
}) {
  const [query, setQuery] = useState('')
  const [typed, setTyped] = useState('1')
  const [rollHp, setRollHp] = useState(false)
  const found = useCreatures(table, query, made, report)
  const count = Math.min(MOST_CREATURES_AT_ONCE, Number(typed) || 1)

  return (
    <div className="creature-search">
      <SearchBox
        label="Search: goblin, dragon, undead…"
        value={query}
        onChange={setQuery}
        beside={
          <label className="creature-count">
            How many
            <DigitBox value={typed} onType={setTyped} onBlur={() => setTyped(String(count))} />
          </label>
        }
      >
        <CheckBox
          label="Roll hit points instead of using the average"
          checked={rollHp}
          onChange={setRollHp}
        />
        {found?.length === 0 && <p className="hint">Nothing matches.</p>}
        {found && found.length > 0 && (
          <Rows label="Creatures">
            {found.map(({ key, source, name, type, cr, ac, hp }) => (
              <Row
                key={`${source} ${key}`}
                name={source === 'custom' ? `${name} · yours` : name}
                facts={[type, cr && `CR ${cr}`, `AC ${ac}`, `HP ${hp}`].filter(Boolean).join(' · ')}
              >
                <Button
                  asks
                  size="small"
                  onClick={() =>
                    report(table.gm('gm:encounter:add', { key, count, rollHp }), `${name} added.`)
                  }
                >
                  Add{count > 1 && ` ${count}`}
                </Button>
              </Row>
            ))}
          </Rows>
        )}
        <Button look="link" onClick={onMake}>
          + Make your own creature, or paste one in
        </Button>
      </SearchBox>
    </div>
  )
}

/** What the last finished query found; undefined before the first answer. */
function useCreatures(
  table: TableHandle,
  query: string,
  made: number,
  report: Report,
): CreatureSummary[] | undefined {
  const [found, setFound] = useState<CreatureSummary[]>()
  const asked = useRef(query)
  const rules = table.use(({ room }) => room?.systemId)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what other rules have, or what was made since, may match too
  useEffect(() => {
    let wanted = true
    const ask = async () => {
      const answer = await table.gm('gm:bestiary', { query })
      if (!wanted) return
      if (refused(answer)) report(answer)
      else setFound(answer.creatures)
    }
    const timer = setTimeout(ask, query === asked.current ? 0 : TYPING_MS)
    asked.current = query
    return () => {
      wanted = false
      clearTimeout(timer)
    }
  }, [table, query, made, rules, report])
  return found
}
