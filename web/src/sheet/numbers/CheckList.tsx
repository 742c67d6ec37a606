/*
 * Turns the section's items into rows that each roll one value of the sheet, with a box to tick in
 * front where the item names a toggle. Items are checked for shape first, since they come from the
 * section's loosely typed options. Without a roll template the rows still show their values, but
 * can't be pressed.
 */
import { isRecord } from '../../../../engine/records.ts'
import { Press } from '../../ui/Press.tsx'
import { displayValue, labelOf } from '../labels.ts'
import { asList, textOption } from '../options.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import type { SectionProps } from '../types.ts'
import { ProficiencyBox } from './ProficiencyBox.tsx'
import './CheckList.css'

/** Values to roll, one under another, such as saving throws. */
export function CheckList(props: SectionProps) {
  const { section, pack, sheet, roll } = props
  const template = textOption(section.rollWith)
  const items = asList(section.items)
    .filter(isRecord)
    .flatMap(({ stat, name, toggle, proficient }) => {
      const key = textOption(stat)
      // An item whose value the sheet lacks is left out; a value of 0 stays.
      if (key === undefined || (sheet.values[key] ?? null) === null) return []
      return [{ key, name: textOption(name) ?? labelOf(pack, key), toggle, proficient }]
    })
  if (items.length === 0) return null
  return (
    <>
      <SectionHeading text={textOption(section.name)} />
      <ul className="checks">
        {items.map(({ key, name, toggle, proficient }) => (
          <li key={key}>
            {textOption(toggle) && (
              <ProficiencyBox
                {...props}
                toggle={String(toggle)}
                proficient={textOption(proficient)}
              />
            )}
            <Press
              asks
              disabled={!template}
              onClick={() => {
                if (!template) return
                // The name is given as a function because a plain replacement string would treat
                // signs such as $& as patterns. A rollLabel of "{name} save" with the name Wisdom
                // gives "Wisdom save".
                const label = (textOption(section.rollLabel) ?? '{name}').replace(
                  '{name}',
                  () => name,
                )
                roll({ kind: 'stat', key, template, label })
              }}
            >
              <span>{name}</span>
              <b>{displayValue(pack, key, sheet.values[key])}</b>
            </Press>
          </li>
        ))}
      </ul>
    </>
  )
}
