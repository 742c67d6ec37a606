// Notes on the traits of species and their lineages, by species key.
import { ACTION, FREE, type Notes, WITH_ATTACK, WITH_HIT } from './note.ts'

const GIFT = 'greatGift'
const ANCESTRY = 'ancestryUses'

export const SPECIES: Notes = {
  dragonborn: {
    'Breath Weapon': {
      cost: WITH_ATTACK,
      pool: ANCESTRY,
      text: 'In place of one attack breathe a 15-ft cone or a 30-ft line: a Dexterity save against 1d10 damage of your type, half on a success. 2d10 from level 5, 3d10 from 11, 4d10 from 17.',
    },
    'Draconic Flight': { pool: GIFT },
  },
  dwarf: { Stonecunning: { pool: ANCESTRY } },
  goliath: {
    'Large Form': { pool: GIFT },
    "Fire's Burn": { cost: WITH_HIT },
    "Frost's Chill": { cost: WITH_HIT },
    "Hill's Tumble": { cost: WITH_HIT },
  },
  human: {
    Skillful: { text: 'One more skill: choose it on the Checks tab.' },
    Versatile: { text: 'An Origin feat of your choice: add it under Feats.' },
  },
  halfling: { Luck: { cost: FREE, text: 'Roll a 1 on any d20 again.' } },
  orc: {
    'Adrenaline Rush': {
      cost: 'Bonus Action',
      pool: 'adrenalineRush',
      text: 'Dash, and gain temporary hit points equal to your proficiency bonus.',
    },
    'Relentless Endurance': { cost: FREE, pool: GIFT, text: 'Drop to 1 hit point instead of 0.' },
  },
  elf: {
    Drow: { cost: ACTION },
    'High Elf': { cost: ACTION },
    'Wood Elf': { cost: ACTION },
  },
  gnome: {
    'Gnomish Cunning': {
      text: 'Put Gnomish Cunning on yourself: you have Advantage on Intelligence, Wisdom and Charisma saves.',
    },
    'Forest Gnome': { cost: ACTION },
    'Rock Gnome': { cost: ACTION },
  },
  tiefling: {
    Abyssal: { cost: ACTION },
    Chthonic: { cost: ACTION },
    Infernal: { cost: ACTION },
  },
}
