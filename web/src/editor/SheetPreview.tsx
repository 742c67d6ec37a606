import { memo, useState } from 'react'
import type { Character } from '../../../engine/types.ts'
import { CharacterSheetPanel } from '../character/CharacterSheetPanel.tsx'
import { previewTable } from './preview-table.ts'
import type { Preview } from './use-check.ts'

const NO_ROLLS = 'Rolls are made at the table — this is a preview of the sheet.'
const NO_DEEDS = 'That happens at the table — this is a preview of the sheet.'

/** The sheet as players will have it. What is changed on it changes the character that the draft is tried with. */
export const SheetPreview = memo(function SheetPreview({
  pack,
  sheet,
  character,
  onChange,
}: Preview & { character: Character; onChange: (change: (now: Character) => Character) => void }) {
  const [said, setSaid] = useState('')
  const missing = sheet.problems.filter(({ severity }) => severity === 'error')
  return (
    <>
      {missing.length > 0 && (
        <p className="editor-problems" role="alert">
          Not all of this character can be worked out.{' '}
          {missing.map(({ message }) => `${message}.`).join(' ')}
        </p>
      )}
      <div className="editor-paper">
        <CharacterSheetPanel
          table={previewTable}
          sheetState={{
            pack,
            character,
            sheet,
            error: '',
            update: (change) =>
              onChange((now) => {
                const next = structuredClone(now)
                change(next)
                return next
              }),
            replace: (made) => onChange(() => made),
          }}
          onRoll={() => setSaid(NO_ROLLS)}
          onAction={async () => {
            setSaid(NO_DEEDS)
            return { error: NO_DEEDS }
          }}
        />
      </div>
      <p className="hint" role="status">
        {said}
      </p>
    </>
  )
})
