// A public service with the operator's desk open in a browser. Ada owns it, and hosts a game called Salt there.
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Locator, Page } from 'playwright-core'
import { io } from 'socket.io-client'
import { expect } from 'vitest'
import type { DeskSummary } from '../protocol/index.ts'
import { Shop } from '../service/shop/store.ts'
import { startDiscord } from '../tools/stand-ins/discord.ts'
import { barriers, startBrowser } from './browser.ts'
import { removeData } from './game-server.ts'
import { newToken } from './player.ts'
import { startService } from './relayed.ts'

export const BEASTS = 'Beasts of the Salt Coast'
export const WIDE = { width: 1440, height: 900 }
export const NARROW = { width: 1100, height: 800 }

export type Desk = Awaited<ReturnType<typeof startDesk>>

export async function startDesk() {
  const discord = await startDiscord()
  const service = await startService(undefined, {
    env: {
      QUORVELL_CHILD: '1',
      QUORVELL_DISCORD_ORIGIN: discord.url,
      QUORVELL_PAYMENTS: 'test',
      QUORVELL_ADMIN_EMAIL: 'ada@example.org',
    },
    member: { admin: true },
    others: [
      { id: 'ben', username: 'Ben', tier: 'free' },
      { id: 'gus', username: 'Gus', tier: 'guest' },
      { id: 'kit', username: 'Kit', tier: 'free' },
    ],
    prepare(dir) {
      writeFileSync(join(dir, 'discord.json'), JSON.stringify(discord.settings))
      const grants = { contentKind: 'bestiary' }
      new Shop(dir).put({ kind: 'content', name: BEASTS, price: 8, grants, published: true })
    },
  })
  discord.service = service.url
  const headers = { 'Content-Type': 'application/json', Cookie: service.cookie }
  const gm = io(service.url, {
    transports: ['websocket'],
    forceNew: true,
    reconnection: false,
    extraHeaders: headers,
  })
  const token = newToken()
  const host = () =>
    gm.timeout(15_000).emitWithAck('join', { name: 'Ada', roomId: 'salt', gameName: 'Salt', token })
  await host()
  const browser = await startBrowser()

  return {
    service,
    discord,
    browser,
    gm,
    host,

    async open(cookie = service.cookie, viewport = WIDE): Promise<Page> {
      const page = await browser.open(`${service.url}/icon.svg`, { viewport })
      const [name = '', value = ''] = cookie.split('=')
      await page.context().addCookies([{ name, value, url: service.url }])
      await page.clock.install()
      await page.goto(`${service.url}/admin`)
      await page.getByText(/^Signed in as/).waitFor()
      return page
    },

    /** What Ada sends, without a page. */
    send: (address: string, payload: object) =>
      fetch(service.url + address, { method: 'POST', headers, body: JSON.stringify(payload) }),

    async account(id: string) {
      const response = await fetch(`${service.url}/admin/api/summary`, { headers })
      const { accounts }: DeskSummary = Object(await response.json())
      return accounts.find((account) => account.id === id)
    },

    async stop() {
      gm.close()
      await browser.close()
      await service.stop()
      discord.close()
      removeData(service)
    },
  }
}

export const row = (page: Page, name: string): Locator =>
  page
    .getByRole('row')
    .filter({ has: page.getByRole('rowheader', { name: new RegExp(`^${name}`) }) })

/** Everything is in the window, and can be read. */
export async function expectFit(page: Page): Promise<void> {
  expect(await page.evaluate('document.documentElement.scrollWidth - innerWidth')).toBe(0)
  expect(await barriers(page)).toEqual([])
}
