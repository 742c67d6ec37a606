import { choice } from '../../../ground/browser/choice.ts'

interface RowList<Key> {
  /** What it is, for whoever can't see the column. */
  label: string
  title: string
  disabled?: boolean
  chosen: Key | null
  /** What stands first where nothing of the table fits. */
  nothing?: string | undefined
  /** Sends the choice, and answers whether it holds now. */
  change(chosen: Key): Promise<boolean>
}

/** A list in a row, which takes effect at once. A choice that was refused isn't left standing as if it held. */
export function rowList<Key extends string>(
  table: Readonly<Partial<Record<Key, string>>>,
  { label, title, disabled = false, chosen, nothing, change }: RowList<Key>,
): HTMLSelectElement {
  const list = choice(table, { chosen, nothing })
  const { select } = list
  Object.assign(select, { ariaLabel: label, title, disabled })
  // Otherwise the browser chooses the first one, and nobody could choose that any more.
  if (!nothing && !(chosen && Object.hasOwn(table, chosen))) select.selectedIndex = -1
  const before = select.selectedIndex
  select.addEventListener('change', async () => {
    const key = list.chosen()
    if (key && !(await change(key))) select.selectedIndex = before
  })
  return select
}
