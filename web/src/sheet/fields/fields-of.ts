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
