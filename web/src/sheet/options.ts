// What a game system's file says of a section. Nobody checked it, and a slip there must not take the sheet down.
import { asList } from './labels.ts'

export const textOption = (value: unknown): string | undefined =>
  typeof value === 'string' && value !== '' ? value : undefined

export const keysOption = (value: unknown): string[] =>
  asList(value).filter((key) => typeof key === 'string')
