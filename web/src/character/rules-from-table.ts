import { refused } from '../../../protocol/index.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import type { TableHandle } from '../table/handle.ts'

/** The rules of the table's game over its own line, which carries them in pieces; null when they don't all come. */
export async function rulesFromTable(
  table: Pick<TableHandle, 'rulesFrom'>,
): Promise<PackFile | null> {
  let text = ''
  for (;;) {
    const piece = await table.rulesFrom(text.length)
    if (refused(piece) || piece.text === '') return null
    // Back at the start, once the GM saved other ones.
    text = text.slice(0, piece.from) + piece.text
    if (text.length >= piece.of) return JSON.parse(text)
  }
}
