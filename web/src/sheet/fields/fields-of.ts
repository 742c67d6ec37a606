import { NEW_CHARACTER_NAME } from '../../../../engine/terms.ts'
import type { Character } from '../../../../engine/types.ts'
import { fieldOf } from '../labels.ts'
import { keysOption } from '../options.ts'
import type { PackFieldFile, PackFile, SectionLayout } from '../pack-file.ts'

/** The fields a section names, without those the game system lacks. */
export const fieldsOf = (pack: PackFile, section: SectionLayout): PackFieldFile[] =>
  keysOption(section.fields)
    .map((key) => fieldOf(pack, key))
    .filter((field) => field !== undefined)

export const setField =
  (key: string, value: unknown) =>
  ({ fields }: Character): void => {
    fields[key] = value
  }

/** Empty until somebody has named the character. */
export const nameOf = ({ name }: Character): string => (name === NEW_CHARACTER_NAME ? '' : name)

/** Where a game system has a box for the name, it is the one by which the table knows the character. */
export const isName = ({ key, type = 'text' }: PackFieldFile): boolean =>
  key === 'name' && type === 'text'

export const setName =
  (name: string) =>
  (character: Character): void => {
    character.name = name
    // The game system may read it there.
    character.fields.name = name
  }
