// A new public service as its operator opens it: an empty folder for the accounts, and everything that stands around a
// service. Nobody has an account there yet.
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect } from 'vitest'
import { ASKING_STAND_IN } from '../tools/stand-ins/bot-check.ts'
import { startDiscord } from '../tools/stand-ins/discord.ts'
import { CERTIFICATE, startMailServer } from '../tools/stand-ins/mail-server.ts'
import { startPaddle } from '../tools/stand-ins/paddle.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { unusedPort } from './unused-port.ts'

const PAYING = { apiKey: 'pdl_key', webhookSecret: 'pdl_secret', clientToken: 'test_token' }

export type WholeService = Awaited<ReturnType<typeof openWholeService>>

/** `owner` is the address of whoever runs it. */
export async function openWholeService(owner: string) {
  const data = mkdtempSync(join(tmpdir(), 'whole-'))
  const accounts = join(data, 'accounts')
  mkdirSync(accounts)
  const port = await unusedPort()
  const url = `http://127.0.0.1:${port}`
  const prices: Record<string, string> = {}
  const [provider, discord, paddle] = await Promise.all([
    startMailServer({ secure: true }),
    startDiscord({ service: url }),
    startPaddle({ ...PAYING, prices }, { service: url }),
  ])
  const write = (name: string, held: object) =>
    writeFileSync(join(accounts, `${name}.json`), JSON.stringify(held))
  write('email', {
    host: 'localhost',
    port: provider.port,
    user: 'quorvell@example.org',
    pass: 'open sesame',
  })
  write('turnstile', { siteKey: 'the widget’s', secretKey: 'the server’s' })
  write('discord', discord.settings)

  const start = () =>
    startServer({
      node: ASKING_STAND_IN,
      data,
      port,
      env: {
        QUORVELL_CHILD: '1',
        QUORVELL_ACCOUNTS: 'on',
        QUORVELL_ACCOUNTS_DIR: accounts,
        QUORVELL_ADMIN_EMAIL: owner,
        QUORVELL_PUBLIC_URL: url,
        QUORVELL_PAYMENTS: 'paddle',
        QUORVELL_DISCORD_ORIGIN: discord.url,
        QUORVELL_DISCORD_INVITE: `${discord.url}/channels/${discord.guild.id}`,
        QUORVELL_PWNED: '0',
        NODE_EXTRA_CA_CERTS: CERTIFICATE,
      },
    })
  let running: GameServer = await start()

  return {
    url,
    paddle,
    discord,
    /** What a pattern finds in the newest mail to an address that holds it. */
    async mailed(to: string, sign: RegExp): Promise<string> {
      const find = () =>
        provider.mails.flatMap((mail) => (mail.to === to && sign.exec(mail.text)?.[1]) || []).at(-1)
      await expect.poll(find).toBeDefined()
      return find() ?? ''
    },
    /** Names the processor’s price for each thing that the shop sells. */
    price(items: { id: string; name: string; interval: string | null }[]): void {
      for (const { id, name, interval } of items) {
        prices[id] = `pri_${name.split(' ')[0]}_${interval}`
      }
      write('paddle', { ...PAYING, prices, apiBase: paddle.url })
    },
    /** What whoever keeps a service running does when it ends and asks to be started again. */
    async startAgain(): Promise<void> {
      const code = await running.ended
      if (code !== 75) throw new Error(`The service ended with ${code}:\n${running.printed()}`)
      running = await start()
    },
    async stop() {
      await running.stop()
      for (const each of [provider, discord, paddle]) each.close()
      removeData({ data })
    },
  }
}
