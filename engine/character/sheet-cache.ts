// A cache: one table event shows the same character to many seats. A stored character is replaced when it changes
// and never altered, so its sheet holds for as long as the record itself.
import type { Character, Pack, Sheet } from '../types.ts'
import { frozen } from './frozen.ts'
import { resolveCharacter } from './resolve.ts'

const sheets = new WeakMap<Pack, WeakMap<Character, Sheet>>()

/** The sheet of a stored character. Shared: read it, never write to it. */
export function sheetOf(pack: Pack, character: Character): Sheet {
  let ofPack = sheets.get(pack)
  if (!ofPack) {
    ofPack = new WeakMap()
    sheets.set(pack, ofPack)
  }
  let sheet = ofPack.get(character)
  if (!sheet) {
    sheet = frozen(resolveCharacter(pack, character))
    ofPack.set(character, sheet)
  }
  return sheet
}
