// What a higher slot does for a spell, where it is more than another die or target. By spell key.

export const HIGHER: Record<string, string> = {
  'bestow-curse':
    'Lasts 10 minutes with a level 4 slot. Without Concentration 8 hours with level 5 or 6, 24 hours with level 7 or 8, and until dispelled with level 9.',
  'create-undead':
    'Level 7: four Ghouls. Level 8: five Ghouls, or two Ghasts or Wights. Level 9: six Ghouls, three Ghasts or Wights, or two Mummies.',
  'dispel-magic': 'Ends spells up to the level of the slot by itself.',
  'dominate-beast':
    'Lasts 10 minutes with a level 5 slot, an hour with level 6, and 8 hours above that.',
  'dominate-monster': 'Lasts 8 hours with a level 9 slot.',
  'dominate-person':
    'Lasts 10 minutes with a level 6 slot, an hour with level 7, and 8 hours above that.',
  geas: 'Lasts a year with a slot of level 7 or 8, and until ended with level 9.',
  hex: 'Lasts 4 hours with a level 2 slot, 8 hours with level 3 or 4, and 24 hours above that.',
  'hunters-mark': 'Lasts 8 hours with a slot of level 3 or 4, and 24 hours above that.',
  'magic-weapon': '+2 with a slot of level 3 to 5, and +3 above that.',
  'major-image': 'Lasts until dispelled, without Concentration, with a slot of level 4 or higher.',
  'mass-suggestion':
    'Lasts 10 days with a level 7 slot, 30 days with level 8, and a year and a day with level 9.',
  'modify-memory':
    'Reaches back 7 days with a level 6 slot, 30 days with level 7, a year with level 8, and any time with level 9.',
  'planar-binding':
    'Lasts 10 days with a level 6 slot, 30 days with level 7, 180 days with level 8, and a year and a day with level 9.',
  shillelagh: 'Rolls a d10 from level 5, a d12 from level 11 and 2d6 from level 17.',
}
