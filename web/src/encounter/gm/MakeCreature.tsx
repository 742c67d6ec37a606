import { useState } from 'react'
import {
  CREATURE_RANGES,
  DAMAGE_DICE,
  DAMAGE_TYPES,
  MAX_CREATURE_NAME,
  refuse,
  refused,
} from '../../../../protocol/index.ts'
import { NumberInput } from '../../sheet/fields/NumberInput.tsx'
import type { TableHandle } from '../../table/handle.ts'
import type { Report } from '../../table/use-report.ts'
import { Button } from '../../ui/Button.tsx'
import { Field } from '../../ui/Field.tsx'
import { AskForm } from '../../ui/Press.tsx'
import { PasteCreatures } from './PasteCreatures.tsx'
import './MakeCreature.css'

const NOTHING_SAVED = refuse('Nothing saved: give it a name, and damage like 1d6+1.')
const START = {
  name: '',
  ac: 12,
  hp: 10,
  initiative: 0,
  attack: 'Attack',
  bonus: 3,
  dice: '1d6+1',
  type: 'Slashing',
}

type Draft = typeof START
type Numbers = { [Key in keyof Draft as Draft[Key] extends number ? Key : never]: number }

/** A creature of the table's own, from the few numbers that a fight needs. */
export function MakeCreature({
  table,
  report,
  onMade,
  onClose,
}: {
  table: TableHandle
  report: Report
  /** The table has creatures that were not there before. */
  onMade: () => void
  onClose: () => void
}) {
  const [draft, setDraft] = useState(START)
  const { ac, hp, bonus } = CREATURE_RANGES
  const change = (part: Partial<Draft>) => setDraft({ ...draft, ...part })

  async function save() {
    const creature = creatureOf(draft)
    const answer = creature ? await table.gm('gm:monster:custom', { creature }) : NOTHING_SAVED
    const saved = !refused(answer) && answer.added > 0
    const done = `${draft.name.trim()} saved — search for it above.`
    report(saved || refused(answer) ? answer : NOTHING_SAVED, done)
    if (saved) onMade()
  }
  const number = (label: string, key: keyof Numbers, [min, max]: readonly [number, number]) => (
    <Field label={label}>
      <NumberInput
        min={min}
        max={max}
        value={draft[key]}
        onChange={(value) => change({ [key]: value })}
      />
    </Field>
  )
  const words = (label: string, key: 'name' | 'attack' | 'dice', placeholder?: string) => (
    <Field label={label}>
      <input
        // biome-ignore lint/a11y/noAutofocus: it was opened to write a name in
        autoFocus={key === 'name'}
        className="input"
        autoComplete="off"
        maxLength={MAX_CREATURE_NAME}
        placeholder={placeholder}
        value={draft[key]}
        onChange={({ target }) => change({ [key]: target.value })}
      />
    </Field>
  )
  return (
    <section className="make-creature" aria-label="Make a creature">
      <header>
        <h3 className="name">Make a creature</h3>
        <Button look="quiet" size="icon" aria-label="Close" onClick={onClose}>
          ✕
        </Button>
      </header>
      <AskForm onSubmit={save}>
        {words('Name', 'name', 'Cave Troll')}
        <div>
          {number('Armor Class', 'ac', ac)}
          {number('Hit Points', 'hp', hp)}
          {number('Initiative bonus', 'initiative', bonus)}
        </div>
        <div>
          {words('Attack name', 'attack')}
          {number('To hit (+)', 'bonus', bonus)}
        </div>
        <div>
          {words('Damage dice', 'dice', '2d6+3')}
          <Field label="Damage type">
            <select
              className="input"
              value={draft.type}
              onChange={({ target }) => change({ type: target.value })}
            >
              {DAMAGE_TYPES.map((type) => (
                <option key={type}>{type}</option>
              ))}
            </select>
          </Field>
        </div>
        <Button type="submit" disabled={draft.name.trim() === ''}>
          Save creature
        </Button>
      </AskForm>
      <PasteCreatures table={table} report={report} onMade={onMade} />
    </section>
  )
}

/** Null where the damage can't be read: the table would save the creature without it. Left empty, it is meant so. */
function creatureOf({ name, ac, hp, initiative, attack, bonus, dice, type }: Draft) {
  const written = dice.replaceAll(/\s/g, '')
  if (written && !DAMAGE_DICE.test(written)) return null
  const action = {
    name: attack,
    text: '',
    attack: { kind: 'Melee', bonus },
    damage: [{ dice, type }],
  }
  return { name, ac, hp, initiative, actions: [action] }
}
