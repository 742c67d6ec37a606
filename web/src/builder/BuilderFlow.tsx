// Walks a player through making a character, step by step, as the game system has it.
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useStore } from 'zustand'
import type { Character } from '../../../engine/types.ts'
import { type AnswerOf, refused } from '../../../protocol/index.ts'
import { nameOf } from '../sheet/fields/fields-of.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import { Button } from '../ui/Button.tsx'
import { PanelTitle } from '../ui/PanelTitle.tsx'
import { SidePanel } from '../ui/SidePanel.tsx'
import { AbilitiesStep } from './AbilitiesStep.tsx'
import { buildingOf, endBuilding } from './building.ts'
import { ChoiceStep } from './ChoiceStep.tsx'
import { type BuilderDraft, chosenEntry, finished, newDraft } from './draft.ts'
import { FinishStep } from './FinishStep.tsx'
import { missingIn } from './missing.ts'
import { SkillsStep } from './SkillsStep.tsx'
import { StepMarks } from './StepMarks.tsx'
import { type BuilderStep, stepsOf } from './steps.ts'
import './BuilderFlow.css'

interface BuilderFlowProps {
  /** Whose character it is. What was decided about it is found again under this. */
  id: string
  pack: PackFile
  /** As it is now: it may change while somebody builds. */
  character: Character
  onFinish: (character: Character) => void
  onCancel: () => void
  /** Leaves it for later. */
  onClose?: (() => void) | undefined
  /** Without it nobody can roll their scores. */
  onRollScores?: (() => Promise<AnswerOf<'builder:roll'>>) | undefined
}

export function BuilderFlow({
  id,
  pack,
  character,
  onFinish,
  onCancel,
  onClose,
  onRollScores,
}: BuilderFlowProps) {
  const [building] = useState(() => buildingOf(id, () => newDraft(pack, character)))
  const { draft, at, problem, isRolling } = useStore(building)
  const steps = useMemo(() => stepsOf(pack), [pack])
  const change = (changes: Partial<BuilderDraft>) =>
    building.setState((before) => ({ draft: { ...before.draft, ...changes } }))
  const place = Math.min(at, steps.length - 1)
  // biome-ignore lint/correctness/useExhaustiveDependencies: looked at once, when somebody comes back to it
  useEffect(() => {
    // The sheet may have been given a name meanwhile.
    if (draft.name === '') change({ name: nameOf(character) })
  }, [])
  const title = useRef<HTMLHeadingElement>(null)
  const shown = useRef(place)
  useLayoutEffect(() => {
    // The last step brings the cursor to the name by itself.
    if (shown.current !== place && steps[place]?.type !== 'finish') title.current?.focus()
    shown.current = place
  }, [place, steps])

  const step = steps[place]
  if (!step) return null
  const isLast = place === steps.length - 1
  const missing = missingIn(step, pack, draft)

  const go = (to: number) => building.setState({ at: to })

  async function roll() {
    if (!onRollScores) return
    building.setState({ problem: '', isRolling: true })
    const answer = await onRollScores()
    building.setState({ isRolling: false })
    if (refused(answer)) building.setState({ problem: answer.error })
    else change({ rolled: answer.results, rolledAssign: {} })
  }
  const end = (act: () => void) => {
    endBuilding(id)
    act()
  }
  const given = { pack, draft, change }
  return (
    <SidePanel
      wide
      takesFocus
      label="Character builder"
      closeLabel="Close character sheet"
      onClose={onClose}
      head={<PanelTitle title="Build a character" facts={pack.name} />}
      tabs={
        <>
          <StepMarks steps={steps} at={place} onGo={go} />
          <h3 ref={title} className="name step-title" tabIndex={-1}>
            {step.title}
          </h3>
        </>
      }
      tab={place}
      foot={
        <div className="step-nav">
          {place === 0 ? (
            <Button look="quiet" onClick={() => end(onCancel)}>
              Cancel
            </Button>
          ) : (
            <Button look="quiet" onClick={() => go(place - 1)}>
              Back
            </Button>
          )}
          <p role="status">{missing || chosenIn(step, pack, draft)}</p>
          <Button
            look="main"
            disabled={missing !== ''}
            onClick={() => {
              if (isLast) end(() => onFinish(finished(pack, steps, draft, character)))
              else go(place + 1)
            }}
          >
            {isLast ? 'Create character' : 'Next'}
          </Button>
        </div>
      }
    >
      {step.type === 'choice' && <ChoiceStep key={place} step={step} {...given} />}
      {step.type === 'abilities' && (
        <AbilitiesStep
          key={place}
          step={step}
          steps={steps}
          problem={problem}
          isRolling={isRolling}
          onRoll={onRollScores && roll}
          {...given}
        />
      )}
      {step.type === 'skills' && <SkillsStep key={place} step={step} {...given} />}
      {step.type === 'finish' && <FinishStep key={place} step={step} steps={steps} {...given} />}
    </SidePanel>
  )
}

/** Whatever stands in a long list, chosen before or by the game system, may be out of sight. */
function chosenIn(step: BuilderStep, pack: PackFile, draft: BuilderDraft): string {
  const entry = step.type === 'choice' && chosenEntry(pack, draft, step.field)
  return entry ? `Chosen: ${entry.name ?? entry.key}` : ''
}
