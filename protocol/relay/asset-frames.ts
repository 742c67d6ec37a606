// How a picture or a track crosses the line of a host. It is far larger than any other frame is allowed to be.
import { MAX_ASSET_PATH } from './asset-path.ts'
import { isRecord, parse, write } from './message.ts'

/** Of the file itself, before it becomes text. */
export const MAX_ASSET_BYTES = 20 * 1024 * 1024
/** Base64 makes four characters of three bytes, and the other fields need room too. */
export const MAX_ASSET_TEXT = Math.ceil((MAX_ASSET_BYTES * 4) / 3) + 4096

const MAX_TYPE = 100
const MAX_ERROR = 200

/** `k` is the key under which the service waits for the file. */
export interface AssetRequest {
  t: 'areq'
  k: number
  path: string
}

/** `body` is the file in base64. */
export type AssetResponse =
  | { t: 'ares'; k: number; ok: true; type: string; body: string }
  | { t: 'ares'; k: number; ok: false; error: string }

export function assetRequest(k: number, path: string): AssetRequest {
  return { t: 'areq', k, path: String(path).slice(0, MAX_ASSET_PATH) }
}

export function assetResponse(
  k: number,
  { ok, type, body = '', error }: { ok: boolean; type?: string; body?: string; error?: string },
): AssetResponse {
  if (!ok) return { t: 'ares', k, ok, error: (error || 'not found').slice(0, MAX_ERROR) }
  return { t: 'ares', k, ok, type: (type || 'application/octet-stream').slice(0, MAX_TYPE), body }
}

export function validAssetRequest(frame: unknown): frame is AssetRequest {
  if (!isRecord(frame)) return false
  const { t, k, path } = frame
  const hasPath = typeof path === 'string' && path.length > 0 && path.length <= MAX_ASSET_PATH
  return t === 'areq' && isKey(k) && hasPath
}

export function decodeAssetRequest(message: unknown): AssetRequest | null {
  const frame = parse(message)
  return validAssetRequest(frame) ? frame : null
}

/** The text to send, or null for a file that is too large. */
export function encodeAssetResponse(frame: AssetResponse): string | null {
  return write(frame, MAX_ASSET_TEXT)
}

export function validAssetResponse(frame: unknown): frame is AssetResponse {
  if (!isRecord(frame) || frame.t !== 'ares' || !isKey(frame.k)) return false
  if (frame.ok === true) return typeof frame.type === 'string' && typeof frame.body === 'string'
  return frame.ok === false && typeof frame.error === 'string'
}

export function decodeAssetResponse(message: unknown): AssetResponse | null {
  const frame = parse(message)
  return validAssetResponse(frame) ? frame : null
}

const isKey = (key: unknown) => Number.isInteger(key) && Number(key) >= 0
