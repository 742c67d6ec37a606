import type { Formula, FormulaNode, Keyed } from './formula.ts'
import type { PartialProblem, Problem } from './problem.ts'

// `at` is an entry's place in the pack file's list, which differs from its place here once an earlier
// entry was left out.

export interface PackAttribute {
  at: number
  key: string
  name: string
  min: number | null
  max: number | null
  default: number
  description: string | null
}

export type FieldType = 'number' | 'text' | 'boolean' | 'select' | 'attribute' | 'choice'

export interface PackField {
  at: number
  key: string
  name: string
  type: FieldType
  default: unknown
  min: number | null
  max: number | null
  options: unknown[] | null
  catalog: string | null
  description: string | null
}

export interface PackDerived {
  at: number
  key: string
  name: string
  formula: string
  ast: FormulaNode | null
  variables: string[]
  /** "floor", "ceil" or "round"; anything else a pack wrote leaves the value as it is. */
  round: string | null
  description: string | null
  outOf: string | null
  display: 'bar' | null
}

/** A formula that belongs to a keyed entry; the tree is filled in once every name is known. */
export interface EntryFormula {
  key: string
  formula: string
  ast: FormulaNode | null
  variables: string[]
}

export type RestKind = 'short' | 'long'

export type RecoverRule =
  { mode: 'all' } | { mode: 'empty' } | { mode: 'add'; formula: string; ast: FormulaNode }

export interface PackResource {
  at: number
  key: string
  name: string
  recoverOn: string
  min: number
  maxValue: number | null
  maxFormula: EntryFormula | null
  start: number | 'full'
  display: 'bar' | 'vitality' | 'dice'
  dieFormula: EntryFormula | null
  recover: { short?: RecoverRule; long?: RecoverRule }
}

export interface PackSkill {
  at: number
  key: string
  name: string
  attribute: string | null
  description: string | null
}

export interface SkillLevel {
  name: string
  proficient: boolean
  rank: number
}

export interface RollTemplate {
  at: number
  key: string
  name: string
  formula: string
  appliesTo: unknown
  placeholders: string[]
  ast: FormulaNode | null
  variables: string[]
}

export interface RollMode {
  at: number
  key: string
  name: string
  /** A lower-cased die term to the one it is rolled as. */
  swap: Keyed<string>
}

export type ColumnType = 'text' | 'number' | 'boolean' | 'select' | 'attribute' | 'dice'

export interface Column {
  at: number
  key: string
  name: string
  type: ColumnType
  min: number | null
  max: number | null
  options: unknown[] | null
  long: boolean
  replaces: { column: string; values: Keyed<unknown> } | null
  default: unknown
}

/** A row counts when its column holds one of the values. */
export interface ColumnCondition {
  column: string
  values: unknown[]
}

export interface ConsumesRule {
  column: string
  amount: number
  when: string | null
  from: { list: string; where: ColumnCondition[] | null } | null
}

export interface ListRoll {
  at: number
  key: string
  name: string
  formula: string
  placeholders: string[]
  usesModes: boolean
  when: string | null
  multiplier: string | null
  multiplierAst: FormulaNode | null
  multiplierVariables: string[]
  attack: boolean
  damage: boolean
  heal: boolean
  save: string | null
  saveDC: string | null
  halfOnSave: string | null
  /** The column that says what kind of damage it is; where it is empty, the row's own "damageType" does. */
  damageType: string
  /** Dice of a second kind that come with the first, and those they gain when `scaleDice` does. */
  also: { dice: string; type: string; more: string | null } | null
  /** False for damage that comes of itself after the blow, so that it asks for no hit of its own. */
  needsHit: boolean
  /** What the row's own dice give way to, where these can roll higher. */
  leastDice: { count: Formula; sides: Formula } | null
  consumes: ConsumesRule | null
  scaleDice: { column: string; times: string; ast: FormulaNode; variables: string[] } | null
  ast: FormulaNode | null
  variables: string[]
}

export interface RowDerived extends Formula {
  at: number
  key: string
  name: string
}

export type Combine = 'sum' | 'max' | 'min' | 'any' | 'count'

export interface Provide {
  at: number
  name: string
  column: string | null
  value: number
  combine: Combine
  when: string | null
  is: string[] | null
  multiplyBy: string | null
  where: ColumnCondition[] | null
  tagBonus: string | null
  ref: string | null
  default: number
}

export interface ListTags {
  catalog: string
  max: number
  bonusTargets: string[]
  replaces: { column: string; tag: Record<string, unknown>; refs: Keyed<unknown> }[]
}

export interface Recharge {
  column: string
  max: string
  when: string
  short: unknown[]
  long: unknown[]
}

export interface PackList {
  at: number
  key: string
  name: string
  catalog: string | null
  columns: Column[]
  rolls: ListRoll[]
  rowDerived: RowDerived[]
  provides: Provide[]
  /** As the pack wrote it: levelColumn, slotPrefix, pactSlots, pactLevel. */
  casting: Record<string, unknown> | null
  tags: ListTags | null
  recharge: Recharge | null
  catalogProps: string[]
  maxRows: number
}

export interface RiderEffect {
  at: number
  rolls: string[]
  set: Keyed<Formula>
  addDice: { count: Formula; sides: number } | null
  add: Formula | null
  damageType: unknown
}

export interface Rider {
  at: number
  key: string
  name: string
  description: string
  lists: unknown[]
  available: Formula | null
  appliesIf: Formula | null
  clearsAfter: string
  effects: RiderEffect[]
}

/** An entry of a catalog, whole as the pack wrote it. Its map and itself have no inherited members. */
export type CatalogEntry = Record<string, unknown> & { key: string }

export interface FeatureSet {
  key: string
  name: string
  catalog: string
  match: Keyed<string>
  upTo: { field: string; prop: string } | null
  carry: string[]
  hint: string
}

export interface LevelChoiceRule {
  /** Its place in the pack file's list. */
  index: number
  key: string
  name: string
  kind: 'field' | 'feat'
  at: FormulaNode
  catalog: string
  field: string | null
  list: string | null
  sourceColumn: string | null
  match: Keyed<string>
  filter: Keyed<unknown>
  levelProp: string | null
  onlyIfEmpty: boolean
  custom: boolean
  optional: boolean
}

export interface Leveling {
  field: string
  max: number
  grow: string[]
  hitDie: { formula: string; ast: FormulaNode } | null
  average: { formula: string; ast: FormulaNode } | null
  list: string
  levelColumn: string
  rollColumn: string
  methodColumn: string | null
  methodValues: { roll?: unknown; average?: unknown }
  perLevel: { formula: string; ast: FormulaNode } | null
  minimumPerLevel: number
  choices: LevelChoiceRule[]
}

export interface Rests {
  hitDice?: {
    resource: string
    heals: string
    minimum: number
    die: FormulaNode
    bonus: FormulaNode
  }
}

export interface Pack {
  id: string
  name: string
  version: string
  publisher: unknown
  license: unknown
  attribution: string | null
  description: unknown
  dice: Record<string, unknown>
  sheet: Record<string, unknown>
  filename: string
  attributes: PackAttribute[]
  fields: PackField[]
  derived: PackDerived[]
  resources: PackResource[]
  skills: PackSkill[]
  rollTemplates: RollTemplate[]
  rollModes: RollMode[]
  skillLevels: SkillLevel[]
  lists: PackList[]
  catalogs: Keyed<CatalogEntry[]>
  builder: Record<string, unknown> | null
  combat: Record<string, unknown> | null
  leveling: Leveling | null
  featureSets: FeatureSet[]
  rests: Rests | null
  riders: Rider[]
  currency: Record<string, unknown> | null
  experience: Record<string, unknown> | null
  knownVariables: Set<string>
  skillMod: string | null
  skillModAst: FormulaNode | null
  derivedOrder: string[]
  sourcePath?: string
  source?: 'built-in' | 'yours'
}

export type LoadResult =
  { ok: true; pack: Pack; problems: Problem[] } | { ok: false; pack: null; problems: Problem[] }

export interface PackFolder {
  packs: Pack[]
  failures: { file: string; problems: PartialProblem[] }[]
}
