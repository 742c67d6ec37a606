// Fetches what an offer names, and keeps nothing of it unless its hash is the one that the offer gave.
import { createHash } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { number } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { MAX_UNPACKED } from '../../ground/payload.ts'
import { type Refused, refused, type UpdateOffer } from '../bridge-contract.ts'

/** From 0 to 100. Never called when nobody knows how much is to come. */
export type OnProgress = (percent: number) => void

/** Into memory: for a payload, which is small. Whatever isn't would take the app down, and a game with it. */
export async function download(
  offer: UpdateOffer,
  onProgress?: OnProgress,
): Promise<{ ok: true; bytes: Buffer } | Refused> {
  const chunks: Uint8Array[] = []
  let room = MAX_UNPACKED
  const fetched = await fetchChecked(offer, onProgress, async (body) => {
    for await (const chunk of body) {
      room -= chunk.length
      if (room < 0) throw new Error('it is larger than any update')
      chunks.push(chunk)
    }
  })
  return fetched.ok ? { ok: true, bytes: Buffer.concat(chunks) } : fetched
}

/** Into a new temporary folder, which stays: for an installer. */
export async function downloadUpdate(
  offer: UpdateOffer | null,
  onProgress?: OnProgress,
): Promise<{ ok: true; file: string } | Refused> {
  if (!offer?.url || !offer.sha256) return refused('Nothing to download.')
  let folder: string
  try {
    folder = await mkdtemp(join(tmpdir(), 'quorvell-update-'))
  } catch (fault) {
    return unfinished(fault)
  }
  const file = join(folder, bareName(offer.name))
  const fetched = await fetchChecked(offer, onProgress, (body) =>
    pipeline(body, createWriteStream(file)),
  )
  if (fetched.ok) return { ok: true, file }
  await rm(folder, { recursive: true, force: true }).catch(() => {})
  return fetched
}

async function fetchChecked(
  { url = '', bytes, sha256 }: UpdateOffer,
  onProgress: OnProgress = () => {},
  keep: (body: AsyncIterable<Uint8Array>) => Promise<void>,
): Promise<{ ok: true } | Refused> {
  const hash = createHash('sha256')
  try {
    const { ok, status, headers, body } = await fetch(url)
    if (!ok || !body) return refused(`The download failed (${status}).`)
    const total = number(headers.get('content-length')) || bytes
    let received = 0
    async function* watched(chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        hash.update(chunk)
        received += chunk.length
        if (total) onProgress(Math.min(100, Math.round((received / total) * 100)))
        yield chunk
      }
    }
    await keep(watched(body))
  } catch (fault) {
    return unfinished(fault)
  }
  if (hash.digest('hex') === sha256) return { ok: true }
  return refused(
    'The download didn’t match what the service published, so it wasn’t used. Try again, and tell us if it keeps happening.',
  )
}

/** The last part of a name, whichever system's way to write paths it was made for. */
function bareName(name = ''): string {
  const bare = name.replaceAll('\\', '/').split('/').at(-1)
  return !bare || bare === '.' || bare === '..' ? 'Quorvell-Setup.exe' : bare
}

const unfinished = (fault: unknown) => refused(`The download didn’t finish (${reasonOf(fault)}).`)
