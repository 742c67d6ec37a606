// One character of each class, as a table would make it, with the numbers that somebody with the book and a
// pencil comes to at five levels. They have average hit points and the scores they began with.
import { expect, test } from 'vitest'
import { buildListRoll } from '../engine/index.ts'
import type { Sheet, StoredRow } from '../engine/types.ts'
import { type Hero, hero, srdPack } from '../tools/srd/test-hero.ts'
import { ABILITIES } from '../tools/srd/words.ts'

interface Made {
  /** Strength, Dexterity, Constitution, Intelligence, Wisdom, Charisma. */
  scores: readonly number[]
  worn?: string[]
  weapon?: string
  spell?: string
  magic?: string[]
  feats?: string[]
  /** Switched on above the weapons; those of a later level wait for it. */
  riders?: string[]
  /** What it lives by, when that isn't its slots. */
  pool?: string
}

const LEVELS = [1, 5, 11, 17, 20]

const FULL_CASTER = ['2', '4/3/2', '4/3/3/3/2/1', '4/3/3/3/2/1/1/1/1', '4/3/3/3/3/2/2/1/1']
const HALF_CASTER = ['2', '4/2', '4/3/3', '4/3/3/3/1', '4/3/3/3/2']

// Hit points, Armor Class and Speed; the six saves; attack and damage; the difficulty of what it does.
const BY_HAND: Record<string, [Made, string, string[]]> = {
  barbarian: [
    {
      scores: [17, 14, 16, 8, 12, 10],
      weapon: 'greataxe',
      riders: ['rage'],
      pool: 'rages',
    },
    ` 15 15 30   5  2  5 -1  1  0   1d20+5  1d12+5  13
      55 15 40   6  2  6 -1  1  0   1d20+6  1d12+5  14
     115 15 40   7  2  7 -1  1  0   1d20+7  1d12+6  15
     175 15 40   9  2  9 -1  1  0   1d20+9  1d12+7  17
     245 17 40  11  2 11 -1  1  0  1d20+11  1d12+9  19`,
    ['2', '3', '4', '6', '6'],
  ],
  bard: [
    { scores: [8, 14, 14, 10, 12, 17], worn: ['leatherArmor'], weapon: 'dagger' },
    ` 10 13 30  -1  4  2  0  1  5   1d20+4  1d4+2  13
      38 13 30  -1  5  2  0  1  6   1d20+5  1d4+2  14
      80 13 30  -1  6  2  0  1  7   1d20+6  1d4+2  15
     122 13 30  -1  8  2  0  1  9   1d20+8  1d4+2  17
     143 13 30  -1  8  2  0  1  9   1d20+8  1d4+2  17`,
    FULL_CASTER,
  ],
  cleric: [
    {
      scores: [14, 10, 14, 10, 17, 12],
      worn: ['chainShirt', 'shield'],
      spell: 'sacredFlame',
      riders: ['potentCantrips'],
    },
    ` 10 15 30   2  0  2  0  5  3   -  1d8    13
      38 15 30   2  0  2  0  6  4   -  2d8    14
      80 15 30   2  0  2  0  7  5   -  3d8+3  15
     122 15 30   2  0  2  0  9  7   -  4d8+3  17
     143 15 30   2  0  2  0  9  7   -  4d8+3  17`,
    FULL_CASTER,
  ],
  druid: [
    {
      scores: [10, 14, 14, 12, 17, 8],
      worn: ['leatherArmor', 'shield'],
      weapon: 'quarterstaff',
      spell: 'shillelagh',
      riders: ['shillelagh'],
    },
    ` 10 15 30   0  2  2  3  5 -1   1d20+5  1d8+3   13
      38 15 30   0  2  2  4  6 -1   1d20+6  1d10+3  14
      80 15 30   0  2  2  5  7 -1   1d20+7  1d12+3  15
     122 15 30   0  2  2  7  9 -1   1d20+9  2d6+3   17
     143 15 30   0  2  2  7  9 -1   1d20+9  2d6+3   17`,
    FULL_CASTER,
  ],
  fighter: [
    {
      scores: [17, 13, 15, 10, 12, 8],
      worn: ['chainMail'],
      weapon: 'greatsword',
      feats: ['defense'],
      pool: 'secondWinds',
    },
    ` 12 17 30   5  1  4  0  1 -1   1d20+5  2d6+3  13
      44 17 30   6  1  5  0  1 -1   1d20+6  2d6+3  14
      92 17 30   7  1  6  0  1 -1   1d20+7  2d6+3  15
     140 17 30   9  1  8  0  1 -1   1d20+9  2d6+3  17
     164 17 30   9  1  8  0  1 -1   1d20+9  2d6+3  17`,
    ['2', '3', '4', '4', '4'],
  ],
  monk: [
    { scores: [10, 17, 14, 8, 16, 10], weapon: 'unarmedStrike', pool: 'focusPoints' },
    ` 10 16 30   2  5  2 -1  3  0   1d20+5  1d6+3   13
      38 16 40   3  6  2 -1  3  0   1d20+6  1d8+3   14
      80 16 50   4  7  2 -1  3  0   1d20+7  1d10+3  15
     122 16 55   6  9  8  5  9  6   1d20+9  1d12+3  17
     143 20 60   6 11  8  5 11  6  1d20+11  1d12+5  19`,
    ['0', '5', '11', '17', '20'],
  ],
  paladin: [
    {
      scores: [17, 10, 14, 8, 12, 16],
      worn: ['chainMail', 'shield'],
      weapon: 'longsword',
      riders: ['sacredWeapon', 'radiantStrikes'],
    },
    ` 12 18 30   3  0  2 -1  3  5   1d20+5  1d8+3      13
      44 18 30   3  0  2 -1  4  6   1d20+9  1d8+3      14
      92 18 30   6  3  5  2  8 10  1d20+10  1d8+1d8+3  15
     140 18 30   6  3  5  2 10 12  1d20+12  1d8+1d8+3  17
     164 18 30   6  3  5  2 10 12  1d20+12  1d8+1d8+3  17`,
    HALF_CASTER,
  ],
  ranger: [
    {
      scores: [10, 17, 14, 10, 15, 8],
      worn: ['studdedLeatherArmor'],
      weapon: 'longbow',
      feats: ['archery'],
      riders: ['huntersMark'],
    },
    ` 12 15 30   2  5  2  0  2 -1   1d20+7  1d8+1d6+3   12
      44 15 30   3  6  2  0  2 -1   1d20+8  1d8+1d6+3   13
      92 15 40   4  7  2  0  2 -1   1d20+9  1d8+1d6+3   14
     140 15 40   6  9  2  0  2 -1  1d20+11  1d8+1d6+3   16
     164 15 40   6  9  2  0  2 -1  1d20+11  1d8+1d10+3  16`,
    HALF_CASTER,
  ],
  rogue: [
    {
      scores: [8, 17, 14, 12, 12, 10],
      worn: ['leatherArmor'],
      weapon: 'rapier',
      riders: ['sneakAttack'],
      pool: 'strokeOfLuck',
    },
    ` 10 14 30  -1  5  2  3  1  0   1d20+5  1d8+1d6+3   13
      38 14 30  -1  6  2  4  1  0   1d20+6  1d8+3d6+3   14
      80 14 30  -1  7  2  5  1  0   1d20+7  1d8+6d6+3   15
     122 14 30  -1  9  2  7  7  6   1d20+9  1d8+9d6+3   17
     143 14 30  -1  9  2  7  7  6   1d20+9  1d8+10d6+3  17`,
    ['0', '0', '0', '0', '1'],
  ],
  sorcerer: [
    {
      scores: [8, 14, 15, 10, 12, 17],
      spell: 'fireBolt',
      magic: ['mageArmor', 'innateSorcery'],
    },
    `  8 15 30  -1  2  4  0  1  5   1d20+5  1d10  14
      32 15 30  -1  2  5  0  1  6   1d20+6  2d10  15
      68 15 30  -1  2  6  0  1  7   1d20+7  3d10  16
     104 15 30  -1  2  8  0  1  9   1d20+9  4d10  18
     122 15 30  -1  2  8  0  1  9   1d20+9  4d10  18`,
    FULL_CASTER,
  ],
  warlock: [
    {
      scores: [8, 14, 14, 10, 12, 17],
      worn: ['leatherArmor'],
      spell: 'eldritchBlast',
      pool: 'pactSlots',
    },
    ` 10 13 30  -1  2  2  0  3  5   1d20+5  1d10  13
      38 13 30  -1  2  2  0  4  6   1d20+6  1d10  14
      80 13 30  -1  2  2  0  5  7   1d20+7  1d10  15
     122 13 30  -1  2  2  0  7  9   1d20+9  1d10  17
     143 13 30  -1  2  2  0  7  9   1d20+9  1d10  17`,
    ['1', '2', '3', '4', '4'],
  ],
  wizard: [
    {
      scores: [8, 14, 14, 17, 12, 10],
      spell: 'fireBolt',
      magic: ['mageArmor'],
      riders: ['strongerSpell'],
    },
    `  8 15 30  -1  2  2  5  3  0   1d20+5  1d10    13
      32 15 30  -1  2  2  6  4  0   1d20+6  2d10    14
      68 15 30  -1  2  2  7  5  0   1d20+7  3d10+3  15
     104 15 30  -1  2  2  9  7  0   1d20+9  4d10+3  17
     122 15 30  -1  2  2  9  7  0   1d20+9  4d10+3  17`,
    FULL_CASTER,
  ],
}

function rows(refs: readonly string[] = [], more: StoredRow = {}): StoredRow[] {
  return refs.map((ref) => ({ ref, ...more }))
}

function sheetOf(of: string, level: number, made: Made): Sheet {
  const { scores, worn, weapon, spell, magic, feats } = made
  const hands: Hero = {
    class: of,
    level,
    scores: Object.fromEntries(ABILITIES.map((key, at) => [key, scores[at] ?? 10])),
    lists: {
      gear: rows(worn, { state: 'Equipped' }),
      weapons: rows(weapon ? [weapon] : []),
      spells: rows(spell ? [spell] : []),
      magic: rows(magic),
      feats: rows(feats),
    },
  }
  return hero(hands).sheet
}

/** The line of the table above that the sheet would write. */
function written(sheet: Sheet, { weapon, riders }: Made): string {
  const { values, resources } = sheet
  const roll = (key: string) => {
    const list = weapon ? 'weapons' : 'spells'
    const built = buildListRoll(srdPack(), sheet, list, 0, key, undefined, riders)
    return 'error' in built ? '-' : built.notation
  }
  return [
    resources.find(({ key }) => key === 'hp')?.max,
    values.ac,
    values.speed,
    ...ABILITIES.map((key) => values[`${key}Save`]),
    roll('attack'),
    roll('damage'),
    values.spellDc || values.classDc,
  ].join(' ')
}

function poolOf({ resources }: Sheet, pool: string | undefined): string {
  const most = (key: string) => resources.find((one) => one.key === key)?.max ?? 0
  if (pool) return String(most(pool))
  const slots = [1, 2, 3, 4, 5, 6, 7, 8, 9].map((level) => most(`slots${level}`))
  return slots.filter(Boolean).join('/')
}

test.each(Object.entries(BY_HAND))('a %s has the numbers of the book at every level', (of, row) => {
  const [made, table, pools] = row
  const sheets = LEVELS.map((level) => sheetOf(of, level, made))
  expect(sheets.map((sheet) => written(sheet, made))).toEqual(
    table.split('\n').map((line) => line.trim().replace(/ +/g, ' ')),
  )
  expect(sheets.map((sheet) => poolOf(sheet, made.pool))).toEqual(pools)
})
