// Discord, for tests and for trying things out: one server in memory, its web requests, its gateway, its sign-in and
// people who sit down and press buttons. The service speaks to it when QUORVELL_DISCORD_ORIGIN names its address.
// By hand it needs the accounts folder, where it writes "discord.json", and the service's address:
//   npx tsx tools/stand-ins/discord.ts <accounts folder> http://localhost:31337
// Then look at /channels/<its server> of the stand-in.
import { createPrivateKey, createPublicKey, sign } from 'node:crypto'
import { existsSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { join } from 'node:path'
import { argv } from 'node:process'
import { pathToFileURL } from 'node:url'
import {
  type APIVoiceState,
  ComponentType,
  GatewayDispatchEvents as Event,
  InteractionType,
  PermissionFlagsBits as P,
} from 'discord-api-types/v10'
import express, { type NextFunction, type Request, type Response } from 'express'
import { list, record, text } from '../../ground/input/read.ts'
import { BOT_PERMISSIONS } from '../../service/discord/layout/permissions.ts'
import { openGateway } from './discord-gateway.ts'
import {
  APPLICATION,
  type Channel,
  makeGuild,
  newId,
  type Person,
  Refused,
  type Sent,
} from './discord-guild.ts'
import { mountPages } from './discord-pages.ts'
import { mountSignIn } from './discord-sign-in.ts'

type Seat = Pick<APIVoiceState, 'channel_id' | 'user_id' | 'session_id' | 'self_mute'>

export interface Asked {
  /** Such as "PATCH /channels/1400000000000000012". */
  line: string
  body: unknown
  reason: string
}

/** What the next request meets whose line and body fit the sign. */
interface Trouble {
  sign: RegExp
  refusal?: Refused
  held?: Promise<void>
  /** It is carried out all the same, and only its answer meets this. */
  late: boolean
}

const API = '/api/v10'

/** The same at every start, so that a settings file stays true. It guards nothing. */
const KEY = createPrivateKey({
  key: Buffer.from(`302e020100300506032b657004220420${'51'.repeat(32)}`, 'hex'),
  format: 'der',
  type: 'pkcs8',
})
const PUBLIC_KEY = createPublicKey(KEY).export({ format: 'der', type: 'spki' }).subarray(-32)

export type Discord = Awaited<ReturnType<typeof startDiscord>>

interface Options {
  service?: string
  port?: number
  /** What the bot was allowed when it was added. */
  botPermissions?: bigint
  /** Of its gateway, in milliseconds. */
  heartbeat?: number
}

export async function startDiscord({
  service = '',
  port = 0,
  botPermissions = BOT_PERMISSIONS,
  heartbeat = 20_000,
}: Options = {}) {
  const guild = makeGuild(botPermissions)
  const settings = {
    applicationId: APPLICATION,
    publicKey: PUBLIC_KEY.toString('hex'),
    botToken: 'a.bot.token',
    clientSecret: 'the client’s secret',
    guildId: guild.id,
  }
  const voice = new Map<string, Seat>()
  const requests: Asked[] = []
  const troubles: Trouble[] = []
  let down = false

  const app = express()
  const server = createServer(app)
  const gateway = openGateway(server, {
    token: settings.botToken,
    heartbeat,
    url: () => discord.url.replace('http', 'ws'),
    bot: guild.bot,
    snapshot: () => (down ? { id: guild.id, unavailable: true } : snapshot()),
  })

  const snapshot = () => ({
    ...guild.guild,
    roles: [...guild.roles.values()],
    channels: [...guild.channels.values()],
    // They lack the member and the server that they have as events.
    voice_states: [...voice.values()],
    members: [...voice.keys(), guild.bot.id].map((id) => guild.members.get(id)),
  })

  /** Somebody sits down, stands up, or stays and only mutes themselves. False where a door is locked. */
  function sit(who: string, where: string | null, muted = false): boolean {
    const channel = where === null ? undefined : guild.channels.get(where)
    if (channel && voice.get(who)?.channel_id !== where && !mayEnter(who, channel)) return false
    move(who, where, muted)
    return true
  }

  function mayEnter(who: string, channel: Channel): boolean {
    const full = channel.user_limit > 0 && seated(channel.id).length >= channel.user_limit
    return !full && (guild.may(who, channel) & P.Connect) !== 0n
  }

  function move(who: string, where: string | null, muted = false): void {
    const seat = { channel_id: where, user_id: who, session_id: `voice-${who}`, self_mute: muted }
    if (voice.get(who)?.channel_id !== where) voice.delete(who)
    if (where !== null) voice.set(who, seat)
    const about = { ...seat, guild_id: guild.id, member: guild.members.get(who) }
    if (!down) gateway.dispatch(Event.VoiceStateUpdate, about)
  }

  const seated = (where: string) =>
    [...voice.values()].filter((each) => each.channel_id === where).map(({ user_id: id }) => id)

  function removeChannel(id: string): void {
    const removed = guild.channel(id, P.ManageChannels)
    guild.channels.delete(id)
    for (const who of seated(id)) move(who, null)
    gateway.dispatch(Event.ChannelDelete, { ...removed, guild_id: guild.id })
  }

  function moveMember(who: string, to: string) {
    guild.need(P.MoveMembers, guild.channel(to, P.Connect))
    if (!voice.has(who)) {
      throw new Refused(400, 'Target user is not connected to voice.', { code: 40_032 })
    }
    move(who, to)
    return guild.member(who)
  }

  function addMember(who: string, sent: Sent) {
    const user = personOf(text(sent.access_token))
    if (user?.id !== who) throw new Refused(403, 'Invalid OAuth2 access token', { code: 50_025 })
    guild.need(P.CreateInstantInvite)
    if (guild.members.has(who)) return undefined
    guild.members.set(who, { user, nick: null, roles: [] })
    for (const role of list(sent.roles).map((each) => text(each))) guild.giveRole(who, role, true)
    return guild.member(who)
  }

  /** Answers what the answer has to go through. */
  async function meet(asked: string): Promise<() => Promise<void>> {
    const at = troubles.findIndex(({ sign }) => sign.test(asked))
    const [met] = at < 0 ? [] : troubles.splice(at, 1)
    const endure = async () => {
      await met?.held
      if (met?.refusal) throw met.refusal
    }
    if (!met?.late) await endure()
    return met?.late ? endure : async () => {}
  }

  type Job = (parts: Record<string, string>, body: Sent, whole: unknown) => unknown
  /** Answers what the job gives; nothing is a 204. */
  function on(method: 'get' | 'post' | 'put' | 'patch' | 'delete', path: string, job: Job): void {
    app[method](API + path, async (request, response) => {
      const line = `${request.method} ${request.path.slice(API.length)}`
      requests.push({ line, body: request.body, reason: request.get('X-Audit-Log-Reason') ?? '' })
      const known = request.get('User-Agent')?.startsWith('DiscordBot (')
      if (!known || request.get('Authorization') !== `Bot ${settings.botToken}`) {
        throw new Refused(401, '401: Unauthorized', { code: 0 })
      }
      const answered = await meet(`${line} ${JSON.stringify(request.body ?? '')}`)
      if (down) throw new Refused(503, 'upstream connect error')
      const named = Object.entries(request.params).map(([name, part]) => [name, text(part)])
      const parts: Record<string, string> = Object.fromEntries(named)
      if (parts.guild && parts.guild !== guild.id) throw new Refused(404, 'Unknown Guild')
      const answer = job(parts, record(request.body), request.body)
      await answered()
      if (answer === undefined) response.status(204).end()
      else response.json(answer)
    })
  }

  app.use(express.json(), express.urlencoded())

  const personOf = mountSignIn(app, {
    settings,
    redirectUri: () => `${discord.service}/api/discord/callback`,
    visitor: () => discord.visitor,
    meet,
  })

  on('get', '/users/@me', () => guild.bot)
  on('get', '/guilds/:guild', () => guild.guild)
  on('patch', '/guilds/:guild', (_, body) => {
    guild.need(P.ManageGuild)
    return Object.assign(guild.guild, body)
  })
  on('get', '/guilds/:guild/roles', () => [...guild.roles.values()])
  on('post', '/guilds/:guild/roles', (_, body) => guild.makeRole(body))
  on('patch', '/guilds/:guild/roles', (_, __, moves) => {
    guild.orderRoles(moves, discord.botStaysPut)
    return [...guild.roles.values()]
  })
  on('patch', '/guilds/:guild/roles/:role', ({ role = '' }, body) => guild.changeRole(role, body))
  on('get', '/guilds/:guild/channels', () => [...guild.channels.values()])
  on('post', '/guilds/:guild/channels', (_, body) => guild.makeChannel(body))
  on('patch', '/channels/:channel', ({ channel = '' }, body) => guild.changeChannel(channel, body))
  on('delete', '/channels/:channel', ({ channel = '' }) => removeChannel(channel))
  on('put', '/channels/:channel/permissions/:whose', ({ channel = '', whose = '' }, body) =>
    guild.setOverwrite(channel, whose, body),
  )
  on('post', '/channels/:channel/messages', ({ channel = '' }, body) => guild.post(channel, body))
  on('patch', '/channels/:channel/messages/:which', ({ channel = '', which = '' }, body) =>
    guild.edit(channel, which, body),
  )
  on('put', '/channels/:channel/pins/:which', ({ channel = '', which = '' }) =>
    guild.pin(channel, which),
  )
  on('get', '/guilds/:guild/members/:who', ({ who = '' }) => guild.member(who))
  on('put', '/guilds/:guild/members/:who', ({ who = '' }, body) => addMember(who, body))
  on('patch', '/guilds/:guild/members/:who', ({ who = '' }, body) =>
    moveMember(who, text(body.channel_id)),
  )
  on('put', '/guilds/:guild/members/:who/roles/:role', ({ who = '', role = '' }) =>
    guild.giveRole(who, role, true),
  )
  on('delete', '/guilds/:guild/members/:who/roles/:role', ({ who = '', role = '' }) =>
    guild.giveRole(who, role, false),
  )

  /** Sends what Discord sends when somebody uses a button, a menu or a form, and answers what they are shown. */
  async function interact(who: string, where: string, type: InteractionType, data: object) {
    const member = guild.members.get(who)
    const sent = { id: newId(), type, channel_id: where, guild_id: guild.id, member, data }
    const body = JSON.stringify(sent)
    const at = String(Math.floor(Date.now() / 1000))
    const response = await fetch(`${discord.service}/api/discord/interactions`, {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        'X-Signature-Ed25519': sign(null, Buffer.from(at + body), KEY).toString('hex'),
        'X-Signature-Timestamp': at,
      },
      body,
    })
    return record(await response.json())
  }

  const discord = {
    url: '',
    /** Where the application is told what people press. */
    service,
    /** What "discord.json" must hold. */
    settings,
    guild,
    gateway,
    requests,
    /** Discord refuses to give the bot's own role another number. */
    botStaysPut: false,
    /** Who lets the application in when a browser comes; without anybody it is sent away. */
    visitor: null as Person | null,
    sit,
    seated,
    removeChannel,

    /** Somebody with a Discord account. */
    person(name: string): Person {
      return { id: newId(), username: name.toLowerCase(), global_name: name }
    },
    /** The same, on the server. */
    join(name: string, roles: string[] = []): Person {
      const user = discord.person(name)
      guild.members.set(user.id, { user, nick: null, roles })
      return user
    },
    refuse(
      sign: RegExp,
      status = 500,
      message = 'Internal Server Error',
      { late = false, ...more }: { late?: boolean; retry_after?: number } = {},
    ): void {
      troubles.push({ sign, late, refusal: new Refused(status, message, more) })
    },
    /** The next such request waits until what this answers is called. */
    hold(sign: RegExp, { late = false } = {}): () => void {
      let release = () => {}
      const held = new Promise<void>((done) => {
        release = done
      })
      troubles.push({ sign, held, late })
      return release
    },
    /** The server can't be reached, until it is called with false. */
    outage(begins = true): void {
      if (begins) gateway.dispatch(Event.GuildDelete, { id: guild.id, unavailable: true })
      down = begins
      if (!begins) gateway.dispatch(Event.GuildCreate, snapshot())
    },
    press: (who: string, where: string, id: string, values?: string[]) =>
      interact(who, where, InteractionType.MessageComponent, {
        custom_id: id,
        component_type: values ? ComponentType.StringSelect : ComponentType.Button,
        ...(values && { values }),
      }),
    fill: (who: string, where: string, id: string, value: string) =>
      interact(who, where, InteractionType.ModalSubmit, {
        custom_id: id,
        components: [
          { type: 1, components: [{ type: ComponentType.TextInput, custom_id: 'name', value }] },
        ],
      }),
    close(): void {
      gateway.close()
      server.closeAllConnections()
      server.close()
    },
  }

  mountPages(app, discord)

  app.use((fault: unknown, _request: Request, response: Response, _next: NextFunction) => {
    const { status, message, more } =
      fault instanceof Refused ? fault : new Refused(500, String(fault))
    response.status(status).json({ message, ...more })
  })

  server.listen(port, '127.0.0.1')
  await new Promise((listening) => server.once('listening', listening))
  const address = server.address()
  discord.url = `http://127.0.0.1:${typeof address === 'object' ? address?.port : port}`
  return discord
}

const [, started = '', dir = '', service = ''] = argv
if (import.meta.url === pathToFileURL(started).href) {
  const discord = await startDiscord({ service, port: 4040 })
  const file = join(dir, 'discord.json')
  if (!existsSync(file)) writeFileSync(file, JSON.stringify(discord.settings, null, 2))
  console.log(`Pretending to be Discord at ${discord.url}/channels/${discord.guild.id}`)
  console.log(`Start the service with QUORVELL_DISCORD_ORIGIN=${discord.url} QUORVELL_CHILD=1`)
}
