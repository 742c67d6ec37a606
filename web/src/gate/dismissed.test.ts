import { expect, test } from 'vitest'
import { serviceDomain } from '../service/address.ts'
import { appBannerCookie } from './dismissed.ts'

test.each([
  ['quorvell.example', 'quorvell.example'],
  ['Play.Quorvell.Example', 'quorvell.example'],
  ['notquorvell.example', null],
  ['192.168.1.20', null],
])('on %s the service’s shared domain is %s', (host, domain) => {
  expect(serviceDomain(host, 'Quorvell.example')).toBe(domain)
})

test('a page built without the service’s address belongs to no shared domain', () => {
  expect(serviceDomain('localhost', '')).toBeNull()
})

test('a waved-away banner stays away for a year, on all pages of the service', () => {
  const year = 'qv_app_banner=dismissed; max-age=31536000; path=/; samesite=lax'
  expect(appBannerCookie(null, 'http:')).toBe(year)
  expect(appBannerCookie('quorvell.example', 'https:')).toBe(
    `${year}; domain=quorvell.example; secure`,
  )
})
