// The boxes that the form is made of.
import { type ReactNode, useId } from 'react'
import type { DraftProblem } from '../../../../protocol/index.ts'
import { Field } from '../../ui/Field.tsx'
import { selectAll } from '../../ui/select-all.ts'
import { asText } from '../../ui/use-typed.ts'
import { errorsAt, hintOf } from '../problems.ts'
import { FORMULA_BOX } from './formula-box.ts'
import type { FormKit } from './kit.ts'
import { useTyping } from './use-typing.ts'

type Problems = readonly DraftProblem[]

export function ProblemList({ problems, id }: { problems: Problems; id?: string }) {
  if (problems.length === 0) return null
  return (
    <ul className="editor-problems" id={id}>
      {problems.map((problem) => (
        <li key={`${problem.path} ${problem.message}`}>
          {problem.message}
          {hintOf(problem) && ` — ${hintOf(problem)}`}
        </li>
      ))}
    </ul>
  )
}

/** Marks a box as the one that holds a mistake, and says by which element it is told. */
export const marked = (isWrong: boolean, problemsId: string) =>
  isWrong ? { 'aria-invalid': true, 'aria-describedby': problemsId } : {}

/** One line of text about the whole game, or three. */
export function TextBox({
  kit,
  member,
  label,
  lines,
  placeholder,
  suggestions = [],
  onChange,
}: {
  kit: FormKit
  member: string
  label: string
  lines?: number
  placeholder?: string
  suggestions?: readonly string[]
  onChange: (text: string) => void
}) {
  const id = useId()
  const problems = errorsAt(kit.errors, member)
  const { text, type, leave } = useTyping(asText(kit.draft[member]), onChange)
  const box = {
    className: 'input',
    placeholder,
    value: text,
    onBlur: leave,
    onChange: ({ target }: { target: { value: string } }) => type(target.value),
    ...marked(problems.length > 0, id),
  }
  return (
    <div>
      <Field label={label}>
        {lines ? (
          <textarea rows={lines} {...box} />
        ) : (
          <input
            autoComplete="off"
            list={suggestions.length > 0 ? `${id}-suggestions` : undefined}
            {...box}
          />
        )}
      </Field>
      {suggestions.length > 0 && (
        <datalist id={`${id}-suggestions`}>
          {suggestions.map((text) => (
            <option key={text} value={text} />
          ))}
        </datalist>
      )}
      <ProblemList problems={problems} id={id} />
    </div>
  )
}

interface BoxProps<T> {
  label: string
  value: unknown
  onChange: (value: T) => void
}

/** Emptied, it has no value; half a number is never passed on. */
export function NumberBox({
  label,
  value,
  onChange,
  ...mark
}: BoxProps<number | undefined> & ReturnType<typeof marked>) {
  const { text, type, leave } = useTyping(asText(value), (typed) => {
    if (typed === '') onChange(undefined)
    else if (/\d/.test(typed) && Number.isFinite(Number(typed))) onChange(Number(typed))
  })
  return (
    <input
      {...mark}
      className="input editor-figure"
      inputMode="decimal"
      autoComplete="off"
      aria-label={label}
      title={label}
      value={text}
      onFocus={selectAll}
      onBlur={leave}
      // Half of the world writes "1,5".
      onChange={({ target }) => type(target.value.replaceAll(',', '.').replaceAll(/[^\d.-]/g, ''))}
    />
  )
}

/** A sum or a roll. The form remembers which of them had the focus last. */
export function FormulaBox({
  label,
  value,
  placeholder,
  onChange,
  ...mark
}: BoxProps<string> & { placeholder: string } & ReturnType<typeof marked>) {
  const { text, type, leave } = useTyping(asText(value), onChange)
  return (
    <input
      {...mark}
      className={`input ${FORMULA_BOX}`}
      // Few boxes are as long as the sums of a large game.
      title={text}
      spellCheck={false}
      autoComplete="off"
      autoCapitalize="none"
      aria-label={label}
      placeholder={placeholder}
      value={text}
      onBlur={leave}
      onChange={({ target }) => type(target.value)}
    />
  )
}

/** One of a few, by its words. */
export function ChoiceBox({
  label,
  value,
  options,
  onChange,
  ...mark
}: BoxProps<string> & { options: readonly (readonly [string, string])[] } & ReturnType<
    typeof marked
  >) {
  return (
    <select
      {...mark}
      className="input"
      aria-label={label}
      value={asText(value)}
      onChange={({ target }) => onChange(target.value)}
    >
      {options.map(([option, words]) => (
        <option key={option} value={option}>
          {words}
        </option>
      ))}
    </select>
  )
}

export function EditorSection({
  title,
  explanation,
  children,
}: {
  title: string
  explanation?: string
  children: ReactNode
}) {
  const id = useId()
  return (
    <section className="editor-section" aria-labelledby={id}>
      <header>
        <h2 id={id} className="name">
          {title}
        </h2>
        {explanation && <p className="hint">{explanation}</p>}
      </header>
      <div>{children}</div>
    </section>
  )
}
