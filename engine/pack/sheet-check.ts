/*
 * Walks the sheet's layout and warns of each key, list or roll template it names that the pack
 * lacks. checkSheet gathers the pack's keys into sets once, then hands them down to checkSections,
 * which calls itself for the sections nested under "of". The path grows along the way, so a
 * warning can point at the very section it is about.
 */
import { isRecord } from '../records.ts'
import { shown } from '../terms.ts'
import type { Pack, PathStep } from '../types.ts'
import type { Reporter } from './problems.ts'

const KEY_LISTS = ['attributes', 'resources', 'stats', 'fields', 'skills']
/**
 * Read from each object in a section's items, whereas KEY_LISTS are arrays on the section itself.
 */
const ROW_KEYS = ['stat', 'toggle', 'proficient']

/**
 * Warns of everything the sheet's layout points at that the pack doesn't have. Never an error: the
 * sheet still draws and leaves such a value out.
 */
export function checkSheet(pack: Pack, reporter: Reporter): void {
  const { tabs } = pack.sheet
  if (!Array.isArray(tabs) || tabs.length === 0) {
    reporter.warn(
      ['sheet'],
      'this pack has no sheet layout, so the character sheet will be empty',
      'add sheet.tabs[] describing how to draw the character',
    )
    return
  }
  const keysOf = (entries: readonly { key: string }[]) => entries.map(({ key }) => key)
  // All five kinds of value share one set, so a skill's key listed under "stats" gives no warning:
  // only its existence counts.
  const known: KnownKeys = {
    values: new Set(
      [pack.attributes, pack.fields, pack.derived, pack.resources, pack.skills].flatMap(keysOf),
    ),
    lists: new Set(keysOf(pack.lists)),
    templates: new Set(keysOf(pack.rollTemplates)),
  }
  for (const [at, tab] of tabs.entries()) {
    const path = ['sheet', 'tabs', at]
    if (isRecord(tab) && Array.isArray(tab.sections)) {
      checkSections(tab.sections, [...path, 'sections'], known, reporter)
    } else {
      // The tab's index stands in for a missing key, so the third tab is then called "2".
      const name = (isRecord(tab) && tab.key) || at
      reporter.warn(path, `tab "${shown(name)}" has no sections`)
    }
  }
}

/**
 * Sets of unknown, so that a value from the layout can be looked up whatever its type.
 */
interface KnownKeys {
  values: ReadonlySet<unknown>
  lists: ReadonlySet<unknown>
  templates: ReadonlySet<unknown>
}

function checkSections(
  sections: readonly unknown[],
  path: readonly PathStep[],
  known: KnownKeys,
  reporter: Reporter,
): void {
  for (const [at, section] of sections.entries()) {
    if (!isRecord(section)) continue
    const place = [...path, at]
    for (const key of shownKeys(section)) {
      // shownKeys yields undefined for each member that a row leaves out; the type test drops
      // those.
      if (typeof key !== 'string' || known.values.has(key)) continue
      reporter.warn(
        place,
        `the sheet shows "${key}", which this pack doesn't define`,
        'it will be skipped when the sheet is drawn',
      )
    }
    const { list, rollWith, of } = section
    // Only undefined means that no list is named. Any other value is looked up, so a number here
    // is warned of too.
    if (list !== undefined && !known.lists.has(list)) {
      reporter.warn(place, `the sheet shows list "${shown(list)}", which this pack doesn't define`)
    }
    if (rollWith !== undefined && !known.templates.has(rollWith)) {
      reporter.warn(
        place,
        `the sheet rolls with template "${shown(rollWith)}", which this pack doesn't define`,
        'the section will be drawn, but without roll buttons',
      )
    }
    // A nested section's path reads like sheet, tabs, 0, sections, 2, of, 1.
    if (Array.isArray(of)) checkSections(of, [...place, 'of'], known, reporter)
  }
}

/** Everything a section shows by key, in the order in which it is checked. */
function* shownKeys(section: Record<string, unknown>): Generator<unknown> {
  for (const member of KEY_LISTS) {
    const keys = section[member]
    if (Array.isArray(keys)) yield* keys
  }
  const rows = Array.isArray(section.items) ? section.items : []
  for (const row of rows) {
    if (isRecord(row)) yield* ROW_KEYS.map((member) => row[member])
  }
}
