// Magic items, each rarity of one item as an entry of its own.
import { type Entry, entry } from './entry.ts'
import type { ArmorFact, Facts, MagicItemFact, MagicVariant } from './facts.ts'
import { CONSUMABLE } from './gear.ts'
import { amount, capital, keyOf } from './words.ts'

/**
 * Looked up by the item's type as the facts spell it, which is why the last key has a space in it.
 */
const GROUPS: Record<string, string> = {
  armor: 'Magic armor',
  weapon: 'Magic weapons',
  potion: 'Potions',
  scroll: 'Scrolls',
  ring: 'Rings',
  rod: 'Rods',
  staff: 'Staffs',
  wand: 'Wands',
  'wondrous item': 'Wondrous items',
}

/**
 * Only types that differ from the usual are listed; item() falls back to 'Magic item' for rings,
 * rods, staffs, wands and wondrous items.
 */
const KINDS: Record<string, string> = {
  armor: 'Armor',
  weapon: 'Weapon',
  potion: CONSUMABLE,
  scroll: CONSUMABLE,
}

/** Items that set an ability to a score, or raise it by 2. */
const SCORES: Record<string, Record<string, unknown>> = {
  'belt-of-dwarvenkind': { raises: 'Constitution' },
  'thunderous-greatclub': { strSet: 20 },
  'amulet-of-health': { conSet: 19 },
  'gauntlets-of-ogre-power': { strSet: 19 },
  'headband-of-intellect': { intSet: 19 },
}

/** What magic does for a caster where the facts tell it in words only. */
const FOR_CASTERS: Record<string, Record<string, number>> = {
  'staff-of-power': { spellPlus: 2 },
  'robe-of-the-archmagi': { bareAcBase: 15, spellPlus: 2, spellDcPlus: 2 },
}

/** Items whose numbers count only while somebody switches them on among the active magic. */
const SWITCHED_ON = ['boots-of-speed', 'potion-of-giant-strength', 'rod-of-alertness']

/** The ability in "Dexterity +2 (maximum 20)." */
const RAISES = /^(\w+) \+2 \(maximum 20\)/

/** Armor Class that is there only for somebody without armor or shield. */
const WITHOUT_ARMOR = ['bracers-of-defense']

/** Scrolls that any shop sells stand among the ordinary gear already, and so does the plain potion. */
const SOLD_ANYWHERE = ['Potion of Healing', 'Spell Scroll (Cantrip)', 'Spell Scroll (Level 1)']

/**
 * The name also makes the entry's key and is what SOLD_ANYWHERE is compared with, so a change in
 * its form changes both.
 */
function variantName(of: MagicItemFact, one: MagicVariant): string {
  // Takes the list of bonuses off the end, so that "Weapon, +1, +2, or +3" with a bonus of 2
  // becomes "Weapon +2".
  const plain = of.name.replace(/, \+1, \+2, or \+3$/, '')
  if (one.bonus) return `${plain} +${one.bonus}`
  // Compares with undefined because a cantrip has level 0, which a plain test would take for no
  // level at all.
  if (one.spellLevel !== undefined) {
    return `${plain} (${one.spellLevel === 0 ? 'Cantrip' : `Level ${one.spellLevel}`})`
  }
  // Healing potions carry a full name of their own, so it stands alone instead of going in
  // parentheses after the item's.
  if (one.healing) return one.name ?? plain
  return `${plain} (${one.name})`
}

/**
 * Takes the first fact that can tell this variant from its siblings, with a summary of its own
 * before all else. The replacements lean on the wording of the item's summary: where the words
 * aren't found, the text stays as it was.
 */
function variantText(of: MagicItemFact, one: MagicVariant): string {
  if (one.summary) return one.summary
  if (one.strength)
    return of.summary
      .replace(/Strength .*21 to 29/, `Strength ${one.strength}`)
      .replace(/, by giant type/, '')
  if (one.spellLevel !== undefined) {
    return `One use of a spell from your list: save DC ${one.saveDc}, attack +${one.attackBonus}.`
  }
  if (one.healing) return `Bonus Action: heals ${one.healing}.`
  if (one.bonus) return `${of.summary.replace(' by rarity', ` of +${one.bonus}`)}`
  if (typeof one.spirits === 'number') {
    return of.summary
      .replace('Berserker spirits', `${one.spirits} Berserker spirits`)
      .replace(/; number by metal/, '')
  }
  // Stops the build rather than let an entry through with no word on what sets it apart. A new
  // sort of variant needs a branch above.
  throw new Error(`${of.name}: nothing tells what ${one.name} does`)
}

/** Kinds of an item that differ in a detail only, a line for each: "Gray: Weasel, Giant Rat." */
function kindsText(variants: readonly MagicVariant[]): string {
  // The name is split off because it opens each line, and the first detail found decides how the
  // rest reads.
  const told = variants.map(({ name, ...details }) => {
    if (Array.isArray(details.creatures1d8))
      return `${name} (1d8): ${details.creatures1d8.join(', ')}`
    if (details.capacityLb) return `${name}: ${details.capacityLb} lb, ${details.flySpeedFeet} ft`
    if (details.days) return `${name}: ${details.days} days, ${amount(Number(details.costGp))} GP`
    return `${name}: ${details.summons ?? details.casts}`
  })
  return told.map((one) => `${one}.`).join('\n')
}

/**
 * Gives the numbers of the ordinary armor under the magic, found by its exact name. An item made
 * from any of several armors has no single match and gets no columns; description() then asks
 * people to equip both.
 */
function armorColumns(of: MagicItemFact, armor: readonly ArmorFact[]): Record<string, unknown> {
  if (of.type !== 'armor') return {}
  const base = armor.find((known) => known.name === of.subtype)
  if (!base) return {}
  // A shield has no base Armor Class but adds to it, and its magic is put into the same number: 2
  // from the shield and 1 from the magic make acPlus 3.
  if (base.category === 'shield')
    return { shield: true, acPlus: (base.acBonus ?? 0) + (of.acBonus ?? 0) }
  // Null becomes undefined, while a real 0 survives ??, so armor that allows no Dexterity keeps
  // its cap of 0. The magic bonus isn't here, since item() gives it as acPlus.
  return {
    armorBase: base.baseAc,
    dexCap: base.maxDexBonus ?? undefined,
    heavy: base.category === 'heavy',
    strengthNeeded: base.strengthRequired ?? undefined,
    weight: base.weightLb,
  }
}

function chargeColumns(of: MagicItemFact): Record<string, unknown> {
  // Charges may also be text, for an item found with a rolled number of them; description() tells
  // that in words.
  if (typeof of.charges !== 'number') return {}
  // Reads only the dice at the very start: "1d6+4 at dawn" gives "1d6+4", and a text that opens
  // with "all" gives nothing, so it goes to recharges instead.
  const dice = /^[\dd+]+/.exec(of.regains ?? '')?.[0]
  return {
    charges: of.charges,
    chargesMax: of.charges,
    regains: dice,
    recharges: of.regains?.startsWith('all') && 'Long Rest',
  }
}

/**
 * Puts together what the columns can't say, one line for each point that applies. Points that
 * don't apply come out false, undefined or empty, and the filter drops them before the lines are
 * joined.
 */
function description(of: MagicItemFact, text: string): string {
  const needsBase = of.type === 'armor' && of.subtype !== 'Shield'
  const spells = of.spells?.map(({ spell, charges }) => `${spell} (${charges})`).join(', ')
  return [
    text,
    spells && `Spells and their charges: ${spells}.`,
    typeof of.charges === 'string' && `Found with ${of.charges} charges.`,
    of.attunementBy && `Attunes to: ${of.attunementBy}.`,
    needsBase &&
      /^Any| or /.test(of.subtype ?? '') &&
      'Equip it together with the armor it is made of.',
    (of.type === 'weapon' || of.attackAndDamageBonus) && 'Give your weapon its magic with + Tag.',
    SWITCHED_ON.includes(of.key) && 'Switch it on among your active magic while it works.',
  ]
    .filter(Boolean)
    .join('\n')
}

function item(of: MagicItemFact, armor: readonly ArmorFact[]): Entry {
  // Moves the bonus from acPlus to bareAcPlus, so it isn't counted for somebody in armor.
  const bare = WITHOUT_ARMOR.includes(of.key)
  // Items that are switched on among the active magic give no bonus to Armor Class or saves from
  // here; otherwise the sheet would count it even while they are off.
  const always = !SWITCHED_ON.includes(of.key)
  // The order of the spreads matters, as later ones win: FOR_CASTERS replaces the spellPlus from
  // the facts, and for a shield armorColumns() replaces acPlus with the sum of shield and magic. A
  // key that a table lacks spreads nothing.
  return entry({
    key: keyOf(`magic ${of.key}`),
    name: of.name,
    group: GROUPS[of.type],
    kind: KINDS[of.type] ?? 'Magic item',
    rarity: capital(of.rarity),
    attunes: of.attunement,
    acPlus: bare || !always ? undefined : of.acBonus,
    bareAcPlus: bare && of.acBonus,
    savePlus: always && of.saveBonus,
    spellPlus: of.spellAttackBonus,
    ...SCORES[of.key],
    ...FOR_CASTERS[of.key],
    ...armorColumns(of, armor),
    ...chargeColumns(of),
    description: description(of, of.summary),
  })
}

/**
 * Starts from the whole item and then overwrites what the variant changes, so the spread of item()
 * has to stay first. strSet is filled only for items that need attunement, and raises only where
 * the variant's own summary opens with an ability and "+2 (maximum 20)".
 */
function variant(of: MagicItemFact, one: MagicVariant, armor: readonly ArmorFact[]): Entry {
  const name = variantName(of, one)
  // The variant named Protection has no bonus in the facts, so it is given 1 here; others without
  // one get 0.
  const bonus = one.bonus ?? (one.name === 'Protection' ? 1 : 0)
  // Hands the bonus to item() as if the armor itself had it. A +2 shield then comes out of
  // armorColumns() with 2 + 2, an acPlus of 4.
  const asArmor = { ...of, acBonus: bonus }
  return entry({
    ...item(of.type === 'armor' ? asArmor : of, armor),
    key: keyOf(`magic ${name}`),
    name,
    rarity: capital(one.rarity ?? of.rarity),
    ...(of.key === 'ioun-stone' && bonus ? { acPlus: bonus } : {}),
    ...(of.type === 'wand' ? { spellPlus: bonus } : {}),
    strSet: of.attunement ? one.strength : undefined,
    raises: RAISES.exec(one.summary ?? '')?.[1],
    healing: one.healing,
    description: description(of, variantText(of, one)),
  })
}

/**
 * An item gives one entry or several. Without variants it is one; if even a single variant lacks a
 * rarity, all are told as lines in the text of one entry; otherwise each becomes its own, apart
 * from those sold anywhere.
 */
export function magicItems(facts: Facts): Entry[] {
  return facts.magicItems.flatMap((of) => {
    if (!of.variants) return [item(of, facts.armor)]
    if (of.variants.some((one) => !one.rarity)) {
      return [item({ ...of, summary: `${of.summary}\n${kindsText(of.variants)}` }, facts.armor)]
    }
    return of.variants
      .filter((one) => !SOLD_ANYWHERE.includes(variantName(of, one)))
      .map((one) => variant(of, one, facts.armor))
  })
}
