/*
 * Draws a block for each attribute that the section names and the pack knows, in the section's
 * order. Each block shows the modifier, or the bare score where the sheet has none, above a name
 * and an input for the score. The name becomes a roll button only if the section gives a roll
 * template. Typing changes the stored score through update, while the modifier is read from the
 * sheet's values.
 */
import { Press } from '../../ui/Press.tsx'
import { NumberInput } from '../fields/NumberInput.tsx'
import { formatModifier, labelOf } from '../labels.ts'
import { keysOption, textOption } from '../options.ts'
import type { PackFile } from '../pack-file.ts'
import type { SectionProps } from '../types.ts'
import './AttributeBlock.css'

/** Ability scores, each with the modifier that is rolled. */
export function AttributeBlock(props: SectionProps) {
  const { section, pack } = props
  const attributes = keysOption(section.attributes)
    .map((key) => pack.attributes?.find((attribute) => attribute.key === key))
    .filter((attribute) => attribute !== undefined)
  if (attributes.length === 0) return null
  return (
    <div className="attributes">
      {attributes.map((attribute) => (
        <Attribute key={attribute.key} attribute={attribute} {...props} />
      ))}
    </div>
  )
}

function Attribute({
  attribute: { key, name = key, min, max },
  section,
  pack,
  sheet,
  character,
  update,
  roll,
}: SectionProps & { attribute: NonNullable<PackFile['attributes']>[number] }) {
  const modifier = `${key}Mod`
  // Folds undefined into null, so that a modifier of 0 still counts as one. Key "dex" looks for
  // "dexMod".
  const hasModifier = (sheet.values[modifier] ?? null) !== null
  const score = character.attributes[key]
  const template = textOption(section.rollWith)
  return (
    <div className="attribute" title={hasModifier ? labelOf(pack, modifier) : name}>
      <b>{hasModifier ? formatModifier(sheet.values[modifier]) : score}</b>
      {template ? (
        <Press
          asks
          aria-label={`Roll ${name}`}
          title={`Roll ${name}`}
          onClick={() =>
            roll({
              kind: 'stat',
              key: hasModifier ? modifier : key,
              attribute: key,
              template,
              label: `${name} check`,
            })
          }
        >
          {name}
        </Press>
      ) : (
        <span>{name}</span>
      )}
      <NumberInput
        aria-label={`${name} score`}
        min={min}
        max={max}
        value={score}
        onChange={(next) =>
          update(({ attributes }) => {
            // Writes to the draft that update hands over, not to the character from the props.
            attributes[key] = next
          })
        }
      />
    </div>
  )
}
