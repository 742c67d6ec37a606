// One line on each class, species and background for somebody who chooses their first.

export const CLASS_BLURBS: Record<string, string> = {
  barbarian: 'Rages in a fight, hits hard and shrugs off blows. The easiest way to start.',
  bard: 'Inspires friends, knows a bit of everything and casts spells through music and words.',
  cleric: 'Heals, protects and smites with the power of a god, in armor if need be.',
  druid: 'Casts the magic of nature and takes the shape of beasts.',
  fighter: 'Master of every weapon and armor, with more attacks than anybody else.',
  monk: 'Quick and unarmored; fists and focus do the work of weapons.',
  paladin: 'A holy knight: heavy armor, a healing touch and radiant smites.',
  ranger: 'Hunter and scout with bow or blade, a marked quarry and some nature magic.',
  rogue: 'Strikes from the shadows for a lot of damage, and opens what is locked.',
  sorcerer: 'Born with magic: few spells, bent and doubled at will.',
  warlock: 'Magic from a bargain: a strong ray every turn and slots that a short rest brings back.',
  wizard: 'Learns magic from books and has the most spells of all, but little armor.',
}

export const SPECIES_BLURBS: Record<string, string> = {
  dragonborn: 'Breathes the destruction of a dragon.',
  dwarf: 'Tough, hard to poison and at home under stone.',
  elf: 'Keen senses, no sleep and a gift of magic.',
  gnome: 'Small and clever; magic has a hard time with that mind.',
  goliath: 'Tall, strong and quick, with a boon of the giants.',
  halfling: 'Small, brave and lucky: a rolled 1 is rolled again.',
  human: 'An extra skill, an extra feat and Heroic Inspiration every morning.',
  orc: 'Charges into the fight and refuses to fall.',
  tiefling: 'Fiendish blood: a resistance and a few dark spells.',
}

export const BACKGROUND_BLURBS: Record<string, string> = {
  acolyte: 'You served in a temple.',
  criminal: 'You lived by what others locked away.',
  sage: 'You grew up between books.',
  soldier: 'You learned to fight in the ranks.',
}
