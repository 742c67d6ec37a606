import { useRef } from 'react'
import type { DraftProblem } from '../../../../protocol/index.ts'
import { hintOf, unboxed } from '../problems.ts'
import { AbilitiesSection } from './AbilitiesSection.tsx'
import { AboutSection } from './AboutSection.tsx'
import { DetailsSection } from './DetailsSection.tsx'
import { DiceSection } from './DiceSection.tsx'
import type { Form } from './entries.ts'
import { isFormulaBox } from './formula-box.ts'
import type { FormKit } from './kit.ts'
import { NumbersSection } from './NumbersSection.tsx'
import { PoolsSection } from './PoolsSection.tsx'
import { RollsSection } from './RollsSection.tsx'
import { SkillsSection } from './SkillsSection.tsx'
import './PackForm.css'

/** A game system without a line of its file. Whatever has no box here stays as it is written. */
export function PackForm({
  form,
  errors,
  change,
  functions,
}: {
  form: Form
  errors: readonly DraftProblem[]
} & Pick<FormKit, 'change' | 'functions'>) {
  const formulaBox = useRef<HTMLInputElement>(null)
  const kit: FormKit = { ...form, errors, change, functions, formulaBox }
  const elsewhere = unboxed(errors)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears which of its boxes has the focus
    <div
      className="editor-form"
      onFocus={({ target }) => {
        if (isFormulaBox(target)) formulaBox.current = target
      }}
    >
      {elsewhere.length > 0 && (
        <div className="editor-elsewhere" role="alert">
          <b>Also needs fixing:</b>
          <ul>
            {elsewhere.map((problem) => (
              <li key={`${problem.path} ${problem.message}`}>
                {problem.message}
                {hintOf(problem) && ` (${hintOf(problem)})`}
              </li>
            ))}
          </ul>
        </div>
      )}
      <AboutSection kit={kit} />
      <DiceSection kit={kit} />
      <AbilitiesSection kit={kit} />
      <DetailsSection kit={kit} />
      <NumbersSection kit={kit} />
      <PoolsSection kit={kit} />
      <SkillsSection kit={kit} />
      <RollsSection kit={kit} />
    </div>
  )
}
