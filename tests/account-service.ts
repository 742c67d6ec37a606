// The public service with everything that stands around it: a provider that mails its letters, and a bot check. It
// opens with one account that somebody wrote by hand: a Pro member, who as the first of all owns the service.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { hashPassword } from '../service/accounts/passwords/hash.ts'
import { ASKING_STAND_IN } from '../tools/stand-ins/bot-check.ts'
import { CERTIFICATE, startMailServer } from '../tools/stand-ins/mail-server.ts'
import { removeData, startServer } from './game-server.ts'

export const PASSWORD = 'nine lanterns under the bridge'

export async function startAccountService(username: string) {
  const owner = {
    id: 'owner',
    username,
    email: `${username.toLowerCase()}@example.org`,
    passwordHash: await hashPassword(PASSWORD, ''),
    tier: 'pro',
    subscription: { tier: 'pro', status: 'active', renews: '2031-05-04T00:00:00Z' },
    emailVerified: true,
  }
  const dir = mkdtempSync(join(tmpdir(), 'accounts-'))
  const provider = await startMailServer({ secure: true })
  const files = {
    accounts: { version: 1, accounts: [owner] },
    email: {
      host: 'localhost',
      port: provider.port,
      user: 'quorvell@example.org',
      pass: 'open sesame',
    },
    turnstile: { siteKey: 'the widget’s', secretKey: 'the server’s' },
  }
  for (const [name, held] of Object.entries(files)) {
    writeFileSync(join(dir, `${name}.json`), JSON.stringify(held))
  }
  const server = await startServer({
    node: ASKING_STAND_IN,
    env: {
      QUORVELL_ACCOUNTS: 'on',
      QUORVELL_ACCOUNTS_DIR: dir,
      QUORVELL_PWNED: '0',
      NODE_EXTRA_CA_CERTS: CERTIFICATE,
    },
  })
  let read = 0
  return {
    url: server.url,
    /** What a pattern finds in the first new mail to an address that holds it. */
    async mailed(to: string, sign: RegExp): Promise<string> {
      for (const end = Date.now() + 10_000; Date.now() < end; ) {
        const place = provider.mails.findIndex(
          (mail, at) => at >= read && mail.to === to && sign.test(mail.text),
        )
        const found = sign.exec(provider.mails[place]?.text ?? '')?.[1]
        if (found) {
          read = place + 1
          return found
        }
        await new Promise((later) => setTimeout(later, 50))
      }
      throw new Error(`Nothing like ${sign} was mailed to ${to}.`)
    },
    async stop() {
      await server.stop()
      provider.close()
      removeData(server)
      rmSync(dir, { recursive: true })
    },
  }
}
