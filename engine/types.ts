// The records the rules engine works with. What a player may type or a pack may hold is `unknown`
// until a reader has looked at it; everything here has been looked at.

/** A map whose keys come from a pack or a player. Made by `keyed`: no key is special. */
export type Keyed<T> = Record<string, T>

// --- Formulas -------------------------------------------------------------------------------------

export type BinaryOperator =
  '||' | '&&' | '==' | '!=' | '<' | '<=' | '>' | '>=' | '+' | '-' | '*' | '/' | '%'

export type FormulaNode =
  | { type: 'number'; value: number }
  | { type: 'variable'; name: string; position: number }
  | { type: 'unary'; operator: '-' | '+' | '!'; argument: FormulaNode }
  | { type: 'binary'; operator: BinaryOperator; left: FormulaNode; right: FormulaNode }
  | {
      type: 'conditional'
      condition: FormulaNode
      whenTrue: FormulaNode
      whenFalse: FormulaNode
    }
  | { type: 'call'; name: string; args: FormulaNode[]; position: number }

export type FormulaValue = number | boolean

/** Named values a formula may read; nested records are reached by dotted names, by own members only. */
export type Scope = Record<string, unknown>

/** A formula as a pack wrote it, with the tree it was parsed into once at load. */
export interface Formula {
  formula: string
  ast: FormulaNode
  /** The names the tree reads, in order of first appearance. */
  variables: string[]
}

// --- Problems -------------------------------------------------------------------------------------

export interface Problem {
  severity: 'error' | 'warning'
  file: string
  line: number
  column: number
  /** Keys and indices joined by dots; empty for the whole file. */
  path: string
  message: string
  hint?: string | undefined
}

/** What is known of a fault that never got as far as a pack: a file that can't be read, an id clash. */
export type PartialProblem = Partial<Problem> & { message: string }

export type PathStep = string | number

// --- Compiled pack --------------------------------------------------------------------------------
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

// --- Characters -----------------------------------------------------------------------------------

/** A tag as a row stores it: a reference, a player's own tag, or a reference with changes. */
export interface StoredTag {
  ref?: string
  name?: string
  description?: string
  note?: string
  damageType?: string
  diceWhen?: string
  bonusTarget?: string
  dice?: string
  attack?: number
  damage?: number
  bonusAmount?: number
  on?: false
  diceOn?: true
}

/** Column values by column key, beside the row's own two members. Only what differs from the defaults. */
export type StoredRow = { ref?: string; tags?: StoredTag[] } & Record<string, unknown>

/** What a player typed or picked, never a worked-out number. Replaced when it changes, never altered. */
export interface Character {
  systemId: string
  systemVersion: string
  name: string
  fields: Keyed<unknown>
  attributes: Keyed<number>
  skills: Keyed<{ proficient: boolean; rank: number }>
  resources: Keyed<{ value: number }>
  lists: Keyed<StoredRow[]>
}

export interface SheetProblem {
  severity: 'error' | 'warning' | 'info'
  key: string | null
  message: string
}

export interface SheetResource {
  key: string
  name: string
  value: number
  max: number
  min: number
  recoverOn: string
  display: 'bar' | 'vitality' | 'dice'
  die: number | null
  error: string | null
}

export interface SheetTag {
  ref: string | null
  name: string
  group: string
  description: string
  note: string
  dice: string
  damageType: string
  diceWhen: string
  attack: number
  damage: number
  bonusTarget: string
  bonusAmount: number
  on: boolean
  diceOn: boolean
  set: Record<string, unknown> | null
}

export interface SheetRowRoll {
  key: string
  name: string
  notation: string | null
  error: string | null
}

export interface SheetRow {
  index: number
  ref: string | null
  values: Keyed<unknown>
  tags: SheetTag[]
  rolls: SheetRowRoll[]
}

export interface SheetList {
  key: string
  name: string
  rows: SheetRow[]
}

export interface SheetRider {
  key: string
  name: string
  description: string
  lists: unknown[]
  clearsAfter: string
  available: boolean
}

export interface LevelChoice {
  key: string
  name: string
  kind: 'field' | 'feat'
  catalog: string
  options: string[]
  custom: boolean
  optional: boolean
}

export interface LevelOffer {
  level: number
  max: number
  hitDie: number
  average: number
  perLevel: number
  minimum: number
  choices: LevelChoice[]
}

/** The members named by the feature set's `carry` stand beside these. */
export type SheetFeature = {
  key: string
  name: string
  group: string
  level: number
  description: string
} & Record<string, unknown>

export interface FeatureGroup {
  key: string
  name: string
  hint: string
  items: SheetFeature[]
  next: SheetFeature[]
}

/** What a player is sent of a character: every number worked out, and nothing to work out others with. */
export interface PublicSheet {
  systemId: string
  systemVersion: string
  name: string
  leveling: LevelOffer | null
  features: FeatureGroup[]
  riders: SheetRider[]
  fields: { key: string; name: string; type: FieldType; value: unknown }[]
  attributes: {
    key: string
    name: string
    value: number
    min: number | null
    max: number | null
  }[]
  derived: {
    key: string
    name: string
    formula: string
    value: number | null
    error: string | null
  }[]
  resources: SheetResource[]
  skills: {
    key: string
    name: string
    attribute: string | null
    rank: number
    proficient: boolean
    mod: number | null
  }[]
  values: Keyed<number | boolean | null>
  lists: SheetList[]
  problems: SheetProblem[]
}

/** The resolved character. `scope` is what rolls are built against and never leaves the server. */
export interface Sheet extends PublicSheet {
  scope: Scope
}

export type CharacterOverrides = Partial<
  Pick<Character, 'name' | 'fields' | 'attributes' | 'skills' | 'resources'>
>

// --- Rolls ----------------------------------------------------------------------------------------

export interface BuiltRoll {
  notation: string
  dice: string[]
  modifier: number
  template: string
  mode: string | null
}

export interface Consume {
  list: string
  /** -1 when no row holds what the roll uses up. */
  row: number
  column: string
  amount: number
  have: number
}

export interface DamagePart {
  type: string
  /** How many dice terms at the end of the roll are of this type. */
  terms: number
}

export interface RollSave {
  ability: string
  dc: number
  half: boolean
}

export interface BuiltListRoll extends BuiltRoll {
  consume: Consume | null
  riders: string[]
  kind: { attack: boolean; damage: boolean; heal: boolean }
  save: RollSave | null
  damageType: string | null
  damageParts: DamagePart[]
}

export interface RollRefusal {
  error: string
  /** The row simply has no such roll, so no button is offered for it. */
  unavailable?: true
}

export interface RestChange {
  key: string
  name: string
  from: number
  to: number
  max: number
}

export interface RestResult {
  character: Character
  changes: RestChange[]
}
