import { memo, useId } from 'react'
import { isRecord } from '../../../../engine/records.ts'
import { asList } from '../../sheet/options.ts'
import { asText } from '../../ui/use-typed.ts'
import { errorsAt } from '../problems.ts'
import { ChoiceBox, EditorSection, FormulaBox, marked, ProblemList } from './boxes.tsx'
import { AddButton, EntryLine, markOf, nameOf } from './EntryLine.tsx'
import { setEntry, setMembers } from './entries.ts'
import { type EntryRow, type FormKit, rowsOf } from './kit.ts'

export function SkillsSection({ kit }: { kit: FormKit }) {
  const { attributes, skillMod } = kit.draft
  const id = useId()
  const problems = errorsAt(kit.errors, 'skillMod')
  const first = asList(attributes).find(isRecord)
  return (
    <EditorSection
      title="Skills"
      explanation="Things a character can be trained in. Each leans on one ability."
    >
      {rowsOf(kit, 'skills').map((row) => (
        <SkillRow key={row.at} {...row} attributes={attributes} />
      ))}
      <AddButton kit={kit} list="skills" label="Skill" starts={{ attribute: asText(first?.key) }} />
      <div className="editor-bonus">
        <span>A skill’s bonus is</span>
        <FormulaBox
          label="A skill's bonus"
          placeholder="e.g. attributeValue + rank"
          value={skillMod}
          onChange={(formula) => kit.change(setMembers({ skillMod: formula }))}
          {...marked(problems.length > 0, id)}
        />
        <ProblemList problems={problems} id={id} />
        <p className="hint">
          <code>attributeValue</code> is the ability it leans on; <code>rank</code> is how trained
          the character is in it.
        </p>
      </div>
    </EditorSection>
  )
}

const SkillRow = memo(function SkillRow({
  attributes,
  ...row
}: EntryRow & { attributes: unknown }) {
  const { list, at, entry, change } = row
  const chosen = asText(entry.attribute)
  const abilities = asList(attributes)
    .filter(isRecord)
    .map((ability) => [asText(ability.key), nameOf(ability)] as const)
  const isKnown = abilities.some(([key]) => key === chosen)
  return (
    <EntryLine row={row}>
      <ChoiceBox
        label="Leans on"
        value={chosen}
        options={isKnown ? abilities : [[chosen, 'Pick an ability…'], ...abilities]}
        onChange={(attribute) => change(setEntry(list, at, { attribute }))}
        {...markOf(row, 'attribute', true)}
      />
    </EntryLine>
  )
})
