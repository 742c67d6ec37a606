// Spells whose numbers count only once somebody has said on whom they are. By spell key.

/** As an effect or a condition in the fight. */
export const PUT_ON: Record<string, string> = {
  bane: 'Baned',
  bless: 'Blessed',
  blur: 'Blurred',
  darkvision: 'Darkvision',
  'enlarge-reduce': 'Enlarged or Reduced',
  'faerie-fire': 'Faerie Fire',
  foresight: 'Foresight',
  'greater-invisibility': 'Invisible',
  'guiding-bolt': 'Guiding Bolt',
  haste: 'Hasted',
  hex: 'Hexed',
  'hunters-mark': "Hunter's quarry",
  invisibility: 'Invisible',
  'protection-from-energy': 'Resistance',
  'protection-from-evil-and-good': 'Protected from Evil and Good',
  'see-invisibility': 'See Invisibility',
  stoneskin: 'Stoneskin',
  'true-seeing': 'True Seeing',
}

/** On a character's own sheet. */
export const SWITCHED_ON = [
  'aid',
  'barkskin',
  'haste',
  'longstrider',
  'mage-armor',
  'shield',
  'shield-of-faith',
  'warding-bond',
]
