// Connects a member's Discord account with their account here. Discord says who they are, and lets the bot add them to
// the server in the same step. A Discord account belongs to one account here at most.
import type { Express, Request, Response } from 'express'
import { isSecure } from '../../ground/http/https.ts'
import { jsonRoutes } from '../../ground/http/json-routes.ts'
import { record, text, typedText } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { html } from '../../ground/pages/html.ts'
import type { Account, AccountStore, Auth } from '../accounts/account.ts'
import { type DiscordAddresses, USER_AGENT } from './addresses.ts'
import { makePending, PENDING_MS } from './pending.ts'
import { PATIENCE } from './rest.ts'
import { type Result, resultPage } from './result-page.ts'
import type { Bot, RoleSync } from './role-sync.ts'
import { type DiscordSettings, SNOWFLAKE } from './settings.ts'
import type { StateFile } from './state.ts'

const COOKIE = 'qv_dlink'
const COOKIE_PATH = 'Path=/api/discord/callback'

interface Linking {
  auth: Auth
  settings: DiscordSettings
  bot: Bot | null
  state: StateFile
  roles: RoleSync
  addresses: DiscordAddresses
  http: typeof fetch
  /** Without a slash at its end. */
  site: string
  invite: string | null
  redirectUri: string
}

export function mountLinking(app: Pick<Express, 'get' | 'post'>, linking: Linking): void {
  const { auth, settings, state, roles, addresses, site, redirectUri } = linking
  const pending = makePending()
  const discord = settings.guildId
    ? `${addresses.channels}/${settings.guildId}`
    : (linking.invite ?? `${site}/discord`)

  const show = (response: Response, status: number, result: Result) =>
    void response.status(status).type('html').send(resultPage(result, { site, discord }).html)

  const setCookie = (response: Response, value: string, ...more: string[]) =>
    response.append('Set-Cookie', [`${COOKIE}=${value}`, COOKIE_PATH, ...more].join('; '))

  app.get('/discord/connect', (request, response) => {
    response.set('Cache-Control', 'no-store')
    if (!settings.linking || !state.now.roles) {
      const body = 'Connecting Discord isn’t switched on yet. You can still join the server.'
      return show(response, 503, { ok: false, title: 'Not quite ready', body })
    }
    const account = auth.accountFromRequest(request)
    if (!account) {
      const link = html`<a href="${site}/">${site.replace(/^https?:\/\//, '')}</a>`
      const body = html`Sign in at ${link}, then press Connect again.`
      return show(response, 401, { ok: false, title: 'Sign in first', body })
    }
    const key = pending.start(account.id)
    const more = ['HttpOnly', 'SameSite=Lax', `Max-Age=${PENDING_MS / 1000}`]
    setCookie(response, key, ...more, ...(isSecure(request) ? ['Secure'] : []))
    const query = new URLSearchParams({
      client_id: settings.applicationId,
      redirect_uri: redirectUri,
      response_type: 'code',
      scope: 'identify guilds.join',
      state: key,
      prompt: 'consent',
    })
    response.redirect(`${addresses.authorise}?${query}`)
  })

  app.get('/api/discord/callback', async (request, response) => {
    response.set('Cache-Control', 'no-store')
    const key = typedText(request.query.state)
    const accountId = pending.take(key)
    setCookie(response, '', 'Max-Age=0')
    const refuse = (status: number, body: string, title = 'Not connected') =>
      show(response, status, { ok: false, title, body })

    if (request.query.error !== undefined) {
      return refuse(200, 'You cancelled on Discord’s side, so nothing was linked.')
    }
    // The key in the cookie proves that this browser pressed Connect: nobody can be sent here with somebody else's.
    if (accountId === null || cookieOf(request) !== key) {
      return refuse(400, 'Press Connect Discord again.', 'That link has expired')
    }
    const account = auth.accounts?.peek(accountId)
    const gone = 'That account isn’t there any more.'
    if (!auth.accounts || !account || !roles.stands(account.id)) return refuse(400, gone)
    try {
      const { token, link } = await askWhoItIs(linking, typedText(request.query.code))
      const linked = await keepLink(auth.accounts, account.id, link, roles)
      if (!linked) return refuse(400, gone)
      await addToServer(linking, linked, link.id, token)
      await roles.syncAccount(auth.accounts.peek(account.id))
      const body = html`You’re <strong>${link.username}</strong> on Discord, and your membership now shows there as a role. Read #rules and press the button to open the rest of the server.`
      show(response, 200, { ok: true, title: 'Discord connected', body })
    } catch (fault) {
      console.error(`  Discord: connecting ${account.username} failed: ${reasonOf(fault)}`)
      refuse(502, 'Discord didn’t answer the way we expected. Try again in a minute.')
    }
  })

  const routes = jsonRoutes<Account>(app, auth.accountFromRequest)
  routes.post('/api/discord/unlink', { who: 'member', maxBody: 1024 }, async (_, { account }) => {
    if (account.discord) {
      await auth.accounts?.update(account.id, { discord: null })
      await roles.takeRoles(account.discord.id)
    }
    return { ok: true }
  })
}

function cookieOf({ headers }: Request): string | null {
  return new RegExp(`(?:^|;\\s*)${COOKIE}=([\\w-]+)`).exec(headers.cookie ?? '')?.[1] ?? null
}

type Link = NonNullable<Account['discord']>

/** The token speaks for the person. It is used for this one visit, and neither kept nor logged. */
async function askWhoItIs(
  { settings, redirectUri, addresses, http }: Linking,
  code: string,
): Promise<{ token: string; link: Link }> {
  const ask = async (path: string, more: RequestInit) => {
    const headers = { 'User-Agent': USER_AGENT, ...more.headers }
    const signal = AbortSignal.timeout(PATIENCE)
    const response = await http(addresses.api + path, { ...more, headers, signal })
    return record(await response.json())
  }
  const granted = await ask('/oauth2/token', {
    method: 'POST',
    body: new URLSearchParams({
      client_id: settings.applicationId,
      client_secret: settings.clientSecret,
      grant_type: 'authorization_code',
      code,
      redirect_uri: redirectUri,
    }),
  })
  const token = text(granted.access_token)
  if (!token) throw new Error(text(granted.error_description) || text(granted.error) || 'no token')
  const user = await ask('/users/@me', { headers: { Authorization: `Bearer ${token}` } })
  const id = text(user.id)
  if (!SNOWFLAKE.test(id)) throw new Error('no user')
  const username = text(user.global_name) || text(user.username)
  return { token, link: { id, username, linkedAt: new Date().toISOString() } }
}

/** Answers the account with its link, or null when it is gone. Whoever had that Discord account loses it. */
async function keepLink(
  accounts: AccountStore,
  id: string,
  link: Link,
  roles: RoleSync,
): Promise<Account | null> {
  const holder = () => accounts.all().find((each) => each.id !== id && each.discord?.id === link.id)
  // Somebody else may connect the same one while this waits, so it looks again each time.
  for (let other = holder(); other; other = holder()) {
    await accounts.update(other.id, { discord: null })
  }
  if (!roles.stands(id)) return null
  const before = accounts.peek(id)?.discord
  const linked = await accounts.update(id, { discord: link })
  // No account would be left that could ever take them away.
  if (before && before.id !== link.id) void roles.takeRoles(before.id)
  return linked
}

/** Whoever is there already stays as they are. */
async function addToServer(
  { bot, roles }: Linking,
  account: Account,
  user: string,
  token: string,
): Promise<void> {
  if (!bot) return
  const path = `/guilds/${bot.guildId}/members/${user}`
  const body = { access_token: token, roles: roles.membershipOf(account) }
  try {
    await roles.inTurn(user, async () => {
      // Somebody who left meanwhile would keep their role for good.
      if (roles.isLinked(account.id, user)) await bot.rest.put(path, body)
    })
  } catch (fault) {
    console.error(`  Discord: couldn't add ${account.username} to the server: ${reasonOf(fault)}`)
  }
}
