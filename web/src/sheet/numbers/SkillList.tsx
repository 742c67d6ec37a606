/*
 * Lists the sheet's skills, each with a control for training and a button that rolls it. Where the
 * pack offers several ways to roll, one choice above the list applies to all the skills. Training
 * has two forms: a pack with skill levels gets a button that steps through them, any other a rank
 * to type. Both write to the character's stored skills, while the names and modifiers are read
 * from the sheet.
 */
import { useState } from 'react'
import type { PublicSheet } from '../../../../engine/types.ts'
import { Press } from '../../ui/Press.tsx'
import { Segments } from '../../ui/Segments.tsx'
import { NumberInput } from '../fields/NumberInput.tsx'
import { formatModifier, labelOf } from '../labels.ts'
import { textOption } from '../options.ts'
import type { PackFile } from '../pack-file.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import type { SectionProps } from '../types.ts'
import { NOT_TRAINED, nextSkillState, skillLevel } from './skill-levels.ts'
import { skillRolls } from './skill-rolls.ts'
import './SkillList.css'

type Skill = PublicSheet['skills'][number]

/**
 * Bounds the typed rank only; skills with named levels don't use it.
 */
const HIGHEST_RANK = 10

export function SkillList(props: SectionProps) {
  const { section, pack, sheet, roll } = props
  const rolls = skillRolls(pack, section)
  const [chosen, setChosen] = useState('')
  // A choice that is no longer among the rolls falls back to the first. With no rolls at all this
  // is undefined, and the skill buttons are disabled.
  const template = (rolls.find(({ key }) => key === chosen) ?? rolls[0])?.key
  // Must stay below useState: React needs the same hooks in the same order on every render.
  if (sheet.skills.length === 0) return null
  return (
    <>
      <SectionHeading text={textOption(section.name) ?? 'Skills'} />
      {template && rolls.length > 1 && (
        <Segments label="Roll skills with" options={rolls} chosen={template} onChoose={setChosen} />
      )}
      <ul className="checks skills">
        {sheet.skills.map((skill) => (
          <li key={skill.key}>
            <Training skill={skill} {...props} />
            <Press
              asks
              disabled={!template}
              onClick={() => template && roll({ kind: 'skill', key: skill.key, template })}
            >
              <span>
                {skill.name}{' '}
                {skill.attribute && <small>{attributeTag(pack, skill.attribute)}</small>}
              </span>
              <b>{pack.skillFormat === 'modifier' ? formatModifier(skill.mod) : skill.mod}</b>
            </Press>
          </li>
        ))}
      </ul>
    </>
  )
}

/** The short word for an attribute's modifier, where the game system has one. */
function attributeTag(pack: PackFile, attribute: string): string {
  const modifier = `${attribute}Mod`
  const label = labelOf(pack, modifier)
  // Getting the key back unchanged means that the modifier has no label. Then "dex" is tried
  // itself, and a label "Dex" is shown as "DEX".
  return label === modifier ? labelOf(pack, attribute).toUpperCase() : label
}

/** How well the character knows a skill: a step to change by pressing, or a rank to type. */
function Training({ skill, pack, character, update }: SectionProps & { skill: Skill }) {
  const { key, name, rank } = skill
  // The character stores nothing for a skill until it is changed.
  const stored = character.skills[key] ?? NOT_TRAINED
  const steps = pack.skillLevels
  // An empty list of levels counts as none.
  if (!steps?.length) {
    return (
      <NumberInput
        aria-label={`${name} rank`}
        min={0}
        max={HIGHEST_RANK}
        value={rank}
        onChange={(next) =>
          update(({ skills }) => {
            // The spread keeps whatever else is stored for the skill and replaces just the rank.
            skills[key] = { ...stored, rank: next }
          })
        }
      />
    )
  }
  // An index into steps, which both the word and the next state are found by.
  const level = skillLevel(steps, stored)
  const word = steps[level]?.name ?? ''
  return (
    <button
      type="button"
      className="skill-level"
      data-level={Math.min(2, level)}
      aria-label={`${name}: ${word}`}
      title={`${word} — click to change`}
      onClick={() =>
        update(({ skills }) => {
          // Replaces the whole stored state, unlike the rank above, which is merged into it.
          skills[key] = nextSkillState(steps, level)
        })
      }
    />
  )
}
