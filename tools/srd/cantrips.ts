/** How many times over a cantrip's dice are rolled. */
export const CANTRIP_DICE = '1 + (level >= 5) + (level >= 11) + (level >= 17)'
