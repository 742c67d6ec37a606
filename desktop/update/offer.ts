// Asks the public service for a newer version. Most updates are payloads: scripts and data, which the app applies
// itself. When the installed program has to move, only an installer will do.
import { env, execPath } from 'node:process'
import { isRecord, number, record, text, type Untrusted } from '../../ground/input/read.ts'
import { isNewer } from '../../ground/versions.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import type { UpdateOffer } from '../bridge-contract.ts'

/** For the question alone. A download may take as long as it takes. */
export const TIMEOUT_MS: Milliseconds = 15_000

interface Asked {
  /** Of the installed program, which only an installer moves. */
  shell?: string
  /** Versions that failed here. */
  bad?: readonly string[]
}

export async function checkForUpdate(
  service: string,
  current: string,
  { shell = current, bad = [] }: Asked = {},
): Promise<UpdateOffer> {
  const { checked, answer } = await askVersion(service)
  const latest = text(answer.latest)
  if (!latest) return { checked, available: false, current }

  const payload = isRecord(answer.payload) ? answer.payload : null
  const neededShell = text(payload?.shell) || '0.0.0'
  const needsShell = payload && isNewer(neededShell, shell) ? neededShell : null
  const version = text(payload?.version) || latest
  // Else the payload would install itself at every check, and nobody would ever be offered the installer.
  const onlyInstaller = isNewer(latest, current) && !isNewer(version, current)
  if (!payload || needsShell || onlyInstaller) {
    const available = isNewer(latest, current)
    return { checked, available, current, latest, kind: 'installer', needsShell, ...fileOf(answer) }
  }
  return {
    checked,
    available: isNewer(version, current),
    current,
    latest: version,
    kind: 'payload',
    needsShell,
    ...(bad.includes(version) && { failedBefore: true }),
    ...fileOf(payload),
  }
}

async function askVersion(service: string): Promise<{ checked: boolean; answer: Untrusted }> {
  const platform = encodeURIComponent(process.platform)
  try {
    const response = await fetch(`${service}/api/version?platform=${platform}${linuxFormat()}`, {
      signal: AbortSignal.timeout(TIMEOUT_MS),
    })
    if (response.ok) return { checked: true, answer: record(await response.json()) }
  } catch {
    // Being offline is no error.
  }
  return { checked: false, answer: {} }
}

/** As which of its three kinds of package this copy came, so that the service offers the same kind again. */
function linuxFormat(): string {
  if (process.platform !== 'linux') return ''
  if (env.APPIMAGE) return '&format=appimage'
  return execPath.startsWith('/opt/Quorvell/') ? '&format=deb' : '&format=tar'
}

function fileOf({ name, url, bytes, sha256 }: Untrusted) {
  const size = number(bytes)
  return {
    ...(text(name) && { name: text(name) }),
    ...(text(url) && { url: text(url) }),
    ...(size !== null && { bytes: size }),
    ...(text(sha256) && { sha256: text(sha256) }),
  }
}
