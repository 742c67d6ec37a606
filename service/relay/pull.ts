// Gets files out of a host's computer, piece by piece, so that whatever else its table has to say passes between them.
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import {
  type AssetResponse,
  assetRequest,
  MAX_ASSET_BYTES,
  MAX_ASSET_TEXT,
} from '../../protocol/relay/asset-frames.ts'
import { fromBase64 } from './base64.ts'
import type { Host, PassingFile, Question } from './host.ts'
import { giveUpAfter, sendWhole } from './line.ts'
import type { Place } from './memory.ts'
import { learn } from './pace.ts'
import { finish } from './passing-files.ts'

/** In bytes: what even a narrow way up carries in a moment. */
const PIECE = 8 * 1024
const PIECE_WITHIN: Milliseconds = 15_000
/** However long it took, a whole file serves whoever asks for it meanwhile. */
const FILE_WITHIN: Milliseconds = 5 * 60_000

let lastKey = 0

export function startFile(host: Host, path: string): PassingFile {
  const file: PassingFile = { path, readers: new Set(), asked: 0, came: 0 }
  host.files.set(path, file)
  // How much the way up carries may have changed since the last one.
  if (host.pace && host.asked.size === 0) host.pace.atOnce = 1
  // How long it is turns out only once it lies here.
  if (!host.pace) findRoom(host, file, MAX_ASSET_TEXT)
  return file
}

/** Asks for as much as the host's way up carries at once; for all that there is room for, where files come whole. */
export function pull(host: Host): void {
  while (host.asked.size < (host.pace?.atOnce ?? Number.POSITIVE_INFINITY)) {
    const file = nextFile(host)
    if (!file) return
    ask(host, file)
  }
}

/** What is nearly there comes first, so that no portrait waits behind a track. */
function nextFile({ files }: Host): PassingFile | null {
  let next: PassingFile | null = null
  for (const file of files.values()) {
    const { readers, place, body, asked } = file
    if (readers.size === 0 || place?.waits || asked >= (body?.length ?? 1)) continue
    if (!next || left(file) < left(next)) next = file
  }
  return next
}

const left = ({ body, asked }: PassingFile) => (body ? body.length - asked : PIECE)

function ask(host: Host, file: PassingFile): void {
  const k = ++lastKey
  const from = file.asked
  const piece = host.pace ? { from, size: PIECE } : undefined
  if (!sendWhole(host, assetRequest(k, file.path, piece))) {
    finish(host, file, null)
    return
  }
  file.asked = piece ? from + PIECE : Number.POSITIVE_INFINITY
  const late = giveUpAfter(host, piece ? PIECE_WITHIN : FILE_WITHIN, () => {
    host.asked.delete(k)
    finish(host, file, null)
    pull(host)
  })
  host.asked.set(k, { file, from, at: steadyNow(), ofSoMany: host.asked.size + 1, late })
}

/** `large`: the file in base64 where that would have been too long to be read with the rest. */
export function takeAsset(host: Host, frame: AssetResponse, large?: Buffer): void {
  host.lastFile = steadyNow()
  const question = host.asked.get(frame.k)
  if (!question) return
  host.asked.delete(frame.k)
  clearTimeout(question.late)
  const { file, at, ofSoMany } = question
  if (host.pace) learn(host.pace, steadyNow() - at, ofSoMany)
  if (!frame.ok) finish(host, file, null)
  else if (host.pace) takePiece(host, question, frame)
  else void takeWhole(host, file, frame.type, large ?? Buffer.from(frame.body))
  pull(host)
}

async function takeWhole(host: Host, file: PassingFile, type: string, text: Buffer): Promise<void> {
  const body = await fromBase64(text)
  if (body && file.place) host.memory.shrink(file.place, body.length)
  finish(host, file, { type, body })
}

function takePiece(
  host: Host,
  { file, from }: Question,
  { type, body, of = 0 }: Extract<AssetResponse, { ok: true }>,
): void {
  // Nobody came for it any more.
  if (host.files.get(file.path) !== file) return
  const place = file.place ?? findRoom(host, file, Math.min(of, MAX_ASSET_BYTES))
  if (place.waits) {
    // It begins anew once there is room.
    file.asked = 0
    return
  }
  file.body ??= Buffer.allocUnsafe(place.bytes)
  const size = Math.min(PIECE, file.body.length - from)
  const isRight =
    of === file.body.length &&
    body.length === Math.ceil(size / 3) * 4 &&
    file.body.write(body, from, size, 'base64') === size
  if (!isRight) {
    finish(host, file, { type, body: null })
    return
  }
  file.came += size
  if (file.came === of) finish(host, file, { type, body: file.body })
}

function findRoom(host: Host, file: PassingFile, bytes: number): Place {
  const place = host.memory.take(host.accountId, bytes, () => pull(host))
  file.place = place
  return place
}
