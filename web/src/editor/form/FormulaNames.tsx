import { memo } from 'react'
import { isRecord } from '../../../../engine/records.ts'
import { useKept } from '../../sheet/list/use-kept.ts'
import { asList } from '../../sheet/options.ts'
import { asText } from '../../ui/use-typed.ts'
import { nameOf } from './EntryLine.tsx'
import { typeInto } from './formula-box.ts'
import type { FormKit } from './kit.ts'

/** Every name that a sum can use. A press puts it where the caret is, or was before somebody looked for it. */
export function FormulaNames({ kit }: { kit: FormKit }) {
  const { attributes, fields, derived } = kit.draft
  const numeric = asList(fields).filter(
    (field) => isRecord(field) && (field.type === 'number' || field.type === 'boolean'),
  )
  const entries = [...asList(attributes), ...numeric, ...asList(derived)].filter(isRecord)
  const names = useKept(entries.map((entry) => [asText(entry.key), nameOf(entry)] as const))
  return <Names names={names} functions={kit.functions} formulaBox={kit.formulaBox} />
}

/** They change far more seldom than the sums that read them. */
const Names = memo(function Names({
  names,
  functions,
  formulaBox,
}: { names: readonly (readonly [string, string])[] } & Pick<FormKit, 'functions' | 'formulaBox'>) {
  const insert = (text: string) => () => {
    if (formulaBox.current?.isConnected) typeInto(formulaBox.current, text)
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would need a legend of its own
    <div
      className="editor-names"
      role="group"
      aria-label="Names you can use in a sum"
      // The box keeps the focus, and with it the caret. A name that is typed elsewhere is taken in before it is put there.
      onMouseDown={(event) => {
        event.preventDefault()
        formulaBox.current?.focus({ preventScroll: true })
      }}
    >
      <span className="hint">Click to use in a sum:</span>
      {names.map(([key, name], place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: keys change with every letter of a name
        <button key={place} type="button" title={name} onClick={insert(key)}>
          {key}
        </button>
      ))}
      {functions.map((name) => (
        <button key={name} type="button" data-function onClick={insert(`${name}(`)}>
          {name}( )
        </button>
      ))}
    </div>
  )
})
