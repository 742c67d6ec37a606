// How a picture or a track crosses the line of a host. It is far larger than any other frame is allowed to be.
import { MAX_ASSET_PATH } from './asset-path.ts'
import { isRecord, parse, write } from './message.ts'

/** Of the file itself, before it becomes text. */
export const MAX_ASSET_BYTES = 20 * 1024 * 1024
/** Base64 makes four characters of three bytes, and the other fields need room too. */
export const MAX_ASSET_TEXT = Math.ceil((MAX_ASSET_BYTES * 4) / 3) + 4096

const MAX_TYPE = 100
const MAX_ERROR = 200

/**
 * What a host says as it opens its line when it can be asked for a piece of a file. From any other the whole file comes
 * at once, and nothing else that its table has to say passes meanwhile.
 */
export const IN_PIECES = { 'x-relay-files': 'pieces' }

/** What is wanted of a file, in bytes. */
export interface Piece {
  from: number
  size: number
}

/** `k` is the key under which the service waits for the file. */
export type AssetRequest = { t: 'areq'; k: number; path: string } & Partial<Piece>

/** `body` is the file in base64, or the piece that was asked for; `of` is then the length of the whole file in bytes. */
export type AssetResponse =
  | { t: 'ares'; k: number; ok: true; type: string; body: string; of?: number }
  | { t: 'ares'; k: number; ok: false; error: string }

export function assetRequest(k: number, path: string, piece?: Piece): AssetRequest {
  return { t: 'areq', k, path: String(path).slice(0, MAX_ASSET_PATH), ...piece }
}

export function assetResponse(
  k: number,
  asset: { ok: boolean; type?: string; body?: string; of?: number; error?: string },
): AssetResponse {
  const { ok, body = '', of } = asset
  if (!ok) return { t: 'ares', k, ok, error: (asset.error || 'not found').slice(0, MAX_ERROR) }
  const type = (asset.type || 'application/octet-stream').slice(0, MAX_TYPE)
  return { t: 'ares', k, ok, type, body, ...(of !== undefined && { of }) }
}

export function validAssetRequest(frame: unknown): frame is AssetRequest {
  if (!isRecord(frame)) return false
  const { t, k, path, from, size } = frame
  const hasPath = typeof path === 'string' && path.length > 0 && path.length <= MAX_ASSET_PATH
  const isWhole = from === undefined && size === undefined
  return t === 'areq' && isCount(k) && hasPath && (isWhole || (isCount(from) && isCount(size)))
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
  if (!isRecord(frame) || frame.t !== 'ares' || !isCount(frame.k)) return false
  const { type, body, of } = frame
  if (frame.ok === true) {
    return typeof type === 'string' && typeof body === 'string' && (of === undefined || isCount(of))
  }
  return frame.ok === false && typeof frame.error === 'string'
}

export function decodeAssetResponse(message: unknown): AssetResponse | null {
  const frame = parse(message)
  return validAssetResponse(frame) ? frame : null
}

const isCount = (value: unknown) => Number.isInteger(value) && Number(value) >= 0
