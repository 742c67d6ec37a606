import { useId } from 'react'
import type { PackFile } from '../sheet/pack-file.ts'
import { lookupIn, type StepProps, skillsOffered } from './draft.ts'
import type { SkillRules } from './steps.ts'
import './SkillsStep.css'

/** What the character has learned: some of it follows from earlier choices, the rest is chosen here. */
export function SkillsStep({ step, pack, draft, change }: StepProps<SkillRules>) {
  const { granted, open, count } = skillsOffered(step, lookupIn(pack, draft))
  const { skills } = draft
  const id = useId()
  const isFull = skills.length >= count
  return (
    <div className="skills-step">
      {granted.length > 0 && (
        <section>
          <h4>{step.grantText}</h4>
          <ul>
            {granted.map((key) => (
              <li key={key} className="skill-chip">
                <Skill {...skillOf(pack, key)} />
              </li>
            ))}
          </ul>
        </section>
      )}
      <section>
        <h4>
          {step.chooseText} — {skills.length} of {count}
        </h4>
        <ul>
          {open.map((key) => {
            const isChosen = skills.includes(key)
            return (
              <li key={key}>
                <button
                  type="button"
                  className="skill-chip"
                  aria-label={skillOf(pack, key).name}
                  aria-describedby={`${id}-${key}`}
                  aria-pressed={isChosen}
                  disabled={isFull && !isChosen}
                  onClick={() =>
                    change({
                      skills: isChosen ? skills.filter((each) => each !== key) : [...skills, key],
                    })
                  }
                >
                  <Skill {...skillOf(pack, key)} id={`${id}-${key}`} />
                </button>
              </li>
            )
          })}
        </ul>
      </section>
    </div>
  )
}

function skillOf(pack: PackFile, skill: string): { name: string; description: string } {
  const { name = skill, description = '' } = pack.skills?.find(({ key }) => key === skill) ?? {}
  return { name, description }
}

function Skill({ id, name, description }: ReturnType<typeof skillOf> & { id?: string }) {
  return (
    <>
      {name}
      <small id={id}>{description}</small>
    </>
  )
}
