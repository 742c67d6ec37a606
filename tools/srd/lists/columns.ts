// Columns that several lists share, in the few shapes they come in.
import { DAMAGE_TYPES as AT_THE_TABLE } from '../../../protocol/index.ts'
import type { Entry } from '../entry.ts'

export function text(key: string, name: string): Entry {
  return { key, name }
}
export function long(key: string, name: string): Entry {
  return { key, name, long: true }
}
export function number(key: string, name: string, more: Record<string, unknown> = {}): Entry {
  return { key, name, type: 'number', ...more }
}
export function tick(key: string, name: string, start?: boolean): Entry {
  return { key, name, type: 'boolean', ...(start ? { default: true } : {}) }
}
export function dice(key: string, name: string): Entry {
  return { key, name, type: 'dice' }
}
export function select(key: string, name: string, options: readonly string[]): Entry {
  return { key, name, type: 'select', options }
}

export const QUANTITY = number('quantity', 'How many', { min: 0, max: 9999, default: 1 })
export const DESCRIPTION = long('description', 'Description')

export const SAVES = [
  '',
  'Strength',
  'Dexterity',
  'Constitution',
  'Intelligence',
  'Wisdom',
  'Charisma',
]
export const SAVE = select('save', 'Save', SAVES)

export const DAMAGE_TYPES = ['', ...AT_THE_TABLE]
export const DAMAGE_TYPE = select('damageType', 'Damage type', DAMAGE_TYPES)
