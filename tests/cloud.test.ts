// A game finds its way into its GM's cloud and back, through everything that stands in between: the window that the
// game opens, the bot check, the code that a new device is mailed, and a provider that mails it.
import { readFileSync } from 'node:fs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { exportTable } from '../play/store/backup.ts'
import { playedRoom } from '../play/store/fixtures/played-room.ts'
import { answerBotCheck } from '../tools/stand-ins/bot-check.ts'
import { PASSWORD, startAccountService } from './account-service.ts'
import { barriers } from './browser.ts'
import { browser } from './own-browser.ts'

let service: Awaited<ReturnType<typeof startAccountService>>
beforeAll(async () => {
  service = await startAccountService('Ann')
})
afterAll(async () => {
  await service?.stop()
})

const gamePage = (service: string, backup: string) => ({
  contentType: 'text/html; charset=utf-8',
  body: `<button>Save</button><script type="application/json">${backup}</script><script>
    document.querySelector('button').onclick = () => {
      const cloud = open('${service}/cloud', 'quorvell-cloud', 'width=560,height=700')
      onmessage = ({ source, origin, data }) => {
        if (source !== cloud || data.type !== 'quorvell-cloud-ready') return
        const backup = document.querySelector('script').textContent
        cloud.postMessage({ type: 'quorvell-backup', backup }, origin)
      }
    }</script>`,
})

test('a game is kept from the window that it opened, and brought back from another', async () => {
  const room = { ...playedRoom(), systemId: 'kessary', name: 'The Salt Cellar' }
  const backup = JSON.stringify(exportTable(room), null, 2)
  const game = await browser.open(`${service.url}/icon.svg`)
  await answerBotCheck(game.context())
  // Anybody's server, which knows no accounts.
  const page = gamePage(service.url, backup)
  await game.route('http://game.example/', (route) => route.fulfill(page))
  await game.goto('http://game.example/')
  const [cloud] = await Promise.all([game.waitForEvent('popup'), game.getByRole('button').click()])

  const save = cloud.getByRole('button', { name: 'Save to my cloud' })
  await cloud.getByText('Save “The Salt Cellar” (').waitFor()
  expect(await save.isDisabled()).toBe(true)
  expect(await cloud.getByLabel('6-digit code from the email').isVisible()).toBe(false)
  expect(await barriers(cloud)).toEqual([])
  await cloud.getByLabel('Username or email').fill('ann')
  await cloud.getByLabel('Password').fill('a guess')
  await cloud.getByText('Somebody is there.').waitFor()
  await cloud.keyboard.press('Enter')
  await cloud.locator('[data-look=bad]').waitFor()
  await cloud.getByLabel('Password').fill(PASSWORD)
  await cloud.keyboard.press('Enter')
  const code = () => service.mailed('ann@example.org', /^ +(\d{6})$/m)
  const emailed = cloud.getByText('New device: we emailed a code to a•••@example.org.')
  await emailed.waitFor()
  await code()
  // The mail is gone, and the page must not be loaded anew.
  await cloud.getByRole('button', { name: 'Sign in again' }).click()
  await cloud.getByText('Somebody is there.').waitFor()
  await cloud.getByRole('button', { name: 'Sign in', exact: true }).click()
  await emailed.waitFor()
  await cloud.keyboard.type(await code())
  await cloud.keyboard.press('Enter')
  await save.click()
  await cloud.getByText('Saved. You can close this window.').waitFor()

  // Another day.
  const later = await cloud.context().newPage()
  await later.goto(`${service.url}/cloud`)
  const [download] = await Promise.all([
    later.waitForEvent('download'),
    later.getByRole('button', { name: 'Download' }).click(),
  ])
  expect(download.suggestedFilename()).toBe('The Salt Cellar.quorvell.json')
  await later.getByText('Look for it in your downloads.').waitFor()
  const file = readFileSync(await download.path(), 'utf8')
  expect(file).toBe(backup)
  const restored = await later.evaluate(async (body) => {
    const answer = await fetch('/api/tables/restore', { method: 'POST', body })
    return answer.json()
  }, file)
  expect(restored).toMatchObject({ ok: true, name: 'The Salt Cellar', seats: room.seats.size })

  await later.getByRole('button', { name: 'Delete' }).click()
  await later.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await later.getByText('No games in your cloud yet.').waitFor()
  expect(await barriers(later)).toEqual([])
})
