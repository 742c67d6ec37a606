// What becomes of a file that passes through here: it is whole or can't be had, and one day it is forgotten.
import type { Asset, Host, PassingFile } from './host.ts'

/** Null when it doesn't come. */
export function finish(host: Host, file: PassingFile, asset: Asset | null): void {
  if (asset?.body) file.asset = asset
  else drop(host, file)
  for (const read of [...file.readers]) read(asset)
}

export function drop(host: Host, file: PassingFile): void {
  if (host.files.get(file.path) === file) host.files.delete(file.path)
  if (file.place) host.memory.leave(file.place)
}

/** Nothing more comes from this host. */
export function endFiles(host: Host): void {
  for (const { late } of host.asked.values()) clearTimeout(late)
  host.asked.clear()
  for (const file of host.files.values()) if (!file.asset) finish(host, file, null)
}
