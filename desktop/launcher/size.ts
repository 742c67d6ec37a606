const KIB = 1024
const MIB = 1024 * KIB
const GIB = 1024 * MIB

/** Of a download, as "946 KB"; empty when nobody said. */
export function size(bytes: number | undefined): string {
  if (!bytes) return ''
  return bytes >= MIB ? `${Math.round(bytes / MIB)} MB` : `${Math.round(bytes / KIB)} KB`
}

/** Of what lies on the disk, which is never nothing. */
export function megabytes(bytes: number): string {
  if (bytes >= GIB) return `${(bytes / GIB).toFixed(1)} GB`
  return `${Math.max(1, Math.round(bytes / MIB))} MB`
}
