import { afterEach, expect, test, vi } from 'vitest'
import { asking } from '../../../ground/http/fixtures/asking.ts'
import { list, record, text } from '../../../ground/input/read.ts'
import { membershipPage } from '../membership-page.ts'
import { mountHelp } from './page.ts'

afterEach(() => vi.unstubAllEnvs())

async function helpPage(options = {}): Promise<string> {
  const ask = await asking((_routes, app) => mountHelp(app, options))
  const { answer } = await ask('/faq')
  expect((await ask('/help')).answer).toBe(answer)
  return String(answer)
}

test('search engines read every question with its answer, in plain words', async () => {
  const page = await helpPage()
  const [, data = ''] = /<script type="application\/ld\+json">(.*?)<\/script>/s.exec(page) ?? []
  const told = list(record(JSON.parse(data)).mainEntity).map((each) => {
    const { name, acceptedAnswer } = record(each)
    return { name, answer: text(record(acceptedAnswer).text) }
  })
  expect(told).toHaveLength(page.match(/<details id=/g)?.length ?? 0)
  expect(told[0]).toMatchObject({ answer: expect.stringMatching(/More about Quorvell$/) })
  // A tag becomes a space, so none may stand in the middle of a sentence's end.
  for (const { name, answer } of told) expect(answer, text(name)).not.toMatch(/[<>&]| [.,;:!?]/)
})

test('nothing says that payments aren’t open once they are', async () => {
  const closed = /Payments (?:there )?(?:aren’t|are not) open yet/
  const pages = async () => [await helpPage(), membershipPage().html]
  for (const page of await pages()) expect(page).toMatch(closed)
  vi.stubEnv('QUORVELL_PAYMENTS', 'paddle')
  for (const page of await pages()) expect(page).not.toMatch(closed)
})

test('there is a form only where somebody reads what is sent with it', async () => {
  expect(await helpPage({ askHere: true })).toContain('<form')
  expect(await helpPage()).not.toContain('<form')
})
