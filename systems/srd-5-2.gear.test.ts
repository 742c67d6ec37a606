// What somebody wears, carries or has had cast on them, and the numbers of the sheet that it changes.
import { expect, test } from 'vitest'
import { buildListRoll } from '../engine/index.ts'
import { type Hero, hero, srdPack } from '../tools/srd/test-hero.ts'

test.each<[string, Hero, number]>([
  ['chain mail and shield', wearing('chainMail', 'shield'), 18],
  ['a breastplate, which lets +2 Dexterity count', wearing('breastplate'), 16],
  ['leather', wearing('leatherArmor'), 14],
  ['magic armor over the armor it is made of', wearing('chainMail', 'magicArmor2'), 18],
  ['a ring that is worn but not attuned', wearing('magicRingOfProtection'), 13],
  ['a barbarian without armor', { class: 'barbarian', scores: { dex: 16 } }, 15],
  ['a monk without armor', { class: 'monk', scores: { dex: 16, wis: 16 } }, 16],
  [
    'Mage Armor',
    { class: 'wizard', scores: { dex: 16 }, lists: { magic: [{ ref: 'mageArmor' }] } },
    16,
  ],
])('Armor Class with %s', (_what, of, ac) => {
  expect(hero(of).sheet.values.ac).toBe(ac)
})

function wearing(...refs: string[]): Hero {
  const gear = refs.map((ref) => ({ ref, state: 'Equipped' }))
  return { class: 'fighter', scores: { dex: 16 }, lists: { gear } }
}

const under = (...refs: string[]) => ({ magic: refs.map((ref) => ({ ref })) })
const gear = (ref: string, state: string) => ({ gear: [{ ref, state }] })
const armed = (ref: string) => ({ weapons: [{ ref }] })
const WIZARD_9: Hero = { class: 'wizard', level: 9 }
const BERSERKER: Hero = { class: 'barbarian', level: 9 }
const BERSERKER_QUICK: Hero = { ...BERSERKER, scores: { dex: 18 } }

// Dexterity is 14 throughout. `blow` is the damage of the first weapon with Frenzy and Brutal Strike on.
test.each<[string, Hero, Hero['lists'], Record<string, unknown>]>([
  [
    'a sorcerer with dragon scales under Mage Armor',
    { class: 'sorcerer', scores: { cha: 18 } },
    under('mageArmor', 'draconicResilience'),
    { ac: 16 },
  ],
  [
    'a monk under Mage Armor',
    { class: 'monk', scores: { wis: 16 } },
    under('mageArmor'),
    { ac: 15 },
  ],
  [
    'a barbarian under Mage Armor',
    { class: 'barbarian', scores: { con: 16 } },
    under('mageArmor'),
    { ac: 15 },
  ],
  [
    'a barbarian tougher than Mage Armor',
    { class: 'barbarian', scores: { con: 20 } },
    under('mageArmor'),
    { ac: 17 },
  ],
  [
    'a shield not attuned',
    { class: 'fighter' },
    gear('magicAnimatedShield', 'Equipped'),
    { ac: 14 },
  ],
  ['a shield attuned', { class: 'fighter' }, gear('magicAnimatedShield', 'Attuned'), { ac: 14 }],
  [
    'a +2 shield carried',
    { class: 'fighter' },
    gear('magicShieldOfTheCavalier', 'Carried'),
    { ac: 12 },
  ],
  [
    'a +2 shield not attuned',
    { class: 'fighter' },
    gear('magicShieldOfTheCavalier', 'Equipped'),
    { ac: 14 },
  ],
  [
    'a +2 shield attuned',
    { class: 'fighter' },
    gear('magicShieldOfTheCavalier', 'Attuned'),
    { ac: 16 },
  ],
  ['somebody slowed', { class: 'fighter' }, under('slow'), { ac: 10, dexSave: 0, conSave: 4 }],
  ['half cover', { class: 'fighter' }, under('halfCover'), { ac: 14, dexSave: 4, conSave: 4 }],
  ['more cover', { class: 'fighter' }, under('moreCover'), { ac: 17, dexSave: 7, conSave: 4 }],
  ['a wizard without magic items', WIZARD_9, {}, { spellAttack: 4, spellDc: 12, ac: 12 }],
  [
    'a wizard with a Staff of Power',
    WIZARD_9,
    gear('magicStaffOfPower', 'Attuned'),
    { spellAttack: 6, spellDc: 12, ac: 14 },
  ],
  [
    'a wizard in a Robe of the Archmagi',
    WIZARD_9,
    gear('magicRobeOfTheArchmagi', 'Attuned'),
    { spellAttack: 6, spellDc: 14, ac: 17 },
  ],
  [
    'somebody with three things that raise Constitution',
    { class: 'fighter', scores: { con: 17 } },
    {
      gear: [
        ...['magicIounStoneFortitude', 'magicBeltOfDwarvenkind', 'magicBerserkerAxe'].map(
          (ref) => ({ ref, state: 'Attuned' }),
        ),
      ],
    },
    { conScore: 20, conMod: 5, darkvision: 60, hpMax: 10 + 5 + 1 },
  ],
  [
    'a fighter with an Ioun Stone of Mastery and a luckstone',
    { class: 'fighter', level: 9 },
    {
      gear: ['magicIounStoneMastery', 'magicStoneOfGoodLuckLuckstone'].map((ref) => ({
        ref,
        state: 'Attuned',
      })),
    },
    { prof: 5, init: 3, passivePerception: 12, wisSave: 2, conSave: 8 },
  ],
  [
    'a weak hero who drank giant strength',
    { class: 'wizard', scores: { str: 8 } },
    under('giantStrengthHill'),
    { strMod: 5, carryMax: 315 },
  ],
  [
    'a greatclub that thunders',
    { class: 'fighter' },
    gear('magicThunderousGreatclub', 'Attuned'),
    { strMod: 5 },
  ],
  [
    'a rod of alertness in the hand',
    { class: 'fighter' },
    gear('magicRodOfAlertness', 'Attuned'),
    { ac: 12, wisSave: 1 },
  ],
  [
    'a rod of alertness in the ground',
    { class: 'fighter' },
    under('plantedRod'),
    { ac: 13, wisSave: 2 },
  ],
  ['boots of speed', { class: 'fighter' }, under('bootsOfSpeed'), { speed: 60 }],
  [
    'somebody too weak for plate, in boots of striding',
    { class: 'fighter', scores: { str: 8 } },
    {
      gear: [
        { ref: 'plateArmor', state: 'Equipped' },
        { ref: 'magicBootsOfStridingAndSpringing', state: 'Attuned' },
      ],
    },
    { speed: 30 },
  ],
  [
    'an elf with goggles of night',
    { class: 'wizard', species: 'elf', lineage: 'elfHighElf' },
    gear('magicGogglesOfNight', 'Equipped'),
    { darkvision: 120 },
  ],
  [
    'a human in a robe of eyes',
    { class: 'wizard' },
    gear('magicRobeOfEyes', 'Attuned'),
    { darkvision: 120 },
  ],
  ['a berserker with a rapier', BERSERKER_QUICK, armed('rapier'), { blow: '1d8+4' }],
  ['a berserker with a greataxe', BERSERKER, armed('greataxe'), { blow: '1d12+3d6+1d10+3' }],
  ['a berserker with a longbow', BERSERKER, armed('longbow'), { blow: '1d8+2' }],
])('the figures of %s', (_what, of, lists, expected) => {
  const { sheet } = hero(lists ? { ...of, lists } : of)
  const riders = ['frenzy', 'brutalStrike']
  const blow = buildListRoll(srdPack(), sheet, 'weapons', 0, 'damage', undefined, riders)
  const figures = { ...sheet.values, blow: 'notation' in blow && blow.notation }
  expect(figures).toMatchObject(expected)
})
