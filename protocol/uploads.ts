// The files that people bring to a table, and how large they may be.
import { type Refusal, refuse } from './basics.ts'

const MEGABYTE = 1024 * 1024

/** In bytes. */
export const MAX_UPLOAD = { map: 12 * MEGABYTE, portrait: 4 * MEGABYTE, music: 20 * MEGABYTE }

export type UploadKind = keyof typeof MAX_UPLOAD

/** Says how large a file is and may be; null when it isn't too large. */
export function tooLarge(
  kind: UploadKind,
  bytes: number,
  max: number = MAX_UPLOAD[kind],
): Refusal | null {
  if (bytes <= max) return null
  const what = kind === 'music' ? 'track' : 'image'
  const size = (Math.round((bytes / MEGABYTE) * 10) / 10).toFixed(1)
  return refuse(
    `That ${what} is ${size} MB. The limit is ${max / MEGABYTE} MB — try exporting it smaller.`,
  )
}
