const KB = 1024
const MB = 1024 * KB
const GB = 1024 * MB

/** How much a game takes, for its owner to read. */
export function sizeOf(bytes: number): string {
  if (bytes >= GB) return `${(bytes / GB).toFixed(1)} GB`
  if (bytes >= MB) return `${(bytes / MB).toFixed(1)} MB`
  return `${Math.max(1, Math.round(bytes / KB))} KB`
}
