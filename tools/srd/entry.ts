/** One record of the pack. */
export type Entry = { key: string; [member: string]: unknown }

/**
 * A record without the members that say nothing: a list's column fills them in with its default. A 0 is
 * kept, since for some columns it is a value of its own.
 */
export function entry(members: Entry): Entry {
  const kept: Entry = { key: members.key }
  for (const [name, value] of Object.entries(members)) {
    if (value === undefined || value === '' || value === false) continue
    if (Array.isArray(value) && value.length === 0) continue
    kept[name] = value
  }
  return kept
}
