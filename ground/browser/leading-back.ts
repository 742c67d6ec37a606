/**
 * The address of a page of the service from which people find back to this one. It is told a path and never a whole
 * address, which could lead them anywhere.
 */
export function leadingBack(address: string): string {
  return `${address}?from=${encodeURIComponent(location.pathname + location.search)}`
}
