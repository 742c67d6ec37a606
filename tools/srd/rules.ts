// What everybody may do on their turn, and the rules a table looks up most.
import type { Entry } from './entry.ts'
import { keyOf } from './words.ts'

/**
 * Name, kind of action, text. All three are strings, so the compiler won't notice two of them in
 * the wrong order. The order here is the order of the list: the plain actions by alphabet, then
 * the Bonus Action and the Reaction. The texts have to carry the rules by themselves: Dodge tells
 * the player to put Dodging on, because an entry made here holds no effect that would do it.
 */
const ACTIONS: [string, string, string][] = [
  [
    'Attack',
    'Action',
    'Attack with a weapon or your fists. You may draw or put away one weapon with each attack.',
  ],
  ['Dash', 'Action', 'Move your Speed once more this turn.'],
  ['Disengage', 'Action', 'Your movement provokes no Opportunity Attacks this turn.'],
  [
    'Dodge',
    'Action',
    'Until your next turn attacks against you have Disadvantage and you have Advantage on Dexterity saves. Put Dodging on yourself.',
  ],
  [
    'Help',
    'Action',
    'Give an ally Advantage on a check with a skill you know, or on their next attack against somebody within 5 ft of you.',
  ],
  [
    'Hide',
    'Action',
    'Stealth against DC 15, out of sight behind good cover. You are Invisible until found, heard or attacking.',
  ],
  [
    'Influence',
    'Action',
    'Talk, threaten, trick or calm: a Charisma check, or Animal Handling, if they hesitate.',
  ],
  ['Magic', 'Action', 'Cast a spell, or use a magic item or feature that needs this.'],
  ['Ready', 'Action', 'Name a trigger and what you will do then as your Reaction.'],
  ['Search', 'Action', 'A Wisdom check: Perception, Insight, Medicine or Survival.'],
  ['Study', 'Action', 'An Intelligence check: Arcana, History, Investigation, Nature or Religion.'],
  ['Utilize', 'Action', 'Use an object that takes more than a moment.'],
  [
    'Off-hand attack',
    'Bonus Action',
    'After attacking with a Light weapon, attack with another one in your other hand.',
  ],
  ['Opportunity Attack', 'Reaction', 'One melee attack on somebody you see leaving your reach.'],
]

/**
 * Name and text, in the order they are listed. Nothing is computed from these, so every number has
 * to be right in the words. Take Concentration: 24 damage asks for DC 12, 10 damage for DC 10, as
 * half would be only 5, and 70 damage for DC 30, the limit.
 */
const RULES: [string, string][] = [
  [
    'Advantage',
    'Roll two d20s and keep the higher; with Disadvantage, the lower. Having both is having neither. Conditions and effects see to it by themselves. For anything else, such as an item that helps with one kind of roll, put Advantage on yourself and take it off afterwards.',
  ],
  [
    'Concentration',
    'Damage asks for a Constitution save: DC 10, or half the damage if that is more, up to 30. A second such spell ends the first.',
  ],
  [
    'Death saves',
    'At 0 hit points roll at the start of each turn. 10 or more is a success, three of either decide. A 20 brings you back with 1 hit point, a 1 counts twice, and so does a critical hit. Set both counts back to 0 when you are up again.',
  ],
  [
    'Cover',
    "Half: +2 to Armor Class and Dexterity saves. Three-quarters: +5. Total: you can't be aimed at. Switch it on among your active magic while you have it.",
  ],
  [
    'Grapple and shove',
    'In place of an attack: a Strength or Dexterity save against 8 + Strength + proficiency, or Grappled, pushed 5 ft or Prone.',
  ],
  ['Falling', '1d6 bludgeoning for every 10 ft, up to 20d6, and you land Prone.'],
  ['Long jump', 'As many feet as your Strength with a 10-ft run, half without.'],
  ['High jump', '3 + Strength modifier feet with a 10-ft run, half without.'],
  ['Short Rest', 'An hour. Spend Hit Dice to heal.'],
  [
    'Long Rest',
    'Eight hours, once a day. All hit points, Hit Dice and slots come back. Take one level of Exhaustion off on the Character tab yourself.',
  ],
  [
    'Surprise',
    'Disadvantage on Initiative: put Disadvantage on whoever is surprised before it is rolled.',
  ],
  ['Heroic Inspiration', 'Spend it to roll any one die again.'],
  ['Bloodied', 'At half your hit points or fewer.'],
  [
    'Underwater',
    'Melee attacks have Disadvantage without a Swim Speed, unless piercing. Fire damage is halved.',
  ],
]

/**
 * The key is made from the name with 'do' in front, 'do Dash' for Dash, so that an action may
 * share its name with a rule without handing keyOf() the same text. Renaming an action changes
 * what its key is made from, and two actions of one name would ask for the same key.
 */
export function actions(): Entry[] {
  return ACTIONS.map(([name, actionType, description]) => ({
    key: keyOf(`do ${name}`),
    name,
    actionType,
    description,
  }))
}

/**
 * Works like actions(), with 'rule' in front: 'rule Cover' for Cover. These entries have no
 * actionType, since a rule isn't something to spend a turn on.
 */
export function rules(): Entry[] {
  return RULES.map(([name, description]) => ({ key: keyOf(`rule ${name}`), name, description }))
}
