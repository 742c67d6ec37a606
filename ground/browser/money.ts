/** Prices are kept in cents of a dollar. */
export function dollars(cents: number): string {
  return `$${(cents / 100).toFixed(2)}`
}
