// The one Discord server of the stand-in, in memory, with Discord's own rules: who may see, change and order what. A
// rule that says no throws a `Refused`.
import {
  type APIChannel,
  type APIEmbed,
  type APIMessageTopLevelComponent,
  type APIOverwrite,
  type APIRole,
  ChannelType,
  RESTJSONErrorCodes as Code,
  OverwriteType,
  PermissionFlagsBits as P,
} from 'discord-api-types/v10'
import { list, number, record, text } from '../../ground/input/read.ts'

export type Sent = Record<string, unknown>

export type Role = Pick<
  APIRole,
  'id' | 'name' | 'color' | 'hoist' | 'mentionable' | 'permissions' | 'position' | 'managed'
>

export interface Channel extends Pick<APIChannel, 'id'> {
  type: ChannelType
  name: string
  parent_id: string | null
  position: number
  topic: string | null
  user_limit: number
  permission_overwrites: APIOverwrite[]
  available_tags?: unknown
  /** When it was given another name. */
  renamed: number[]
}

export interface Person {
  id: string
  username: string
  global_name: string | null
}

export interface Member {
  user: Person
  nick: string | null
  roles: string[]
}

export interface Message {
  id: string
  channel_id: string
  content: string
  embeds: APIEmbed[]
  components: APIMessageTopLevelComponent[]
  /** Whom it pinged. */
  mentions: string[]
  pinned: boolean
}

export class Refused extends Error {
  readonly status: number
  readonly more: object

  constructor(status: number, message: string, more: object = {}) {
    super(message)
    this.status = status
    this.more = more
  }
}

const gone = (what: string, code: Code) => new Refused(404, `Unknown ${what}`, { code })
export const noPermission = () =>
  new Refused(403, 'Missing Permissions', { code: Code.MissingPermissions })
const invalid = () =>
  new Refused(400, 'Invalid Form Body', { code: Code.InvalidFormBodyOrContentType })

const RENAMES = 2
const RENAME_WINDOW = 10 * 60_000

/** What everybody may do on a server that nobody has set up, as far as it matters here. */
const NEW_SERVER = P.ViewChannel | P.SendMessages | P.Connect | P.Speak | P.MentionEveryone

const bitsOf = (value: unknown) => BigInt(text(value) || 0)

/** As Discord makes them: when, and a count. */
let last = BigInt(Date.now() - Date.UTC(2015, 0)) << 22n
export const newId = () => String(++last)

/** These two stay the same, for they stand in a settings file. */
export const APPLICATION = '1400000000000000001'
const GUILD = '1400000000000000002'

export type Guild = ReturnType<typeof makeGuild>

export function makeGuild(botPermissions: bigint) {
  const id = GUILD
  const owner: Person = { id: newId(), username: 'owner', global_name: 'The Owner' }
  const bot: Person = { id: newId(), username: 'quorvell', global_name: null }
  const roles = new Map<string, Role>()
  const channels = new Map<string, Channel>()
  const members = new Map<string, Member>()
  const messages = new Map<string, Message>()
  const guild = { id, owner_id: owner.id, features: ['COMMUNITY'], system_channel_id: '' }

  function addRole(wanted: Sent, more: Partial<Role> = {}): Role {
    const role: Role = {
      id: newId(),
      name: text(wanted.name) || 'new role',
      color: number(wanted.color) ?? 0,
      hoist: wanted.hoist === true,
      mentionable: wanted.mentionable === true,
      permissions: text(wanted.permissions) || '0',
      // Beside whatever is there already.
      position: 1,
      managed: false,
      ...more,
    }
    roles.set(role.id, role)
    return role
  }
  const everyone = addRole({ name: '@everyone' }, { id, position: 0, permissions: `${NEW_SERVER}` })
  const botRole = addRole({ name: 'Quorvell' }, { managed: true, permissions: `${botPermissions}` })
  members.set(owner.id, { user: owner, nick: null, roles: [] })
  members.set(bot.id, { user: bot, nick: null, roles: [botRole.id] })

  const find = <T>(all: ReadonlyMap<string, T>, key: string, what: string, code: Code): T => {
    const found = all.get(key)
    if (!found) throw gone(what, code)
    return found
  }
  const role = (key: string) => find(roles, key, 'Role', Code.UnknownRole)
  const member = (key: string) => find(members, key, 'Member', Code.UnknownMember)

  /** What somebody may do, in a channel or everywhere. Every deny of their roles comes before every allow. */
  function may(who: string, channel?: Channel): bigint {
    const held = members.get(who)?.roles ?? []
    let mask = bitsOf(everyone.permissions)
    for (const each of held) mask |= bitsOf(roles.get(each)?.permissions)
    if (who === owner.id || mask & P.Administrator) return ~0n
    const overwrites = channel?.permission_overwrites ?? []
    const steps = [[id], held, [who]].map((ids) =>
      overwrites.filter((each) => ids.includes(each.id)),
    )
    for (const step of steps) {
      for (const { deny } of step) mask &= ~bitsOf(deny)
      for (const { allow } of step) mask |= bitsOf(allow)
    }
    return mask & P.ViewChannel ? mask : 0n
  }

  /** The bot's right to do something; in a channel that it can't see, everything is closed to it. */
  function need(right: bigint, channel?: Channel): void {
    const mask = may(bot.id, channel)
    if (channel && !(mask & P.ViewChannel)) {
      throw new Refused(403, 'Missing Access', { code: Code.MissingAccess })
    }
    if ((mask & right) !== right) throw noPermission()
  }

  /** Nobody hands out what they don't have. */
  function needAll(...masks: unknown[]): void {
    if (masks.some((mask) => bitsOf(mask) & ~may(bot.id))) throw noPermission()
  }

  /** Of two with one position the older stands higher. */
  function belowBot({ id: own, position }: Role): boolean {
    return position < botRole.position || (position === botRole.position && own > botRole.id)
  }

  function channel(key: string, right = 0n): Channel {
    const found = find(channels, key, 'Channel', Code.UnknownChannel)
    need(right, found)
    return found
  }

  function overwritesOf(sent: unknown): APIOverwrite[] {
    const overwrites = list(sent).map(record)
    needAll(...overwrites.flatMap(({ allow, deny }) => [allow, deny]))
    return overwrites.map((each) => {
      const type = each.type === OverwriteType.Member ? OverwriteType.Member : OverwriteType.Role
      const [allow, deny] = [text(each.allow) || '0', text(each.deny) || '0']
      return { id: text(each.id), type, allow, deny }
    })
  }

  function change(changed: Channel, sent: Sent): void {
    if ('name' in sent && sent.name !== changed.name) {
      const name = text(sent.name)
      if (!name || name.length > 100) throw invalid()
      const now = Date.now()
      changed.renamed = changed.renamed.filter((at) => now - at < RENAME_WINDOW)
      const wait = (changed.renamed[0] ?? 0) + RENAME_WINDOW - now
      if (changed.renamed.length >= RENAMES) {
        throw new Refused(429, 'You are being rate limited.', { retry_after: wait / 1000 })
      }
      changed.renamed.push(now)
      changed.name = name
    }
    if ('topic' in sent) changed.topic = text(sent.topic) || null
    if ('parent_id' in sent) changed.parent_id = text(sent.parent_id) || null
    if ('user_limit' in sent) changed.user_limit = number(sent.user_limit) ?? 0
    if ('permission_overwrites' in sent) {
      changed.permission_overwrites = overwritesOf(sent.permission_overwrites)
    }
  }

  return {
    id,
    owner,
    bot,
    guild,
    roles,
    channels,
    members,
    messages,
    botRole,
    everyone,
    role,
    member,
    channel,
    may,
    need,
    addRole,

    makeRole(sent: Sent): Role {
      need(P.ManageRoles)
      needAll(sent.permissions)
      return addRole(sent)
    },

    changeRole(key: string, sent: Sent): Role {
      need(P.ManageRoles)
      const changed = role(key)
      if (!belowBot(changed)) throw noPermission()
      needAll(sent.permissions)
      return Object.assign(changed, sent)
    },

    /** The bot may give its own role another number too, unless `fixed`. */
    orderRoles(sent: unknown, fixed: boolean): void {
      need(P.ManageRoles)
      const moves = list(sent).map((each) => {
        const { id: key, position } = record(each)
        return { moved: role(text(key)), position: number(position) ?? 0 }
      })
      const top = moves.find(({ moved }) => moved === botRole)?.position ?? botRole.position
      for (const { moved, position } of moves) {
        if (moved === botRole ? fixed : !belowBot(moved) || position > top) throw noPermission()
      }
      for (const { moved, position } of moves) moved.position = position
    },

    giveRole(who: string, key: string, given: boolean): void {
      need(P.ManageRoles)
      const held = member(who)
      if (!belowBot(role(key))) throw noPermission()
      held.roles = held.roles.filter((each) => each !== key)
      if (given) held.roles.push(key)
    },

    makeChannel(sent: Sent): Channel {
      const parent = sent.parent_id ? channel(text(sent.parent_id)) : undefined
      need(P.ManageChannels, parent)
      const type = number(sent.type) ?? ChannelType.GuildText
      if (type === ChannelType.GuildForum && !guild.features.includes('COMMUNITY')) throw invalid()
      const made: Channel = {
        id: newId(),
        type,
        name: '',
        parent_id: null,
        topic: null,
        user_limit: 0,
        position: number(sent.position) ?? channels.size,
        permission_overwrites: [],
        ...(sent.available_tags !== undefined && { available_tags: sent.available_tags }),
        renamed: [],
      }
      change(made, sent)
      made.renamed = []
      channels.set(made.id, made)
      return made
    },

    changeChannel(key: string, sent: Sent): Channel {
      const changed = channel(key, P.ManageChannels)
      change(changed, sent)
      return changed
    },

    setOverwrite(key: string, whose: string, sent: Sent): void {
      const changed = channel(key, P.ManageRoles)
      const others = changed.permission_overwrites.filter((each) => each.id !== whose)
      changed.permission_overwrites = [...others, ...overwritesOf([{ ...sent, id: whose }])]
    },

    post(key: string, sent: Sent): Message {
      const { id: channel_id } = channel(key, P.SendMessages)
      const message = { ...read(sent), id: newId(), channel_id, pinned: false }
      messages.set(message.id, message)
      return message
    },

    edit(key: string, which: string, sent: Sent): Message {
      channel(key)
      return Object.assign(find(messages, which, 'Message', Code.UnknownMessage), read(sent))
    },

    pin(key: string, which: string): void {
      channel(key, P.PinMessages)
      find(messages, which, 'Message', Code.UnknownMessage).pinned = true
    },
  }
}

/** The longest that Discord takes, by the member that holds it. */
const LONGEST: Record<string, number> = {
  content: 2000,
  title: 256,
  description: 4096,
  name: 256,
  value: 1024,
  text: 2048,
  label: 80,
  custom_id: 100,
  placeholder: 150,
}

function read(sent: Sent): Omit<Message, 'id' | 'channel_id' | 'pinned'> {
  JSON.stringify(sent, (key, value: unknown) => {
    if (typeof value === 'string' && value.length > (LONGEST[key] ?? 4096)) throw invalid()
    return value
  })
  const content = text(sent.content)
  const { parse, users } = record(sent.allowed_mentions)
  const named = [...content.matchAll(/<@(\d+)>/g)].map(([, who = '']) => who)
  // Whoever doesn't say whom a message may ping, pings everybody in it.
  const everybody = sent.allowed_mentions === undefined || list(parse).includes('users')
  return {
    content,
    embeds: Array.isArray(sent.embeds) ? sent.embeds : [],
    components: Array.isArray(sent.components) ? sent.components : [],
    mentions: everybody ? named : named.filter((who) => list(users).includes(who)),
  }
}
