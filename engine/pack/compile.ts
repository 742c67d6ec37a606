/*
 * Builds one pack record in two passes over a raw object. The first pass fills the record block by
 * block, and later readers are handed what earlier ones produced, such as fields, lists and
 * catalogs. The second pass compares the filled blocks with one another and adds what can be
 * worked out only then: the known names, the skill modifier and the order of the derived stats.
 * Both passes change the same record and send their problems to the same reporter, so moving a
 * step changes what it sees as well as when it speaks.
 */
import { isRecord, keyed } from '../records.ts'
import { ID_PATTERN, VERSION_PATTERN } from '../terms.ts'
import type { Pack } from '../types.ts'
import { readCatalogs } from './catalogs.ts'
import { requireString } from './checks.ts'
import { readFeatureSets } from './features.ts'
import { readLeveling } from './leveling.ts'
import { checkLists, readLists } from './lists.ts'
import { checkLooseNames } from './loose-names.ts'
import { claimKeys, readKnownNames, textFieldKeys } from './names.ts'
import type { Reporter } from './problems.ts'
import {
  checkCountedFields,
  checkDerived,
  checkResources,
  checkRollTemplates,
  checkSkillAttributes,
  readDerivedOrder,
  readSkillModifier,
} from './references.ts'
import { readResources } from './resources.ts'
import { readRests } from './rests.ts'
import { checkRiders, readRiders } from './riders.ts'
import { readRollModes, readRollTemplates } from './rolls.ts'
import { spendOnRows } from './row-work.ts'
import { checkSheet } from './sheet-check.ts'
import { readAttributes, readDerived, readFields, readSkillLevels, readSkills } from './stats.ts'

/**
 * Turns a pack file's object into the pack the engine works with. Reports every fault and always
 * returns the record; whether it may be used is for `loadPack` to say. The order of the steps is the
 * order in which an author reads the problems.
 */
export function compile(raw: Record<string, unknown>, reporter: Reporter, filename: string): Pack {
  const pack = readHeader(raw, filename)
  // The header is already copied by now and the result of this call isn't used, so an id that
  // breaks the pattern is still on the record in the form it was written.
  requireString(
    raw,
    reporter,
    'id',
    ID_PATTERN,
    'lowercase letters, numbers and dashes only (it becomes part of a filename)',
  )
  requireString(raw, reporter, 'name')
  requireString(
    raw,
    reporter,
    'version',
    VERSION_PATTERN,
    'use three numbers like "1.0.0" -- campaigns compare these to decide if a rules update is safe',
  )

  pack.attributes = readAttributes(raw, reporter)
  pack.fields = readFields(raw, reporter)
  pack.derived = readDerived(raw, reporter)
  pack.resources = readResources(raw, reporter)
  pack.skills = readSkills(raw, reporter)
  pack.rollTemplates = readRollTemplates(raw, reporter)
  pack.rollModes = readRollModes(raw, reporter)
  pack.skillLevels = readSkillLevels(raw, reporter)
  // Taken once the attributes are read, because lists and catalogs both need the keys.
  const attributeKeys = pack.attributes.map(({ key }) => key)
  pack.lists = readLists(raw, reporter, attributeKeys)
  // Needs the lists and fields from above; before those lines they are still the empty arrays of
  // the header.
  pack.catalogs = readCatalogs(raw, reporter, pack.lists, attributeKeys, pack.fields)
  spendOnRows(pack, reporter)
  pack.builder = blockOr(raw.builder, null)
  pack.combat = blockOr(raw.combat, null)
  // Looks names up in the fields, resources, lists and catalogs of the pack. Run before any of
  // these is filled, it would report names that do exist, such as a "hp" in `grow`.
  pack.leveling = readLeveling(raw, reporter, pack)
  pack.featureSets = readFeatureSets(raw, reporter, pack)
  pack.rests = readRests(raw, reporter, pack)
  pack.riders = readRiders(raw, reporter, pack.lists)
  pack.currency = blockOr(raw.currency, null)
  pack.experience = blockOr(raw.experience, null)

  checkCountedFields(pack, reporter)
  claimKeys(pack, reporter)
  // Until this line the set is empty. The checks of lists and riders below take it as an argument,
  // so they have to come after it.
  pack.knownVariables = readKnownNames(pack, reporter)
  const textFields = textFieldKeys(pack.fields)
  checkSkillAttributes(pack, reporter)
  checkDerived(pack, textFields, reporter)
  // Merges the members it gets back into the same record, over the nulls or other values that
  // stand there.
  Object.assign(pack, readSkillModifier(raw.skillMod, pack, reporter))
  checkResources(pack, textFields, reporter)
  checkRollTemplates(pack, reporter)
  checkLists(pack.lists, pack.knownVariables, reporter)
  checkRiders(pack.riders, pack.lists, pack.knownVariables, reporter)
  checkLooseNames(pack, reporter)
  pack.derivedOrder = readDerivedOrder(pack, reporter)
  checkSheet(pack, reporter)
  return pack
}

/** The pack with its header and nothing in it yet. */
function readHeader(raw: Record<string, unknown>, filename: string): Pack {
  // Starts with a value for each member, so a step that reads a block before it is filled finds an
  // empty collection or null, not undefined. The collections are new on each call, so two packs
  // never share them.
  return {
    id: text(raw.id),
    name: text(raw.name),
    version: text(raw.version),
    publisher: raw.publisher || null,
    license: raw.license || null,
    attribution: typeof raw.attribution === 'string' ? raw.attribution : null,
    description: raw.description || null,
    dice: blockOr(raw.dice, { default: '1d20' }),
    sheet: blockOr(raw.sheet, { tabs: [] }),
    filename,
    attributes: [],
    fields: [],
    derived: [],
    resources: [],
    skills: [],
    rollTemplates: [],
    rollModes: [],
    skillLevels: [],
    lists: [],
    catalogs: keyed(),
    builder: null,
    combat: null,
    leveling: null,
    featureSets: [],
    rests: null,
    riders: [],
    currency: null,
    experience: null,
    knownVariables: new Set(),
    skillMod: null,
    skillModAst: null,
    derivedOrder: [],
  }
}

/** A block that is carried as written, for those who read it later. */
function blockOr<T>(value: unknown, fallback: T): Record<string, unknown> | T {
  // Hands back the very object of the raw pack, not a copy, so a change to one shows in the other.
  return isBlock(value) ? value : fallback
}

function isBlock(value: unknown): value is Record<string, unknown> {
  // Arrays count as blocks too: a `sheet` written as [] is kept as [] and doesn't become { tabs:
  // [] }.
  return isRecord(value) || Array.isArray(value)
}

/** A header member that isn't text was reported, and its pack never leaves the loader. */
function text(value: unknown): string {
  return typeof value === 'string' ? value : ''
}
