// What an item's card says: its picture, the facts worth listing and its long texts. The card that the server makes
// for the chat chooses in the same way.
import type { PackFile, PackListFile } from '../packFile.ts'

type Values = Readonly<Record<string, unknown>>

/** Columns that say how a row is kept rather than what it is, or that the card shows in another way. */
const NEVER_FACTS: ReadonlySet<string> = new Set([
  'name',
  'state',
  'prepared',
  'active',
  'quantity',
  'ref',
  'index',
  'art',
  'image',
  'description',
  'higher',
])

const SAYS_NOTHING: readonly unknown[] = [undefined, null, '', '—', 0, false]

export function itemFacts(
  { columns, cardSkip = [] }: PackListFile,
  values: Values,
): { name: string; value: string }[] {
  return columns
    .filter(({ key }) => !NEVER_FACTS.has(key) && !cardSkip.includes(key))
    .filter((column) => {
      const value = values[column.key]
      return !SAYS_NOTHING.includes(value) && value !== column.default
    })
    .map(({ key, name = key }) => ({
      name,
      value: values[key] === true ? 'Yes' : String(values[key]),
    }))
}

export function longTexts(
  { columns, detail = ['description'] }: PackListFile,
  values: Values,
): { name: string; text: string }[] {
  return detail
    .map((key) => ({
      name: columns.find((column) => column.key === key)?.name ?? '',
      text: String(values[key] ?? ''),
    }))
    .filter(({ text }) => text !== '')
}

const ADDRESS = /^(?:https?:|data:|\/)/i

/** A picture is named by a file of the game system, or by an address that is used as it is. */
export function pictureAddress(pack: Pick<PackFile, 'id'>, { art, image }: Values): string | null {
  const name = art || image
  if (typeof name !== 'string' || name === '') return null
  if (ADDRESS.test(name)) return name
  const [id, file] = [pack.id, name].map(encodeURIComponent)
  return id ? `/api/systems/${id}/assets/${file}` : null
}
