import type { Request } from 'express'
import { isNewer } from '../../ground/versions.ts'
import type { UpdateAnswer } from '../../protocol/service.ts'
import { sha256 } from './digest.ts'
import { allBuilds, installerAddress } from './installers.ts'
import { findPayload, payloadAddress } from './payloads.ts'
import { preferred } from './platform.ts'

/**
 * What every app asks when it starts. Both ways are offered at once, because only the app knows what its installed
 * program can run. It compares the digests with what it downloads, and runs nothing else.
 */
export async function updateAnswer(folder: string, request: Request): Promise<UpdateAnswer> {
  const installer = preferred(allBuilds(folder), request)
  const payload = findPayload(folder)
  const offers = [installer, payload].flatMap((offer) => offer ?? [])
  // Whole, so that the app need not know what it is talking to.
  const base = `${request.protocol}://${request.headers.host ?? ''}`
  return {
    latest: offers.reduce<string | null>(
      (latest, { version }) => (latest === null || isNewer(version, latest) ? version : latest),
      null,
    ),
    ...(installer && {
      name: installer.name,
      bytes: installer.bytes,
      url: base + installerAddress(installer),
      sha256: await sha256(installer.file),
    }),
    ...(payload && {
      payload: {
        version: payload.version,
        name: payload.name,
        bytes: payload.bytes,
        shell: payload.shell,
        url: base + payloadAddress(payload),
        sha256: await sha256(payload.file),
      },
    }),
  }
}
