// A copy of the game for its GM's account. The game server may be anybody's and knows no accounts, so a window of the
// public service takes the copy over, and keeps it once its user says so there.
import { isRecord } from '../../../engine/records.ts'
import { type Refusal, refuse, refused } from '../../../protocol/index.ts'
import { serviceUrl } from '../service/address.ts'
import type { Backup } from './backup.ts'

const READY = 'quorvell-cloud-ready'

let last = new AbortController()

/** The window asks for the backup when it has loaded, however long that takes. */
export async function handToCloud(pack: () => Promise<Backup | Refusal>): Promise<Refusal | null> {
  const { href, origin } = new URL(serviceUrl('/cloud'), window.location.href)
  const cloud = window.open(href, 'quorvell-cloud', 'width=560,height=700')
  if (!cloud) {
    return refuse(
      'Your browser blocked the cloud window. Allow pop-ups for this page, then press it again.',
    )
  }
  last.abort()
  const listening = new AbortController()
  last = listening
  const asked = new Promise<void>((resolve) => {
    const hear = ({ source, origin: from, data }: MessageEvent<unknown>) => {
      if (source !== cloud || from !== origin || !isRecord(data) || data.type !== READY) return
      listening.abort()
      resolve()
    }
    window.addEventListener('message', hear, { signal: listening.signal })
  })
  const backup = await pack()
  if (refused(backup)) {
    listening.abort()
    cloud.close()
    return backup
  }
  asked.then(() => cloud.postMessage({ type: 'quorvell-backup', backup: backup.text }, origin))
  return null
}
