import { expect, test } from 'vitest'
import { accountPage, cameFrom } from './page-address.ts'

const origin = 'https://play.example'

test.each([
  ['/community/general?sort=new', `${origin}/community/general?sort=new`],
  ['//evil.example', null],
  ['/\t/evil.example', null],
  ['/.//evil.example', `${origin}//evil.example`],
  ['https://evil.example/shop', null],
  ['javascript:alert(1)', null],
  ['', null],
])('whoever came from “%s” is taken back to %s', (from, back) => {
  expect(cameFrom({ search: `?${new URLSearchParams({ from })}`, origin })).toBe(back)
})

test('the app and the page that wait for somebody are not forgotten on the way', () => {
  const search = '?app=K7QX&from=%2Fshop&reset=secret'
  expect(accountPage('/sign-in', search)).toBe('/sign-in?app=K7QX&from=%2Fshop')
  expect(accountPage('/sign-in', '')).toBe('/sign-in')
})
