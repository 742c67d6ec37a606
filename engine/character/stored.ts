// Takes apart what was stored or sent as a character. Every part of the wrong shape counts as absent.
import { isRecord, keyed, own } from '../records.ts'
import type { PackList } from '../types.ts'

export type Unread = Readonly<Record<string, unknown>>

export interface Stored {
  systemId: unknown
  systemVersion: unknown
  name: unknown
  fields: Unread
  attributes: Unread
  skills: Unread
  resources: Unread
  lists: Unread
}

const NOTHING: Unread = Object.freeze(keyed<unknown>())

export function recordOrNone(value: unknown): Unread {
  return isRecord(value) ? value : NOTHING
}

/** An entry that is there counts, even when it is null. */
export function ownOr(record: Unread, key: string, fallback: unknown): unknown {
  const value = own(record, key)
  return value === undefined ? fallback : value
}

export function readStored(character: unknown): Stored {
  const record = recordOrNone(character)
  return {
    systemId: own(record, 'systemId'),
    systemVersion: own(record, 'systemVersion'),
    name: own(record, 'name'),
    fields: recordOrNone(own(record, 'fields')),
    attributes: recordOrNone(own(record, 'attributes')),
    skills: recordOrNone(own(record, 'skills')),
    resources: recordOrNone(own(record, 'resources')),
    lists: recordOrNone(own(record, 'lists')),
  }
}

/** The rows a list has room for. */
export function storedRows(stored: Stored, list: PackList): Unread[] {
  const rows = own(stored.lists, list.key)
  return Array.isArray(rows) ? rows.slice(0, list.maxRows).map(recordOrNone) : []
}
