import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { sayWords } from './command.ts'
import './WordsUnderWay.css'

/** What was typed and doesn't stand in the log yet. What the table never heard is offered again. */
export function WordsUnderWay({ table }: { table: TableHandle }) {
  const words = table.use((state) => state.words)
  if (words.length === 0) return null
  return (
    <ul className="words-under-way" aria-label="On their way to the table">
      {words.map(({ id, text, isLost }) => (
        <li key={id} data-lost={isLost || undefined}>
          <span>{text}</span>
          {isLost ? (
            <>
              <small role="alert">The table may not have heard this.</small>
              <Button
                asks
                look="link"
                onClick={() => {
                  table.forgetWord(id)
                  sayWords(table, text)
                }}
              >
                Say it again
              </Button>
              <Button look="link" onClick={() => table.forgetWord(id)}>
                Let it go
              </Button>
            </>
          ) : (
            <small>On its way…</small>
          )}
        </li>
      ))}
    </ul>
  )
}
