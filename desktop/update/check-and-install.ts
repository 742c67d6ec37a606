// Newer versions, as the launcher asks for them: what there is, and how it comes here.
import type { Milliseconds } from '../../protocol/index.ts'
import type { CheckedUpdate, UpdateOffer, UpdateResult } from '../bridge-contract.ts'
import type { Running } from '../running.ts'
import { SERVICE } from '../service.ts'
import type { DesktopShell } from '../shell/shell.ts'
import { applyPayload, keepOnly } from './apply-payload.ts'
import { downloadUpdate, type OnProgress } from './download.ts'
import { checkForUpdate } from './offer.ts'
import { readState, versionsDir, writeState } from './version-record.ts'

/** For the installer to come up before the app goes. */
const HAND_OFF_MS: Milliseconds = 1200

export function makeUpdates(shell: DesktopShell, running: Running) {
  const { kind, version, why, installed } = running
  /** Only what the service has offered is ever fetched, whatever a page asks for. */
  let offered: UpdateOffer | null = null

  async function install(onProgress: OnProgress): Promise<UpdateResult> {
    if (offered?.kind === 'payload') {
      const versions = { readState, writeState }
      const applied = await applyPayload(offered, versionsDir(), versions, { onProgress })
      if (!applied.ok) return applied
      keepOnly(versionsDir(), [applied.version, kind === 'downloaded' ? version : null])
      return { ok: true, applied: true, version: applied.version }
    }
    const fetched = await downloadUpdate(offered, onProgress)
    if (!fetched.ok) return fetched
    const { file } = fetched
    if (process.platform === 'linux') {
      shell.showInFolder(file)
      return { ok: true, shown: true, file }
    }
    const fault = await shell.openPath(file)
    if (fault) return { ok: false, error: fault }
    setTimeout(() => shell.quit(), HAND_OFF_MS)
    return { ok: true, quitting: true }
  }

  return {
    install,
    async check(): Promise<CheckedUpdate> {
      const { bad } = readState()
      offered = await checkForUpdate(SERVICE, version, { shell: installed.version, bad })
      return { ...offered, shell: installed.version, from: kind, why }
    },
  }
}
