import type { ShareRef } from '../../../../protocol/index.ts'
import type { PackListFile } from '../pack-file.ts'
import type { CardRow } from './picture-address.ts'

/** A row of the character has its place in the list; an entry of a catalog has none. */
export interface Shareable extends CardRow {
  index?: number
}

/** For each row or entry of a list, what shares it into the chat; nothing where there is no chat. */
export function shareCallback(
  share: ((ref: ShareRef) => Promise<unknown>) | null,
  list: PackListFile | undefined,
): (entry: Shareable | null | undefined) => (() => Promise<unknown>) | undefined {
  return (entry) => {
    if (!share || !list || !entry) return undefined
    const { index, values } = entry
    return () =>
      share(
        index === undefined
          ? { kind: 'catalog', list: list.key, name: String(values.name ?? '') }
          : { kind: 'row', list: list.key, index },
      )
  }
}
