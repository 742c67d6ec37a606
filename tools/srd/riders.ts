// Switches for the next hit: extra dice that come from a class, a spell or an invocation.
import type { Entry } from './entry.ts'

/**
 * The damage rolls of a weapon. dice() and Rage put this same array into their effects without
 * copying it, so changing the rolls of one effect in place would change them for the others.
 */
const WEAPON_DAMAGE = ['damage', 'damageTwoHands', 'offHand']
/**
 * The roll after which a switch goes off again, and the default in riders(). It names the damage
 * roll and not the attack, because True Strike changes both and must still be on when the damage
 * is rolled.
 */
const NEXT_HIT = 'damage'
/**
 * For what outlasts a single hit, such as a rage or a spell: no roll turns the switch off.
 */
const STAYS_ON = 'never'

const WITH_STRENGTH = 'withStrength'
/**
 * Shillelagh builds '!shot && !martial && !finesse' from this. Keep it a single term, since an ||
 * in here would need parentheses there.
 */
const MELEE_WEAPON = '!shot'
/**
 * Hex and Hunter's Mark are on both lists and add damage, so they need this to pass over spells
 * that only ask for a save. Bless is on both lists too but goes without it, as it touches nothing
 * but the attack roll.
 */
const ANY_ATTACK = 'isWeapon || attackRoll'

/**
 * Effects come in three shapes: addDice, add with an expression, and set with expressions for
 * parts of the roll. The type checks none of these keys, so a misspelt one still compiles.
 */
type Effect = Record<string, unknown>

/**
 * The count is an expression over the character, but the sides are a plain number. A die that
 * changes size therefore takes two effects: Hunter's Mark is 1d6 and 0d10, and for a ranger of
 * level 20 it is 0d6 and 1d10. Sneak Attack's ceil(level / 2) gives 3d6 at level 5.
 */
function dice(count: string, sides: number, rolls = WEAPON_DAMAGE): Effect {
  return { rolls, addDice: { count, sides } }
}

interface Rider {
  name: string
  description: string
  /**
   * A condition on the character: class, level, spells, options or magic.
   */
  available: string
  /**
   * A condition on the weapon or spell that is rolled, such as finesse or spellLevel. Without it
   * the rider is limited only by its lists.
   */
  appliesIf?: string
  effects: Effect[]
  lists?: string[]
  clearsAfter?: string
}

/**
 * A count may come out as 0. True Strike adds up three comparisons, which makes no extra dice
 * below level 5, 1d6 from level 5, 2d6 from 11 and 3d6 from 17.
 */
const RIDERS: Record<string, Rider> = {
  sneakAttack: {
    name: 'Sneak Attack',
    description:
      'Once a turn, with a Finesse or ranged weapon, if you have Advantage or an ally stands next to the target.',
    available: 'class.rogue',
    appliesIf: 'finesse || shot',
    effects: [dice('ceil(level / 2)', 6)],
  },
  rage: {
    name: 'Rage',
    description:
      'More damage with Strength while you rage. Put Raging on yourself for the rest. A Finesse weapon counts while Strength is your better choice.',
    available: 'class.barbarian',
    appliesIf: WITH_STRENGTH,
    effects: [{ rolls: WEAPON_DAMAGE, add: 'rageDamage' }],
    clearsAfter: STAYS_ON,
  },
  frenzy: {
    name: 'Frenzy',
    description: 'Path of the Berserker: the first hit each turn of a reckless rage.',
    available: 'class.barbarian && level >= 3',
    appliesIf: WITH_STRENGTH,
    effects: [dice('rageDamage', 6)],
  },
  brutalStrike: {
    name: 'Brutal Strike',
    description: 'Give up the Advantage of one reckless attack for more damage and an effect.',
    available: 'class.barbarian && level >= 9',
    appliesIf: WITH_STRENGTH,
    effects: [dice('level >= 17 ? 2 : 1', 10)],
  },
  huntersMark: {
    name: "Hunter's Mark",
    description: 'Force damage with every hit on your quarry, while the spell lasts.',
    available: 'class.ranger || spells.huntersMark',
    lists: ['weapons', 'spells'],
    appliesIf: ANY_ATTACK,
    effects: [
      dice('class.ranger && level >= 20 ? 0 : 1', 6),
      dice('class.ranger && level >= 20 ? 1 : 0', 10),
    ],
    clearsAfter: STAYS_ON,
  },
  colossusSlayer: {
    name: 'Colossus Slayer',
    description: 'Hunter: once a turn, against a target that is already hurt.',
    available: 'class.ranger && level >= 3',
    effects: [dice('1', 8)],
  },
  hex: {
    name: 'Hex',
    description: 'Necrotic damage with every hit on the hexed target, while the spell lasts.',
    available: 'spells.hex',
    lists: ['weapons', 'spells'],
    appliesIf: ANY_ATTACK,
    effects: [dice('1', 6)],
    clearsAfter: STAYS_ON,
  },
  divineFavor: {
    name: 'Divine Favor',
    description: 'Radiant damage with every weapon hit, while the spell lasts.',
    available: 'spells.divineFavor',
    effects: [dice('1', 4)],
    clearsAfter: STAYS_ON,
  },
  radiantStrikes: {
    name: 'Radiant Strikes',
    description: 'Radiant damage with every melee hit.',
    available: 'class.paladin && level >= 11',
    appliesIf: MELEE_WEAPON,
    effects: [dice('1', 8)],
    clearsAfter: STAYS_ON,
  },
  divineStrike: {
    name: 'Divine Strike',
    description: 'Blessed Strikes: once a turn, necrotic or radiant damage with a weapon hit.',
    available: 'class.cleric && level >= 7',
    effects: [dice('level >= 14 ? 2 : 1', 8)],
  },
  primalStrike: {
    name: 'Primal Strike',
    description: 'Elemental Fury: once a turn, elemental damage with a weapon or beast hit.',
    available: 'class.druid && level >= 7',
    effects: [dice('level >= 15 ? 2 : 1', 8)],
  },
  potentCantrips: {
    name: 'Stronger cantrips',
    description:
      'Blessed Strikes or Elemental Fury: your Wisdom modifier on the damage of cantrips.',
    available: '(class.cleric || class.druid) && level >= 7',
    lists: ['spells'],
    appliesIf: 'spellLevel == 0',
    effects: [{ rolls: ['damage'], add: 'wisMod' }],
    clearsAfter: STAYS_ON,
  },
  agonizingBlast: {
    name: 'Agonizing Blast',
    description: 'Your Charisma modifier on the damage of a cantrip.',
    available: 'options.agonizingBlast',
    lists: ['spells'],
    appliesIf: 'spellLevel == 0',
    effects: [{ rolls: ['damage'], add: 'chaMod' }],
    clearsAfter: STAYS_ON,
  },
  strongerSpell: {
    name: 'Ability on the damage',
    description:
      'Empowered Evocation or Elemental Affinity: your spellcasting modifier on one damage roll.',
    available: 'class.wizard && level >= 10 || class.sorcerer && level >= 6',
    lists: ['spells'],
    effects: [{ rolls: ['damage'], add: 'spellMod' }],
  },
  pactWeapon: {
    name: 'Pact weapon',
    description: 'Pact of the Blade: attack and damage with Charisma.',
    available: 'options.pactOfTheBlade',
    appliesIf: MELEE_WEAPON,
    effects: [{ rolls: ['attack', ...WEAPON_DAMAGE], set: { skill: 'chaMod', training: 'prof' } }],
    clearsAfter: STAYS_ON,
  },
  lifedrinker: {
    name: 'Lifedrinker',
    description: 'Once a turn, with your pact weapon.',
    available: 'options.lifedrinker',
    effects: [dice('1', 6)],
  },
  eldritchSmite: {
    name: 'Eldritch Smite',
    description: 'Spend a pact slot: 1d8 force and 1d8 more for each level of the slot.',
    available: 'options.eldritchSmite',
    effects: [dice('1 + pactLevel', 8)],
  },
  trueStrike: {
    name: 'True Strike',
    description: 'Attack and damage with your spellcasting ability, and radiant dice from level 5.',
    available: 'spells.trueStrike',
    effects: [
      { rolls: ['attack', ...WEAPON_DAMAGE], set: { skill: 'spellMod' } },
      dice('(level >= 5) + (level >= 11) + (level >= 17)', 6),
    ],
  },
  shillelagh: {
    name: 'Shillelagh',
    description:
      'A club or quarterstaff: attack and damage with your spellcasting ability, and a bigger die that grows at levels 5, 11 and 17. The damage may be force.',
    available: 'spells.shillelagh',
    appliesIf: `${MELEE_WEAPON} && !martial && !finesse`,
    effects: [
      {
        rolls: ['attack', ...WEAPON_DAMAGE],
        set: {
          skill: 'spellMod',
          dice: 'level >= 17 ? 2 : 1',
          sides: 'level >= 17 ? 6 : level >= 11 ? 12 : level >= 5 ? 10 : 8',
        },
      },
    ],
    clearsAfter: STAYS_ON,
  },
  sacredWeapon: {
    name: 'Sacred Weapon',
    description:
      'Oath of Devotion, one Channel Divinity: for 10 minutes your Charisma modifier on the attacks of one melee weapon, which may deal radiant damage.',
    available: 'class.paladin && level >= 3',
    appliesIf: MELEE_WEAPON,
    effects: [{ rolls: ['attack'], add: 'max(1, chaMod)' }],
    clearsAfter: STAYS_ON,
  },
  bless: {
    name: 'Bless',
    description: 'A d4 on every attack while you are blessed. Add it to your saves as well.',
    available: 'magic.bless',
    lists: ['weapons', 'spells'],
    effects: [dice('1', 4, ['attack'])],
    clearsAfter: STAYS_ON,
  },
}

export function riders(): Entry[] {
  // Sneak Attack sets neither lists nor clearsAfter and gets ['weapons'] and 'damage'; Hex keeps
  // its two lists and 'never'. Only a missing value is replaced, so an empty list would stay
  // empty. appliesIf has no default and is simply absent from the entry when a rider has none.
  return Object.entries(RIDERS).map(([key, { lists, clearsAfter, ...rider }]) => ({
    key,
    ...rider,
    lists: lists ?? ['weapons'],
    clearsAfter: clearsAfter ?? NEXT_HIT,
  }))
}
