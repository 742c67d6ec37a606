// Notes on the features of subclasses, by subclass key.
import { ACTION, FREE, type Notes, WITH_ATTACK, WITH_HIT } from './note.ts'

export const SUBCLASSES: Notes = {
  'path-of-the-berserker': {
    Frenzy: {
      cost: WITH_HIT,
      text: 'The first hit of a reckless rage each turn deals as many d6 more as your Rage damage.',
    },
    'Intimidating Presence': {
      pool: 'intimidatingPresence',
      text: 'Creatures of your choice within 30 ft make a Wisdom save or are Frightened for a minute; they repeat it at the end of each turn. Once per Long Rest, or again for a Rage.',
    },
  },
  'college-of-lore': {
    'Cutting Words': {
      text: 'Spend a Bardic Inspiration and take the die off the check, attack or damage of a creature you see within 60 ft.',
    },
  },
  'life-domain': {
    'Disciple of Life': {
      text: 'A healing spell cast with a slot restores 2 + the level of the slot more.',
    },
    'Preserve Life': {
      cost: ACTION,
      text: 'Spend a Channel Divinity and share out 5 × your level hit points among Bloodied creatures within 30 ft, none above half their maximum.',
    },
  },
  'circle-of-the-land': {
    "Land's Aid": {
      cost: ACTION,
      text: 'Spend a Wild Shape: in a 10-ft sphere creatures of your choice make a Constitution save against 2d6 necrotic damage, half on a success, and one creature heals 2d6. 3d6 from level 10, 4d6 from level 14.',
    },
    'Natural Recovery': {
      cost: FREE,
      pool: 'circleSpell',
      text: 'Cast one of your Circle spells without a slot, once per Long Rest.',
      apart: {
        name: 'slots',
        cost: 'Short Rest',
        pool: 'naturalRecovery',
        text: 'Get back slots whose levels add up to half your level, rounded up, none above level 5. Once per Long Rest.',
      },
    },
    "Nature's Sanctuary": { cost: ACTION },
  },
  champion: {
    'Remarkable Athlete': {
      text: 'Put Remarkable Athlete on yourself before a fight: you have Advantage on Initiative. For Athletics put Advantage on yourself. After a critical hit move half your Speed without Opportunity Attacks.',
    },
    Survivor: {
      text: 'Put Survivor on yourself when you are down: you have Advantage on Death saves, and 18 or more counts as a 20. While Bloodied and not down, heal 5 + your Constitution modifier at the start of each turn.',
    },
    'Improved Critical': {
      text: 'Weapon and unarmed attacks are critical on a 19 as well: roll the dice of the damage once more by hand.',
    },
    'Superior Critical': {
      text: 'Weapon and unarmed attacks are critical on an 18 or 19 as well: roll the dice of the damage once more by hand.',
    },
  },
  'warrior-of-the-open-hand': {
    'Open Hand Technique': {
      cost: WITH_HIT,
      text: 'A hit of your Flurry of Blows may stop Opportunity Attacks, push the target 15 ft (Strength save) or knock it Prone (Dexterity save).',
    },
    'Wholeness of Body': {
      pool: 'wholenessOfBody',
      text: 'Heal a Martial Arts die + your Wisdom modifier.',
    },
    'Quivering Palm': {
      cost: WITH_HIT,
      text: '4 Focus Points plant vibrations that last for days. End them with an action: 10d12 force damage, half on a Constitution save.',
    },
  },
  'oath-of-devotion': {
    'Sacred Weapon': {
      cost: WITH_ATTACK,
      text: 'Spend a Channel Divinity: for 10 minutes your weapon adds your Charisma modifier to attacks, may deal radiant damage and gives light. Switch it on above your weapons, and the sheet counts it.',
    },
    'Holy Nimbus': { pool: 'holyNimbus' },
  },
  hunter: {
    "Hunter's Prey": {
      cost: WITH_HIT,
      text: 'Colossus Slayer: once a turn 1d8 more damage to a target that is already hurt. Or Horde Breaker: once a turn one more attack on a second creature next to the first.',
    },
  },
  'draconic-sorcery': {
    'Draconic Resilience': {
      text: 'A hit point more each level, and Armor Class 10 + Dexterity + Charisma without armor. Switch it on among your active magic, and the sheet counts it.',
    },
    'Dragon Wings': { pool: 'dragonWings' },
    'Dragon Companion': { cost: ACTION, pool: 'dragonCompanion' },
  },
  'fiend-patron': {
    "Dark One's Own Luck": { cost: FREE, pool: 'darkOnesLuck' },
    'Hurl Through Hell': { cost: WITH_HIT, pool: 'hurlThroughHell' },
  },
}
