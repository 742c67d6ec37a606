// What a list offers at each of its rows. A game system may name a column that the list lacks; then it isn't offered.
import type { PackColumn, PackListFile, SectionLayout } from '../pack-file.ts'

export interface ListTraits {
  /** Rows without a name are called by their summary. */
  named: boolean
  toggle: PackColumn | undefined
  groupBy: PackColumn | undefined
  rowSwitch: PackListFile['rowSwitch']
  counter: PackListFile['counter']
}

export function traitsOf(list: PackListFile, section: SectionLayout): ListTraits {
  const column = (key: string | undefined, ...types: PackColumn['type'][]) =>
    list.columns.find((each) => each.key === key && types.includes(each.type))
  const { rowSwitch, counter } = list
  return {
    named: list.columns.some(({ key }) => key === 'name'),
    toggle: section.toggles === false ? undefined : column(list.quickToggle, 'boolean', 'select'),
    groupBy: section.grouped === false ? undefined : column(list.groupBy, 'select', 'number'),
    rowSwitch: column(rowSwitch?.column, 'boolean') && rowSwitch,
    counter: column(counter?.column, 'number') && counter,
  }
}
