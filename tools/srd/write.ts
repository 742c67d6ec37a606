// A pack as text: what fits on a line stands on one, so that a change shows as the entries it touches and
// the file stays small.
import { isRecord } from '../../engine/records.ts'

const WIDTH = 1000

function lines(value: unknown, indent: string, whole: boolean): string {
  const flat = JSON.stringify(value)
  const deeper = `${indent}  `
  if (!whole && flat.length <= WIDTH) return flat
  if (Array.isArray(value)) {
    const rows = value.map((row) => deeper + lines(row, deeper, false))
    return rows.length ? `[\n${rows.join(',\n')}\n${indent}]` : flat
  }
  if (!isRecord(value)) return flat
  const members = Object.entries(value).map(
    // A list of records always takes a line for each.
    ([name, member]) =>
      `${deeper}${JSON.stringify(name)}: ${lines(member, deeper, Array.isArray(member) && member.some(isRecord))}`,
  )
  return `{\n${members.join(',\n')}\n${indent}}`
}

export function packText(pack: unknown): string {
  return `${lines(pack, '', true)}\n`
}
