// Where the entries of a game system stand on its character sheet.
import { isRecord } from '../../../../engine/records.ts'
import type { PackDraft } from '../../../../protocol/index.ts'
import { asList, sectionsOf } from '../../sheet/options.ts'
import { changeEach, withMembers } from './share.ts'

type Section = Record<string, unknown>

/** The kind of section where a new entry is put, and the member that lists its keys. Other entries have no such place. */
const SHEET_HOMES: Partial<Record<string, { type: string; member: string }>> = {
  fields: { type: 'identity', member: 'fields' },
  attributes: { type: 'attributeBlock', member: 'attributes' },
  resources: { type: 'resourceBar', member: 'resources' },
  derived: { type: 'statRow', member: 'stats' },
}

/** Puts a key into the first section of its kind, or into a new one on the first tab. */
export function addToSheet(draft: PackDraft, list: string, key: string): PackDraft {
  const home = SHEET_HOMES[list]
  const tabs = tabsOf(draft)
  if (!home || tabs.length === 0) return draft
  const { type, member } = home
  let isPlaced = false
  const placed = changeSections(draft, (section) => {
    const keys = section[member]
    if (isPlaced || section.type !== type || !Array.isArray(keys)) return section
    isPlaced = true
    return keys.includes(key) ? section : withMembers(section, { [member]: [...keys, key] })
  })
  if (isPlaced) return placed
  return withTabs(
    draft,
    changeEach(tabs, (tab, place) =>
      place === 0
        ? withMembers(tab, { sections: [...asList(tab.sections), { type, [member]: [key] }] })
        : tab,
    ),
  )
}

export function removeFromSheet(draft: PackDraft, key: string): PackDraft {
  return changeLists(draft, key, (keys) => keys.filter((each) => each !== key))
}

export function renameOnSheet(draft: PackDraft, from: string, to: string): PackDraft {
  return changeLists(draft, from, (keys) => keys.map((each) => (each === from ? to : each)))
}

/** Takes a number off every row of numbers; elsewhere on the sheet it stays. */
export function removeFromStatRows(draft: PackDraft, key: string): PackDraft {
  return changeSections(draft, (section) =>
    statsOf(section).includes(key)
      ? withMembers(section, { stats: statsOf(section).filter((each) => each !== key) })
      : section,
  )
}

/** Says of each key whether a row of numbers shows it. */
export function onStatRow(draft: PackDraft): (key: unknown) => boolean {
  const shown = new Set(allSections(draft).flatMap(statsOf))
  return (key) => shown.has(key)
}

/** What becomes of a roll on the sheet where its tick alone doesn't say so. */
export function noteOnRoll(draft: PackDraft, { key, appliesTo }: Record<string, unknown>): string {
  const rolling = allSections(draft).filter(({ rollWith }) => rollWith)
  const users = rolling.filter(({ rollWith }) => rollWith === key)
  const isForSkills = appliesTo === 'skills'
  if (isForSkills && !rolling.some(isSkillList)) return 'The sheet has no skills to roll it with.'
  if (isForSkills || users.length > users.filter(isSkillList).length) return ''
  return users.length > 0
    ? 'The sheet’s skills are rolled with this one all the same.'
    : 'Nothing on the sheet rolls this. Tick “For skills”, and players can roll their skills with it.'
}

const isSkillList = ({ type }: Section) => type === 'skillList'

/** Every text that a new name could change: most are keys, but a catalog's filters stand there too. */
export const listedOnSheet = (draft: PackDraft): string[] =>
  allSections(draft).flatMap((section) => Object.values(section).filter(isTexts).flat())

function allSections(draft: PackDraft): Section[] {
  const inside = (sections: unknown): Section[] =>
    sectionsOf(sections).flatMap((section) => [section, ...inside(section.of)])
  return tabsOf(draft)
    .filter(isRecord)
    .flatMap(({ sections }) => inside(sections))
}

const statsOf = ({ type, stats }: Section): unknown[] => (type === 'statRow' ? asList(stats) : [])

const tabsOf = ({ sheet }: PackDraft): unknown[] => (isRecord(sheet) ? asList(sheet.tabs) : [])

const withTabs = (draft: PackDraft, tabs: unknown): PackDraft =>
  isRecord(draft.sheet) ? withMembers(draft, { sheet: withMembers(draft.sheet, { tabs }) }) : draft

/** Changes every list of keys that holds this one. */
function changeLists(
  draft: PackDraft,
  key: string,
  change: (keys: string[]) => string[],
): PackDraft {
  return changeSections(draft, (section) => {
    const lists = Object.entries(section).flatMap(([member, value]) =>
      isTexts(value) && value.includes(key) ? [[member, change(value)]] : [],
    )
    return withMembers(section, Object.fromEntries(lists))
  })
}

const isTexts = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((each) => typeof each === 'string')

/** Changes every section of every tab, also those that stand inside others. */
function changeSections(draft: PackDraft, change: (section: Section) => Section): PackDraft {
  const inside = (section: Section): Section => {
    const changed = change(section)
    return withMembers(changed, { of: changeEach(changed.of, inside) })
  }
  const tabs = changeEach(tabsOf(draft), (tab) =>
    withMembers(tab, { sections: changeEach(tab.sections, inside) }),
  )
  return withTabs(draft, tabs)
}
