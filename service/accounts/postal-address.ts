// The one place that decides what counts as a postal address. It is the most private thing the service holds: only
// its owner sees it again, for their password.
import { record, text } from '../../ground/input/read.ts'
import { ADDRESS_LENGTHS, type PostalAddress } from '../../protocol/index.ts'
import type { Account } from './account.ts'

/** True of every address on earth; a city or a postcode isn't. */
const REQUIRED = [
  ['name', 'a name to address it to'],
  ['line1', 'the first line of the address'],
  ['country', 'a country'],
] as const

type Holder = Pick<Account, 'address'> | null

/** The address as it will be kept, or a sentence that says what is missing. */
export function clean(given: unknown): { address: PostalAddress } | { error: string } {
  const fields = record(given)
  const line = (key: keyof PostalAddress) =>
    text(fields[key])
      .replace(/[\u0000-\u001F\u007F]/g, ' ')
      .trim()
      .slice(0, ADDRESS_LENGTHS[key])
  const address: PostalAddress = {
    name: line('name'),
    line1: line('line1'),
    line2: line('line2'),
    city: line('city'),
    region: line('region'),
    postcode: line('postcode'),
    country: line('country'),
  }
  const missing = REQUIRED.filter(([key]) => !address[key]).map(([, words]) => words)
  return missing.length > 0 ? { error: `Please give ${missing.join(', ')}.` } : { address }
}

export const has = (account: Holder): boolean => Boolean(account?.address?.line1)

/** As much of it as a page may show: the country. */
export function summary(account: Holder): string | null {
  return account?.address ? account.address.country || 'on file' : null
}

export function full(account: Holder): PostalAddress | null {
  return account?.address ? { ...account.address } : null
}
