// The SRD's facts and figures as they stand in `facts/`, with the shape of each record. What a key
// means is told in facts/README.md.
import { readFileSync } from 'node:fs'

export type Ability = 'str' | 'dex' | 'con' | 'int' | 'wis' | 'cha'

export interface Cost {
  amount: number
  unit: string
}
export interface Damage {
  dice: string
  type?: string
  typeChoice?: string[]
}

export interface SpeciesFact {
  key: string
  name: string
  sizes: string[]
  speed: number
  darkvision: number
  traits: { name: string; level: number; summary: string; uses?: string }[]
  lineages?: LineageFact[]
}
export interface LineageFact {
  name: string
  damageType?: string
  resistance?: string
  level1?: string
  level3Spell?: string
  level5Spell?: string
}
export interface BackgroundFact {
  key: string
  name: string
  abilityChoices: Ability[]
  feat: string
  skills: string[]
  tool: string
  equipment: Equipment[]
}
export interface Equipment {
  option: string
  items: string[]
  gp: number
}
export interface FeatFact {
  key: string
  name: string
  category: string
  prerequisite: string | null
  repeatable: boolean
  summary: string
  abilityIncrease?: { choose?: string; from?: Ability[]; bonus?: number; max: number }
}
export interface ClassLevel {
  level: number
  proficiencyBonus: number
  features: string[]
  spellSlots?: number[]
  pactSlots?: number
  pactSlotLevel?: number
  /** The class's own columns: rages, cantrips, sneakAttack and the like. */
  [column: string]: unknown
}
export interface FeatureFact {
  name: string
  level: number
  summary: string
}
export interface ClassFact {
  key: string
  name: string
  hitDie: number
  primaryAbilities: Ability[]
  primaryAbilityRule: 'all' | 'any'
  saves: Ability[]
  skillChoices: { choose: number; from: string[] }
  weaponTraining: string
  armorTraining: string
  toolTraining?: string
  spellcastingAbility?: Ability
  casterType?: 'full' | 'half' | 'pact'
  startingEquipment: Equipment[]
  subclassLevel: number
  features: FeatureFact[]
  levels: ClassLevel[]
}
/** Spells by class level; a druid's land comes first. */
export type SubclassSpells = Record<string, string[] | Record<string, string[]>>
export interface SubclassFact {
  key: string
  name: string
  class: string
  features: FeatureFact[]
  subclassSpells?: SubclassSpells
}
export interface ClassOptionFact {
  key: string
  name: string
  kind: 'metamagic' | 'invocation'
  sorceryPoints?: number
  prerequisite?: string | null
  repeatable?: boolean
  summary: string
}
export interface SpellFact {
  key: string
  name: string
  level: number
  school: string
  classes: string[]
  ritual: boolean
  castingTime: string
  castingTrigger?: string
  range: string
  components: string[]
  material?: string
  materialConsumed?: boolean
  materialCostGp?: number
  concentration: boolean
  duration: string
  attack?: 'melee' | 'ranged'
  save?: string
  saveSuccess?: string
  damage?: Damage[]
  damagePerSlotLevel?: string
  damageAtCharacterLevel?: Record<string, string>
  healing?: string
  healingPerSlotLevel?: string
  temporaryHp?: string
  scaling?: string
  extraTargetsPerSlotLevel?: number
  summary: string
}
export interface WeaponFact {
  key: string
  name: string
  category: 'simple' | 'martial'
  kind: 'melee' | 'ranged'
  damage: string
  damageType: string
  versatileDamage?: string
  reachFeet?: number
  rangeFeet?: number
  longRangeFeet?: number
  ammunition?: string
  properties: string[]
  mastery: string
  weightLb: number
  cost: Cost
  notes?: string
}
export interface NamedFact {
  key: string
  name: string
  summary: string
}
export interface ArmorFact {
  key: string
  name: string
  category: 'light' | 'medium' | 'heavy' | 'shield'
  baseAc?: number
  maxDexBonus?: number | null
  acBonus?: number
  strengthRequired: number | null
  stealthDisadvantage: boolean
  donTime: string
  doffTime: string
  weightLb: number
  cost: Cost
}
export interface GearFact {
  key: string
  name: string
  category: string
  weightLb: number | null
  cost?: Cost
  summary?: string
  contents?: string[]
  quantity?: number
  storage?: string
  ability?: Ability
  utilize?: { use: string; dc: number }[]
  crafts?: string[]
  variants?: { name: string; cost: Cost; weightLb: number | null }[]
  carryingCapacityLb?: number
  speedMph?: number
  crew?: number
  passengers?: number
  cargoTons?: number
  ac?: number
  hp?: number
  damageThreshold?: number | null
}
export interface ServiceFact {
  key: string
  name: string
  category: string
  cost: Cost
}
export interface MagicVariant {
  name?: string
  rarity?: string
  bonus?: number
  summary?: string
  strength?: number
  healing?: string
  spellLevel?: number
  saveDc?: number
  attackBonus?: number
  [detail: string]: unknown
}
export interface MagicItemFact {
  key: string
  name: string
  type: string
  subtype?: string
  rarity: string
  attunement: boolean
  attunementBy?: string
  summary: string
  saveDc?: number
  acBonus?: number
  saveBonus?: number
  attackAndDamageBonus?: number
  spellAttackBonus?: number
  extraDamage?: { dice: string; type: string }[]
  charges?: number | string
  regains?: string
  casts?: string[]
  spells?: { spell: string; charges: number | string }[]
  variants?: MagicVariant[]
}
export interface ConditionFact {
  key: string
  name: string
  effects: string[]
}
export interface SkillFact {
  key: string
  name: string
  ability: Ability
  summary: string
}
export interface LanguageFact {
  key: string
  name: string
  category: string
  dialects?: string[]
}
export interface XpLevelFact {
  level: number
  xp: number
  proficiencyBonus: number
}
export interface CreatureSpell {
  name: string
  level?: number
  note?: string
}
export interface CreatureAction {
  name: string
  summary: string
  requires?: string
  recharge?: string
  usesPerDay?: number
  usesPerDayInLair?: number
  /** Spells cast by it, where it isn't the creature's Spellcasting. */
  casts?: string[]
  attack?: { kind: string; bonus: number | string; reachFeet?: number }
  damage?: { dice: string; type: string }[]
  riderDamage?: { dice: string; type: string }[]
  damageFormula?: string
  save?: { ability: Ability; dc: number | string; onSuccess?: string }
  spellcasting?: {
    ability?: Ability
    saveDc?: number
    attackBonus?: number
    atWill?: CreatureSpell[]
    perDay?: { uses: number; spells: CreatureSpell[] }[]
  }
}
export interface CreatureFact {
  key: string
  name: string
  size: string
  sizeOptions?: string[]
  type: string
  typeTags?: string[]
  alignment: string
  ac: number
  initiativeBonus: number
  hp: number
  hpDice: string
  speeds: Record<string, number | boolean>
  formSpeeds?: { form: string; mode: string; feet: number }[]
  abilities: Record<Ability, number>
  saves: Record<Ability, number>
  skills?: Record<string, number>
  senses?: Record<string, number>
  passivePerception: number
  languages: string[]
  telepathyFeet?: number
  understandsOnly?: string[]
  cr: string
  xp: number
  xpInLair?: number
  proficiencyBonus: number
  darkvisionIgnoresMagicalDarkness?: boolean
  resistances?: string[]
  immunities?: string[]
  vulnerabilities?: string[]
  conditionImmunities?: string[]
  notes?: string
  traits?: CreatureAction[]
  actions?: CreatureAction[]
  bonusActions?: CreatureAction[]
  reactions?: CreatureAction[]
  legendaryActions?: CreatureAction[]
  legendaryActionUses?: number
  legendaryActionUsesInLair?: number
}
export interface SummonFact {
  name: string
  createdBy: string
  size?: string
  type: string
  acFormula: string
  hpFormula: string
  speeds: Record<string, number | boolean>
  traits?: CreatureAction[]
  actions: CreatureAction[]
  bonusActions?: CreatureAction[]
}

export interface Facts {
  species: SpeciesFact[]
  backgrounds: BackgroundFact[]
  feats: FeatFact[]
  classes: ClassFact[]
  subclasses: SubclassFact[]
  classOptions: ClassOptionFact[]
  spells: SpellFact[]
  weapons: WeaponFact[]
  weaponProperties: NamedFact[]
  weaponMasteries: NamedFact[]
  armor: ArmorFact[]
  gear: GearFact[]
  services: ServiceFact[]
  magicItems: MagicItemFact[]
  conditions: ConditionFact[]
  skills: SkillFact[]
  languages: LanguageFact[]
  damageTypes: NamedFact[]
  xpByLevel: XpLevelFact[]
  monsters: CreatureFact[]
  summonedCreatures: SummonFact[]
}

/** One file of facts; the type asked for is the one its README promises. */
function read<T>(name: string): T[] {
  return JSON.parse(readFileSync(new URL(`./facts/${name}.json`, import.meta.url), 'utf8'))
}

export function readFacts(): Facts {
  return {
    species: read('species'),
    backgrounds: read('backgrounds'),
    feats: read('feats'),
    classes: read('classes'),
    subclasses: read('subclasses'),
    classOptions: read('class-options'),
    spells: read('spells'),
    weapons: read('weapons'),
    weaponProperties: read('weapon-properties'),
    weaponMasteries: read('weapon-masteries'),
    armor: read('armor'),
    gear: read('gear'),
    services: read('services'),
    magicItems: read('magic-items'),
    conditions: read('conditions'),
    skills: read('skills'),
    languages: read('languages'),
    damageTypes: read('damage-types'),
    xpByLevel: read('xp-by-level'),
    monsters: read('monsters'),
    summonedCreatures: read('summoned-creatures'),
  }
}
