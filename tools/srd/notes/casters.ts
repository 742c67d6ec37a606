// Notes on the features of the classes that live by their spells.
import { ACTION, BONUS, EXPERTISE, FREE, type Notes } from './note.ts'

/**
 * The outer keys are classes and the inner ones the features' names. Each part of a note may be
 * missing: Wild Companion has only a cost, Expertise only a text. A pool names the counter of
 * uses, and it needn't resemble the feature: Archdruid uses natureMagician. The texts also send
 * people to places on the sheet, such as the Character tab or the active magic, so they must
 * change when those do. Rounding is told in words and differs: at level 5, Arcane Recovery gives
 * slots worth 3 levels, as half of 5 is rounded up.
 */
export const CASTERS: Notes = {
  bard: {
    Expertise: { text: `${EXPERTISE} Two more at level 9.` },
    'Bardic Inspiration': {
      pool: 'bardicInspiration',
      text: 'Give your die to somebody within 60 ft for an hour. They may add it to one d20 that failed.',
    },
    'Font of Inspiration': {
      text: 'A Short Rest gives back all Bardic Inspiration, and a spell slot gives back one.',
    },
  },
  cleric: {
    'Divine Order': {
      text: 'Protector: Heavy armor and Martial weapons, which you tick on the Character tab. Or Thaumaturge: one more cantrip, which you set to Always, and your Wisdom modifier on Arcana and Religion.',
    },
    'Channel Divinity': {
      cost: ACTION,
      pool: 'channelDivinity',
      text: 'Divine Spark: heal or hurt somebody within 30 ft. Turn Undead: the Undead within 30 ft make a Wisdom save, or are Frightened and Incapacitated for a minute and keep away. A Short Rest gives back one use.',
    },
    'Sear Undead': {
      text: 'Undead that fail against Turn Undead take as many d8 of radiant damage as your Wisdom modifier.',
    },
    'Blessed Strikes': {
      text: 'Divine Strike: once a turn 1d8 necrotic or radiant damage more with a weapon hit. Or Potent Spellcasting: your Wisdom modifier on the damage of cantrips.',
    },
    'Divine Intervention': {
      pool: 'divineIntervention',
      text: 'Cast any Cleric spell of level 5 or lower without a slot or materials.',
    },
  },
  druid: {
    'Primal Order': {
      text: 'Magician: one more cantrip, which you set to Always, and your Wisdom modifier on Arcana and Nature. Or Warden: Medium armor and Martial weapons, which you tick on the Character tab.',
    },
    'Wild Shape': {
      pool: 'wildShapes',
      text: 'Become a Beast you know for half your level in hours, with its body and attacks but your mind and hit points, and temporary hit points equal to your level. You know 4 shapes up to CR 1/4; from level 4, 6 up to CR 1/2; from level 8, 8 up to CR 1, flying ones too.',
    },
    'Wild Companion': { cost: ACTION },
    'Wild Resurgence': {
      cost: FREE,
      pool: 'wildResurgence',
      text: 'Once on each of your turns, if you have no Wild Shape left, give up a spell slot for one. And once per Long Rest spend a Wild Shape for a level 1 slot.',
    },
    Archdruid: {
      pool: 'natureMagician',
      text: 'At Initiative get back a Wild Shape if you have none. Once per Long Rest spend Wild Shapes for one slot: two levels for each. You age slowly.',
    },
    'Elemental Fury': {
      text: 'Potent Spellcasting: your Wisdom modifier on the damage of cantrips. Or Primal Strike: once a turn 1d8 elemental damage more with a weapon or beast hit.',
    },
  },
  sorcerer: {
    'Innate Sorcery': {
      pool: 'innateSorcery',
      text: 'For a minute the save DC of your spells is 1 higher and your spell attacks have Advantage. Switch it on among your active magic, and the sheet counts the DC.',
    },
    'Font of Magic': {
      cost: BONUS,
      pool: 'sorceryPoints',
      text: 'Make a slot that lasts until a Long Rest: level 1 for 2 points, 2 for 3, 3 for 5, 4 for 6, 5 for 7. Or turn a slot into as many points as its level, which costs no action.',
    },
    'Sorcerous Restoration': {
      cost: 'Short Rest',
      pool: 'sorcerousRestoration',
      text: 'Get back Sorcery Points up to half your level, once per Long Rest.',
    },
    Metamagic: {
      cost: 'With a spell',
      text: 'Bend a spell with one of your Metamagic options, for Sorcery Points. You know two, and two more at levels 10 and 17.',
    },
  },
  warlock: {
    'Eldritch Invocations': {
      text: 'Choose invocations on the Magic tab. You may swap one at each new level.',
    },
    'Magical Cunning': {
      cost: '1 minute',
      pool: 'magicalCunning',
      text: 'Get back half your pact slots, rounded up.',
    },
    'Contact Patron': {
      cost: '1 minute',
      pool: 'contactPatron',
      text: 'Cast Contact Other Plane without a slot, to speak with your patron. You succeed on its save.',
    },
    'Mystic Arcanum': {
      cost: ACTION,
      pool: 'mysticArcanum',
      text: 'Cast the spell you chose for this without a slot, once per Long Rest: one of level 6, and with time one each of levels 7, 8 and 9.',
    },
  },
  wizard: {
    Scholar: {
      text: 'Expertise in Arcana, History, Investigation, Medicine, Nature or Religion, if you are good at it already.',
    },
    'Arcane Recovery': {
      cost: 'Short Rest',
      pool: 'arcaneRecovery',
      text: 'Get back slots whose levels add up to half your level, rounded up, none above level 5.',
    },
    'Spell Mastery': { cost: ACTION },
    'Signature Spells': { cost: ACTION, pool: 'signatureSpells' },
  },
}
