// Tags: what a row may carry besides its columns, such as a weapon's properties. The entries of a tag
// catalog have members of their own.
import { checkColumnValue, shown, USUAL_MAX_TAGS } from '../terms.ts'
import type { CatalogEntry, ListTags, PathStep } from '../types.ts'
import { isRecord, keyed, numberOr, own, suggest } from './checks.ts'
import type { ListContext } from './columns.ts'

/** What an entry of a tag catalog may hold. */
export const TAG_KEYS: readonly string[] = [
  'key',
  'group',
  'name',
  'description',
  'note',
  'dice',
  'damageType',
  'diceWhen',
  'attack',
  'damage',
  'set',
  'bonusTarget',
  'bonusAmount',
]
const TAG_NUMBERS = ['attack', 'damage', 'bonusAmount']
const DICE_COLUMN = { type: 'dice', options: null } as const

const MOST_TAGS = 30

export function readListTags(written: unknown, list: ListContext): ListTags | null {
  if (written === undefined) return null
  const { key, reporter } = list
  const path = [...list.path, 'tags']
  if (!isRecord(written) || typeof written.catalog !== 'string') {
    reporter.error(
      path,
      `list "${key}": tags needs a "catalog" naming the catalog its tags come from`,
    )
    return null
  }
  const { catalog, max, bonusTargets, replaces } = written
  return {
    catalog,
    max: Math.min(MOST_TAGS, Math.max(1, Math.floor(numberOr(max, USUAL_MAX_TAGS)))),
    bonusTargets: Array.isArray(bonusTargets) ? bonusTargets.map(shown) : [],
    replaces: readReplacedColumns(replaces, [...path, 'replaces'], list),
  }
}

/** Columns that the list no longer has, each turned into a tag on characters saved before. */
function readReplacedColumns(
  written: unknown,
  path: readonly PathStep[],
  { key, columns, reporter }: ListContext,
): ListTags['replaces'] {
  if (!Array.isArray(written)) return []
  const replaced: ListTags['replaces'] = []
  for (const [at, rule] of written.entries()) {
    if (!isRecord(rule) || typeof rule.column !== 'string' || !isRecord(rule.tag)) {
      reporter.error(
        [...path, at],
        `list "${key}": each tags.replaces needs a "column" and a "tag"`,
      )
    } else if (columns.has(rule.column)) {
      reporter.error(
        [...path, at, 'column'],
        `list "${key}" still has column "${rule.column}" -- only a removed column can be replaced by a tag`,
      )
    } else {
      const { column, tag, refs } = rule
      replaced.push({ column, tag, refs: isRecord(refs) ? refs : keyed() })
    }
  }
  return replaced
}

/** Checks an entry of the catalog that a list takes its tags from. */
export function checkTag(
  entry: CatalogEntry,
  path: readonly PathStep[],
  list: ListContext,
  bonusTargets: ReadonlySet<unknown>,
): void {
  const { reporter } = list
  const { key } = entry
  for (const member of Object.keys(entry)) {
    if (TAG_KEYS.includes(member)) continue
    reporter.warn(
      [...path, member],
      `tag "${key}" has "${member}", which tags don't use`,
      suggest(member, TAG_KEYS, reporter),
    )
  }
  const dice = own(entry, 'dice')
  const diceFault = dice === undefined ? null : checkColumnValue(DICE_COLUMN, dice, [])
  if (diceFault) reporter.error([...path, 'dice'], `tag "${key}": ${diceFault}`)

  const target = own(entry, 'bonusTarget')
  if (target !== undefined && bonusTargets.size > 0 && !bonusTargets.has(target)) {
    reporter.error(
      [...path, 'bonusTarget'],
      `tag "${key}": bonusTarget "${shown(target)}" is not one of the list's bonusTargets`,
    )
  }
  for (const member of TAG_NUMBERS) {
    const value = own(entry, member)
    if (value === undefined || numberOr(value, null) !== null) continue
    reporter.error([...path, member], `tag "${key}": ${member} must be a number`)
  }
  const set = own(entry, 'set')
  if (set !== undefined) checkSetColumns(set, key, [...path, 'set'], list)
}

/** The column values that a tag writes over those of its row. */
function checkSetColumns(
  set: unknown,
  tag: string,
  path: readonly PathStep[],
  { key, columns, attributeKeys, reporter }: ListContext,
): void {
  if (!isRecord(set)) {
    reporter.error(path, `tag "${tag}": set must be an object of column: value`)
    return
  }
  for (const [columnKey, value] of Object.entries(set)) {
    const column = columns.get(columnKey)
    const fault = column
      ? checkColumnValue(column, value, attributeKeys)
      : `list "${key}" has no column "${columnKey}"`
    if (fault) reporter.error([...path, columnKey], `tag "${tag}" sets ${columnKey}: ${fault}`)
  }
}
