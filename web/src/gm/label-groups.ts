// The words of a game system that a table may call by others, and those among them that somebody looks for.
import { own } from '../../../engine/records.ts'
import type { PackFile } from '../sheet/pack-file.ts'

export interface Word {
  key: string
  /** As the game system has it. */
  word: string
}

export interface LabelGroup {
  title: string
  words: Word[]
}

const GROUPS = [
  ['attributes', 'Ability scores'],
  ['resources', 'Resources'],
  ['derived', 'Calculated numbers'],
  ['fields', 'Fields'],
  ['skills', 'Skills'],
] as const

export function labelGroups(pack: PackFile): LabelGroup[] {
  return GROUPS.map(([list, title]) => ({
    title,
    words: (pack[list] ?? []).map(({ key, name }) => ({ key, word: name || key })),
  }))
}

/** By the game system's word, by the table's or by the key. */
export function findWords(
  groups: readonly LabelGroup[],
  labels: Record<string, string>,
  query: string,
): LabelGroup[] {
  const wanted = query.trim().toLowerCase()
  const fits = ({ key, word }: Word) =>
    [word, own(labels, key) ?? '', key].some((name) => name.toLowerCase().includes(wanted))
  return groups
    .map(({ title, words }) => ({ title, words: words.filter(fits) }))
    .filter(({ words }) => words.length > 0)
}
