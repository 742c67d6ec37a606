import { useEffect, useMemo, useRef, useState } from 'react'
import { type EffectRequest, MAX_EFFECT_NAME, MAX_EFFECT_NOTE } from '../../../protocol/index.ts'
import { textOption } from '../sheet/options.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import { Button } from '../ui/Button.tsx'
import { DigitBox } from '../ui/DigitBox.tsx'
import { onEscape } from '../ui/on-escape.ts'
import { AskForm } from '../ui/Press.tsx'
import { useAsked } from '../ui/use-asked.ts'
import { type EffectChoice, effectGroups } from './effect-choices.ts'
import '../ui/Field.css'
import './EffectPicker.css'

const TYPED = 'typed'
const keyOf = ({ kind, entry }: EffectChoice) => `${kind}/${entry.key}`

/** Puts a condition or another effect on somebody. Whoever opened it closes it, once it was taken. */
export function EffectPicker({
  pack,
  targetName,
  onAdd,
  onCancel,
}: {
  pack: PackFile
  targetName: string
  onAdd: (effect: EffectRequest) => Promise<object>
  onCancel: () => void
}) {
  const groups = useMemo(() => effectGroups(pack), [pack])
  const [chosen, setChosen] = useState<EffectChoice | typeof TYPED | null>(null)
  const [name, setName] = useState('')
  const [note, setNote] = useState('')
  const [rounds, setRounds] = useState('')
  const { problem, ask } = useAsked()
  const typed = chosen === TYPED
  const box = useRef<HTMLDialogElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is chosen makes it taller
  useEffect(() => {
    box.current?.scrollIntoView({ block: 'nearest' })
  }, [chosen])
  const ready = typed ? name.trim() !== '' : chosen !== null

  function choose(value: string) {
    const choice = groups.flatMap(({ choices }) => choices).find((each) => keyOf(each) === value)
    setChosen(value === TYPED ? TYPED : (choice ?? null))
    setNote((choice?.kind === 'effect' && textOption(choice.entry.note)) || '')
  }

  async function add() {
    const what = typed
      ? { kind: 'effect' as const, name }
      : chosen && { kind: chosen.kind, ref: chosen.entry.key }
    if (!what) return
    const lasting = Number(rounds)
    await ask(() => onAdd({ ...what, note, ...(lasting > 0 ? { rounds: lasting } : {}) }))
  }

  return (
    <dialog
      ref={box}
      open
      className="effect-picker"
      data-layer
      onKeyDown={onEscape(onCancel)}
      aria-label={`Add an effect to ${targetName}`}
    >
      <AskForm onSubmit={add}>
        <h3>Effect on {targetName}</h3>
        <select
          // biome-ignore lint/a11y/noAutofocus: it was opened to choose from
          autoFocus
          className="input"
          aria-label="Condition or effect"
          onChange={({ target }) => choose(target.value)}
        >
          <option value="">Choose…</option>
          {groups.map((group) => (
            <optgroup key={group.name} label={group.name}>
              {group.choices.map((choice) => (
                <option key={keyOf(choice)} value={keyOf(choice)}>
                  {choice.entry.name ?? choice.entry.key}
                </option>
              ))}
            </optgroup>
          ))}
          <option value={TYPED}>Something else (type it)…</option>
        </select>
        {typed && (
          <input
            className="input"
            aria-label="Effect name"
            placeholder="Effect name"
            autoComplete="off"
            maxLength={MAX_EFFECT_NAME}
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
        )}
        {chosen && !typed && chosen.entry.description && (
          <p className="hint">{chosen.entry.description}</p>
        )}
        <div>
          <input
            className="input"
            aria-label="Note"
            placeholder="Note (optional)"
            autoComplete="off"
            maxLength={MAX_EFFECT_NOTE}
            value={note}
            onChange={({ target }) => setNote(target.value)}
          />
          <DigitBox
            aria-label="Rounds (blank = until removed)"
            title="Rounds (blank = until removed)"
            placeholder="Rounds"
            value={rounds}
            onType={setRounds}
          />
        </div>
        {problem && <p role="alert">{problem}</p>}
        <div>
          <Button type="submit" size="small" disabled={!ready}>
            Add
          </Button>
          <Button look="quiet" size="small" onClick={onCancel}>
            Cancel
          </Button>
        </div>
      </AskForm>
    </dialog>
  )
}
