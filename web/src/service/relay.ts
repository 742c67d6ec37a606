// A game that a home computer hosts is reached through the public service, under a code in the page's address.
import { isAssetPath } from '../../../protocol/relay/asset-path.ts'
import { validCode } from '../../../protocol/relay/code.ts'

/** The join code of a relay page, or null anywhere else. */
export function relayCodeFromPath(path = window.location.pathname): string | null {
  const segment = /^\/g\/([^/]+)\/?$/.exec(path)?.[1]
  if (segment === undefined) return null
  try {
    const code = decodeURIComponent(segment).toUpperCase()
    return validCode(code) ? code : null
  } catch {
    return null
  }
}

/** Where this page's games are found. The service's address alone would lead to an empty table there. */
export function thisHost(): string {
  const code = relayCodeFromPath()
  return code === null ? window.location.host : `${window.location.host}/g/${code}`
}

/** Where a relay page fetches a table's file from; any other address stays as it is. */
export function relayedAssetUrl(address: string): string {
  const code = relayCodeFromPath()
  if (code === null || !isAssetPath(address)) return address
  return `/relay/${code}/asset?path=${encodeURIComponent(address)}`
}

export function tableAssetUrl(tableId: string, kind: 'image' | 'music', file: string): string {
  return relayedAssetUrl(
    `/api/tables/${encodeURIComponent(tableId)}/${kind}/${encodeURIComponent(file)}`,
  )
}
