// How the facts' words are written in the pack: keys, names, prices, lists in a sentence.
import type { Ability, Cost } from './facts.ts'

export const ABILITIES: readonly Ability[] = ['str', 'dex', 'con', 'int', 'wis', 'cha']

export const ABILITY_NAMES: Record<Ability, string> = {
  str: 'Strength',
  dex: 'Dexterity',
  con: 'Constitution',
  int: 'Intelligence',
  wis: 'Wisdom',
  cha: 'Charisma',
}

export function capital(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1)
}

/** A key for formulas: "acid-arrow" and "Acid Arrow" both give acidArrow, "+1 Armor" gives armor1. */
export function keyOf(text: string): string {
  const words = text
    .replace(/[’']/g, '')
    .split(/[^A-Za-z0-9]+/)
    .filter(Boolean)
  while (words.length > 1 && /^\d/.test(words[0] ?? '')) words.push(words.shift() ?? '')
  return words
    .map((word, at) => (at === 0 ? word.charAt(0).toLowerCase() + word.slice(1) : capital(word)))
    .join('')
}

function isAbility(text: string): text is Ability {
  return text in ABILITY_NAMES
}

export function abilityName(text: string): string {
  return isAbility(text) ? ABILITY_NAMES[text] : capital(text)
}

/** 1,320: thousands stand apart. */
export function amount(number: number): string {
  return number.toLocaleString('en')
}

export function price(cost: Cost | undefined): string | undefined {
  return cost && `${amount(cost.amount)} ${cost.unit.toUpperCase()}`
}

/** "Strength", "Strength and Dexterity", "Strength, Dexterity and Wisdom". */
export function listed(words: readonly string[], last = 'and'): string {
  if (words.length < 2) return words.join('')
  return `${words.slice(0, -1).join(', ')} ${last} ${words.at(-1)}`
}

export function signed(value: number): string {
  return value < 0 ? `−${-value}` : `+${value}`
}
