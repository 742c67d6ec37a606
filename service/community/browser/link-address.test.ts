import { expect, test } from 'vitest'
import { linkAddress } from './link-address.ts'

const REFUSED = 'Links have to be http or https addresses.'

test.each([
  [' example.org/map ', 'https://example.org/map'],
  ['//example.org', 'https://example.org'],
  ['HTTPS://Example.org/A', 'https://Example.org/A'],
  ['http://example.org/tide_(sea)', 'http://example.org/tide_(sea%29'],
  [' ', 'Put an address in first.'],
  ['example.org:8080', REFUSED],
  ['ftp://example.org', REFUSED],
  ['javascript:alert(1)', REFUSED],
  ['https://', REFUSED],
  ['https://example.org/a b', REFUSED],
])('"%s" is taken as "%s"', (typed, taken) => {
  expect(Object.values(linkAddress(typed))).toEqual([taken])
})
