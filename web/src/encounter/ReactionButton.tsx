import { useState } from 'react'
import { MAX_REACTION_NOTE } from '../../../protocol/index.ts'
import { textOption } from '../sheet/options.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import type { TableHandle } from '../table/handle.ts'
import type { TableState } from '../table/types.ts'
import type { Report } from '../table/use-report.ts'
import { Button } from '../ui/Button.tsx'
import { onEscape } from '../ui/on-escape.ts'
import { AskForm } from '../ui/Press.tsx'

/** The way of a player to step in on somebody else's turn, in games that know one. */
export function ReactionButton({
  table,
  pack,
  report,
}: {
  table: TableHandle
  pack: PackFile
  report: Report
}) {
  const isGM = table.use(({ me }) => me?.isGM === true)
  const used = table.use(hasReacted)
  const [open, setOpen] = useState(false)
  const name = reactionOf(pack)
  if (isGM || name === null) return null
  if (used) {
    return (
      <Button
        asks
        size="small"
        title={`Your ${name} is back at the start of your turn — click to take it back now`}
        onClick={() => report(table.clearReaction())}
      >
        {name} used
      </Button>
    )
  }
  if (open) {
    return (
      <ReactionNote
        name={name}
        // biome-ignore lint/correctness/useHookAtTopLevel: no hook, it spends the reaction
        onUse={(note) => report(table.useReaction(note))}
        onClose={() => setOpen(false)}
      />
    )
  }
  return (
    <Button size="small" title={`Use your ${name}`} onClick={() => setOpen(true)}>
      ⚡ {name}
    </Button>
  )
}

function ReactionNote({
  name,
  onUse,
  onClose,
}: {
  name: string
  onUse: (note: string) => Promise<boolean>
  onClose: () => void
}) {
  const [note, setNote] = useState('')
  async function use() {
    if (await onUse(note)) onClose()
  }
  return (
    <AskForm className="reaction-note" onSubmit={use}>
      <input
        // biome-ignore lint/a11y/noAutofocus: it was opened to write in
        autoFocus
        className="input"
        aria-label={`What you are using your ${name} for`}
        placeholder={`${name} for…`}
        autoComplete="off"
        maxLength={MAX_REACTION_NOTE}
        value={note}
        onChange={({ target }) => setNote(target.value)}
        onKeyDown={onEscape(onClose)}
      />
      <Button type="submit" size="small">
        Use it
      </Button>
      {/* A phone has no Escape key. */}
      <Button look="quiet" size="icon" aria-label="Not now" onClick={onClose}>
        ✕
      </Button>
    </AskForm>
  )
}

function hasReacted({ encounter, me }: TableState): boolean {
  const mine = encounter.combatants.find(({ kind, seatId }) => kind === 'pc' && seatId === me?.id)
  return mine?.reactionUsed === true
}

/** What the game calls it; null where it knows none. */
function reactionOf({ combat }: PackFile): string | null {
  const reaction = combat?.reaction
  if (typeof reaction !== 'object' || reaction === null) return null
  return ('name' in reaction && textOption(reaction.name)) || 'Reaction'
}
