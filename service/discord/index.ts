// Joins the service to its community's server on Discord: members' roles follow their memberships, people connect
// their accounts and agree to the rules with a button, announcements are posted there too, and whoever wants to play
// grabs a voice table. Without "discord.json" beside the accounts only the invitation works.
import { join } from 'node:path'
import type { Express } from 'express'
import { WebSocket } from 'ws'
import { CANONICAL } from '../../ground/hosts/hosts.ts'
import { list, record, text } from '../../ground/input/read.ts'
import type { DiscordInfo, DiscordStatus, IsoTime, Milliseconds } from '../../protocol/index.ts'
import type { Account, Auth } from '../accounts/account.ts'
import type { DiscordDoor } from '../community/discord-door.ts'
import { discordAddresses } from './addresses.ts'
import { announce } from './announce.ts'
import { startGateway } from './gateway.ts'
import { type Actions, mountInteractions } from './interactions.ts'
import { BOT_PERMISSIONS } from './layout/permissions.ts'
import { mountLinking } from './linking.ts'
import { discordRest } from './rest.ts'
import { atMost, type Bot, makeRoleSync, type Synced } from './role-sync.ts'
import { settingsFrom } from './settings.ts'
import { setup } from './setup/run.ts'
import type { Working } from './setup/step.ts'
import { type DiscordState, openState } from './state.ts'
import { createTables } from './tables/grab.ts'

export interface DiscordOptions {
  auth: Auth
  /** The accounts folder; without one nothing is kept. */
  dir?: string | null
  /** The address of this service, for links that lead back to it; the public service's when left out. */
  site?: string
  /** To the Discord server, for good. */
  invite?: string | null
  apiBase?: string
  http?: typeof fetch
  /** In place of "discord.json" in the folder. */
  configFile?: string
}

export type SetupAnswer = { ok: true; done: string[]; warnings: string[] } | { error: string }

export interface Discord extends DiscordDoor {
  mount(app: Express): void
  /** Throws what Discord refused. */
  runSetup(): Promise<SetupAnswer>
  syncAccount(account: Account | null): Promise<Synced>
  publicInfo(account: Account | null): DiscordInfo
  status(): DiscordStatus
  startSweep(every?: Milliseconds): void
  /** Only where the service runs for good: two lines would make every table twice. */
  startLive(): void
  stop(): void
  readonly state: Readonly<DiscordState>
}

export function createDiscord(options: DiscordOptions): Discord {
  const { auth, dir = null, invite = null, http = fetch } = options
  const site = (options.site ?? CANONICAL).replace(/\/+$/, '')
  const published = discordAddresses()
  const addresses = { ...published, api: options.apiBase ?? published.api }
  const settings = settingsFrom(options.configFile ?? (dir && join(dir, 'discord.json')))
  const { applicationId, botToken, guildId } = settings
  const redirectUri = `${site}/api/discord/callback`
  const connectUrl = `${site}/discord/connect`

  const state = openState(dir)
  const bot: Bot | null = settings.bot
    ? { rest: discordRest(botToken, { base: addresses.api, http }), guildId }
    : null
  const roles = makeRoleSync(bot, auth.accounts, state)
  const tables = bot && createTables({ bot, state })
  let gateway: { stop(): void } | null = null
  let running: Promise<SetupAnswer> | null = null

  const actions: Actions = {
    async addMemberRole(user) {
      const role = state.now.roles?.member
      if (!bot || !role) throw new Error('the server hasn’t been set up')
      const path = `/guilds/${guildId}/members/${user}/roles/${role}`
      await bot.rest.put(path, undefined, { reason: 'Agreed to the rules' })
    },
    async tierFor(user, patience) {
      const account = auth.accounts?.all().find(({ discord }) => discord?.id === user)
      if (!account) return null
      await atMost(patience, roles.syncAccount(account))
      return account.tier
    },
    connectUrl: settings.linking ? connectUrl : null,
  }

  async function setUp({ rest }: Bot): Promise<SetupAnswer> {
    const botUserId = text(record(await rest.get('/users/@me')).id)
    const member = await rest.get(`/guilds/${guildId}/members/${botUserId}`).catch(() => null)
    const botRoleIds = list(record(member).roles).map((role) => text(role))
    let partial: Working | null = null
    const onState = (working: Working) => {
      partial = working
    }
    // Tables come and go while it runs.
    const keep = (made: DiscordState, setupAt: IsoTime | null) =>
      state.replace({ ...made, setupAt, tables: state.now.tables })
    try {
      const { state: made, ...said } = await setup({
        rest,
        guildId,
        state: state.now,
        options: { site, invite: invite ?? '', botRoleIds, botUserId, onState },
      })
      keep(made, new Date().toISOString())
      return { ok: true, ...said }
    } catch (fault) {
      if (partial) keep(withoutNothing(partial), state.now.setupAt)
      throw fault
    }
  }

  function onDispatch(name: string, data: unknown): unknown {
    if (name === 'READY') console.log('  Discord: connected. Grab a Table is on.')
    if (name === 'GUILD_CREATE') return tables?.onGuildCreate(data)
    if (name === 'VOICE_STATE_UPDATE') return tables?.onVoiceState(data)
    if (name === 'CHANNEL_DELETE') tables?.onChannelDelete(data)
    return undefined
  }

  return {
    syncAccount: roles.syncAccount,
    startSweep: roles.startSweep,
    announce: (thread) => announce(bot, state.now, CANONICAL || site, thread),
    get state() {
      return state.now
    },

    mount(app) {
      app.get('/discord', (_request, response) => {
        // Without a server to go to, the community is on the forum.
        response.redirect(invite ?? `${CANONICAL}/community/`)
      })
      mountLinking(app, {
        auth,
        settings,
        bot,
        state,
        roles,
        addresses,
        http,
        site,
        invite,
        redirectUri,
      })
      mountInteractions(app, {
        publicKey: settings.publicKey,
        tables: tables?.handleInteraction ?? null,
        actions,
      })
    },

    async runSetup() {
      if (!bot) return { error: 'The Discord bot isn’t set up yet — see DISCORD-SETUP.md.' }
      // Two at a time would both make what is missing.
      running ??= setUp(bot).finally(() => {
        running = null
      })
      return running
    },

    publicInfo: (account) => ({
      invite,
      connect: settings.linking && state.now.roles ? connectUrl : null,
      linked: account?.discord?.username ?? null,
    }),

    status() {
      const query = new URLSearchParams({
        client_id: applicationId,
        scope: 'bot',
        permissions: String(BOT_PERMISSIONS),
      })
      return {
        invite,
        bot: settings.bot,
        linking: settings.linking,
        buttons: settings.buttons,
        setUp: state.now.roles !== undefined,
        setupAt: state.now.setupAt,
        linked: auth.accounts?.all().filter(({ discord }) => discord).length ?? 0,
        interactionsUrl: `${site}/api/discord/interactions`,
        redirectUri,
        addBotUrl: applicationId ? `${addresses.authorise}?${query}` : null,
      }
    },

    startLive() {
      if (!bot || gateway) return
      const url = addresses.gateway
      gateway = startGateway({ token: botToken, client: WebSocket, url, onDispatch })
    },

    stop() {
      roles.stopSweep()
      gateway?.stop()
      gateway = null
    },
  }
}

/** A run that ended before the first role has set nothing up. */
function withoutNothing({ roles, ...rest }: Working): DiscordState {
  return Object.keys(roles).length > 0 ? { roles, ...rest } : rest
}
