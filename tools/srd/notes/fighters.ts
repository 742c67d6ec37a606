// Notes on the features of the classes that fight with weapons.
import {
  ACTION,
  BONUS,
  EVASION,
  EXPERTISE,
  FREE,
  type Notes,
  WITH_ATTACK,
  WITH_HIT,
} from './note.ts'

const MASTERIES =
  'Tick the mastery of as many kinds of weapon as stands above. You may swap one after a Long Rest.'

export const FIGHTERS: Notes = {
  barbarian: {
    Rage: {
      pool: 'rages',
      text: 'Put Raging on yourself: you resist bludgeoning, piercing and slashing, and have Advantage on Strength saves. For a Strength check put Advantage on yourself. It goes on while you attack, force a save or spend a Bonus Action on it each turn, up to 10 minutes. No spells, no Heavy armor.',
    },
    'Weapon Mastery': { text: MASTERIES },
    'Danger Sense': {
      text: 'Put Danger Sense on yourself: you have Advantage on Dexterity saves, unless you are Incapacitated.',
    },
    'Feral Instinct': {
      text: 'Put Feral Instinct on yourself before a fight: you have Advantage on Initiative.',
    },
    'Reckless Attack': {
      cost: WITH_ATTACK,
      text: 'Decide on your first attack: Advantage on Strength attacks until your next turn, and attacks against you have Advantage too. Put Reckless on yourself.',
    },
    'Primal Knowledge': {
      text: 'One more skill from your list. While raging, Acrobatics, Intimidation, Perception, Stealth and Survival may use Strength.',
    },
    'Brutal Strike': {
      cost: WITH_ATTACK,
      text: 'Give up the Advantage of one reckless attack. A hit deals 1d10 more and either pushes the target 15 ft, with half your Speed to follow, or slows it by 15 ft.',
    },
    'Persistent Rage': {
      cost: 'At Initiative',
      pool: 'persistentRage',
      text: 'Get back all Rages, once per Long Rest. Your Rage lasts 10 minutes without anything to keep it up, unless you fall Unconscious or put on Heavy armor.',
    },
    'Relentless Rage': {
      text: 'At 0 hit points while raging, make a Constitution save: DC 10, and 5 more each time until you rest. On a success you have twice your level in hit points instead.',
    },
  },
  fighter: {
    'Fighting Style': {
      text: 'Choose a Fighting Style under Feats. You may swap it at each new level.',
    },
    'Second Wind': {
      pool: 'secondWinds',
      text: 'Heal 1d10 + your level. A Short Rest gives back one use.',
    },
    'Weapon Mastery': { text: MASTERIES },
    'Action Surge': {
      cost: FREE,
      pool: 'actionSurges',
      text: 'Take one more action this turn, but not the Magic action.',
    },
    'Tactical Mind': {
      cost: FREE,
      text: 'After a failed check, spend a Second Wind to add 1d10 to it. If it still fails, the use is not spent.',
    },
    Indomitable: {
      cost: FREE,
      pool: 'indomitable',
      text: 'Roll a failed save again and add your level.',
    },
    'Tactical Master': {
      text: 'An attack may use Push, Sap or Slow in place of the mastery of your weapon.',
    },
  },
  monk: {
    'Martial Arts': {
      text: 'Without armor or Shield: fists and Monk weapons use Dexterity and the Martial Arts die, and a Bonus Action gives one more Unarmed Strike.',
    },
    "Monk's Focus": {
      cost: BONUS,
      pool: 'focusPoints',
      text: 'Flurry of Blows, 1 point: two Unarmed Strikes. Patient Defense: Disengage, and for 1 point Dodge as well. Step of the Wind: Dash, and for 1 point Disengage and jump twice as far.',
    },
    'Unarmored Movement': { text: 'More Speed without armor or Shield. The sheet counts it.' },
    'Uncanny Metabolism': {
      cost: 'At Initiative',
      pool: 'uncannyMetabolism',
      text: 'Get back all Focus Points and heal your level + a Martial Arts die.',
    },
    'Deflect Attacks': {
      text: 'Take 1d10 + Dexterity + your level off the damage of a hit. If nothing is left, 1 Focus Point sends it back: a Dexterity save, or two Martial Arts dice + Dexterity damage.',
    },
    'Stunning Strike': {
      cost: WITH_HIT,
      text: 'Once a turn for 1 Focus Point: a Constitution save, or Stunned until your next turn begins. On a success its Speed is halved and the next attack against it has Advantage.',
    },
    'Heightened Focus': {
      text: 'Flurry of Blows gives three strikes, Patient Defense for a point two Martial Arts dice of temporary hit points, and Step of the Wind for a point takes a willing creature along.',
    },
    Evasion: { text: EVASION },
    'Superior Defense': {
      cost: 'Start of your turn',
      text: 'For 3 Focus Points resist all damage but force, for a minute.',
    },
  },
  paladin: {
    'Weapon Mastery': { text: MASTERIES },
    'Lay On Hands': {
      pool: 'layOnHands',
      text: 'Touch somebody and give back hit points from your pool. 5 points end Poisoned.',
    },
    'Fighting Style': {
      text: 'Choose a Fighting Style under Feats, or learn two Cleric cantrips instead and set them to Always.',
    },
    "Paladin's Smite": {
      cost: BONUS,
      pool: 'freeSmites',
      text: 'After a melee hit cast Divine Smite: 2d8 radiant damage. It is always prepared, and once per Long Rest it needs no slot.',
    },
    'Channel Divinity': {
      cost: BONUS,
      pool: 'channelDivinity',
      text: 'Divine Sense: for 10 minutes know where Celestials, Fiends and Undead are within 60 ft. A Short Rest gives back one use.',
    },
    'Faithful Steed': {
      cost: ACTION,
      pool: 'freeSteeds',
      text: 'Cast Find Steed. It is always prepared, and once per Long Rest it needs no slot.',
    },
    'Aura of Protection': {
      text: 'You and allies within 10 ft add your Charisma modifier to saves, while you are not Incapacitated. Your own sheet counts it.',
    },
    'Abjure Foes': {
      cost: ACTION,
      text: 'Spend a Channel Divinity: as many creatures within 60 ft as your Charisma modifier make a Wisdom save or are Frightened for a minute. Until hurt they only move, act or take a Bonus Action, one of the three a turn.',
    },
  },
  ranger: {
    Expertise: { text: EXPERTISE },
    'Weapon Mastery': { text: MASTERIES },
    'Fighting Style': {
      text: 'Choose a Fighting Style under Feats, or learn two Druid cantrips instead and set them to Always.',
    },
    'Favored Enemy': {
      cost: BONUS,
      pool: 'favoredEnemy',
      text: "Cast Hunter's Mark without a slot. It is always prepared: 1d6 force damage more with every hit on the quarry.",
    },
    Tireless: {
      pool: 'tireless',
      text: 'Gain 1d8 + Wisdom temporary hit points. After a Short Rest take a level of Exhaustion off yourself.',
    },
    "Nature's Veil": { pool: 'naturesVeil', text: 'Be Invisible until the end of your next turn.' },
  },
  rogue: {
    Expertise: { text: `${EXPERTISE} Two more at level 6.` },
    'Weapon Mastery': { text: MASTERIES },
    'Sneak Attack': {
      cost: WITH_HIT,
      text: 'Once a turn, with a Finesse or ranged weapon: more damage if you have Advantage, or if an ally stands within 5 ft of the target and you have no Disadvantage.',
    },
    'Steady Aim': {
      cost: BONUS,
      text: "Advantage on your next attack this turn, if you haven't moved. Your Speed is then 0.",
    },
    'Cunning Strike': {
      cost: WITH_HIT,
      text: "Give up 1d6 of a Sneak Attack. Poison: a Constitution save or Poisoned for a minute, if you carry a poisoner's kit. Trip: a Dexterity save or Prone. Withdraw: move half your Speed without Opportunity Attacks.",
    },
    'Uncanny Dodge': { text: 'Halve the damage of a hit from an attacker you see.' },
    Evasion: { text: EVASION },
    'Devious Strikes': {
      cost: WITH_HIT,
      text: 'Further Cunning Strikes. Daze, 2d6: a Constitution save or only a move, an action or a Bonus Action next turn. Knock Out, 6d6: a Constitution save or Unconscious until hurt. Obscure, 3d6: a Dexterity save or Blinded until the end of its next turn.',
    },
    'Stroke of Luck': { cost: FREE, pool: 'strokeOfLuck', text: 'Turn a failed d20 into a 20.' },
  },
}
