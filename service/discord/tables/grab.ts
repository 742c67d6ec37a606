// Whoever joins "Grab a Table" is given a voice channel of their own, which goes when the last person leaves it. Which
// there are stands in the state file, and in the channels themselves, so that none is left behind by a crash of ours
// or an outage of Discord's.
import { cutText } from '../../../engine/character/text.ts'
import { list, record, text } from '../../../ground/input/read.ts'
import { reasonOf } from '../../../ground/input/reason.ts'
import { refuseName } from '../../../ground/language/language.ts'
import type { Milliseconds } from '../../../protocol/index.ts'
import { CATEGORIES, VOICE } from '../layout/channels.ts'
import { bits } from '../layout/permissions.ts'
import { DiscordError, failedWith, madeBy } from '../rest.ts'
import type { Bot } from '../role-sync.ts'
import { memberAccess, overwritesFor } from '../setup/overwrites.ts'
import type { StateFile } from '../state.ts'
import { handleInteraction, only, panel, WHY } from './buttons.ts'
import { type Occupants, seat, whereIs } from './occupancy.ts'
import { strayTables } from './strays.ts'

/** How long after a failure something is tried again. */
const RETRY: Milliseconds = 60_000
const MAX_NAME = 60

interface Options {
  bot: Bot
  state: StateFile
  now?: () => Milliseconds
  log?: (line: string) => void
}

export function createTables({ bot, state, now = () => Date.now(), log = console.error }: Options) {
  const { rest, guildId } = bot
  const occupants: Occupants = new Map()
  const renames = new Map<string, Milliseconds[]>()
  /** People whose table is being made, or who are being moved into it. */
  const underway = new Set<string>()
  /** Tables that Discord didn't delete, and when to ask again. */
  const undeleted = new Map<string, Milliseconds>()
  /** When to look for a channel that Discord may have made without saying so. */
  let lookAt = Number.POSITIVE_INFINITY

  /** On a full disk people still get their tables, and a table that isn't noted is found by its looks. */
  function save(): void {
    try {
      state.save()
    } catch (fault) {
      log(`  Discord: couldn't note which tables there are: ${reasonOf(fault)}`)
    }
  }

  const tableOf = (user: string) =>
    Object.keys(state.now.tables).find((id) => state.now.tables[id]?.owner === user)

  async function moveTo(user: string, channel: string, why?: typeof WHY): Promise<void> {
    const from = whereIs(occupants, user)
    await rest.patch(`/guilds/${guildId}/members/${user}`, { channel_id: channel }, why)
    // The event that says so comes later, and until then the table would seem to be empty.
    if (from !== null && whereIs(occupants, user) === from) seat(occupants, user, channel)
  }

  /** Answers the table that they were moved back into, if they have one already. */
  async function grab(user: string, member: unknown): Promise<string | null> {
    // Muting oneself there is a second event.
    if (underway.has(user)) return null
    underway.add(user)
    try {
      const own = tableOf(user)
      if (!own) {
        await make(user, member)
        return null
      }
      return await moveTo(user, own).then(
        () => own,
        () => null,
      )
    } finally {
      underway.delete(user)
    }
  }

  async function make(user: string, member: unknown): Promise<void> {
    const channel = await makeChannel(user, member)
    const createdAt = new Date(now()).toISOString()
    state.now.tables[channel] = { owner: user, createdAt, locked: false }
    save()
    try {
      await moveTo(user, channel, WHY)
    } catch (fault) {
      log(`  Discord: couldn't move somebody to their table: ${reasonOf(fault)}`)
      if (!occupants.has(channel)) return remove(channel)
    }
    try {
      await rest.post(`/channels/${channel}/messages`, panel(user))
    } catch (fault) {
      log(`  Discord: couldn't post the table's buttons: ${reasonOf(fault)}`)
    }
  }

  async function makeChannel(user: string, member: unknown): Promise<string> {
    const { roles = {}, channels, botUserId } = state.now
    const wanted = {
      name: tableName(displayName(member)),
      type: VOICE,
      parent_id: channels['cat:voice'],
      permission_overwrites: [
        ...overwritesFor(MEMBERS_ONLY, roles, guildId),
        ...(botUserId ? [memberAccess(botUserId, BOT_AT_TABLE)] : []),
        // Whoever hosts gets back in, also when it is locked.
        memberAccess(user, HOST_AT_TABLE),
      ],
      user_limit: 0,
    }
    try {
      return madeBy(await rest.post(`/guilds/${guildId}/channels`, wanted, WHY))
    } catch (fault) {
      const refused = fault instanceof DiscordError && (fault.status ?? 500) < 500
      if (!refused) lookAt = now()
      throw fault
    }
  }

  async function remove(channel: string): Promise<void> {
    const table = state.now.tables[channel]
    if (!table) return
    forget(channel)
    try {
      await rest.del(`/channels/${channel}`, { reason: 'Everyone left the table' })
    } catch (fault) {
      if (failedWith(fault, 404)) return
      log(`  Discord: couldn't remove an empty table: ${reasonOf(fault)}`)
      undeleted.set(channel, now() + RETRY)
      state.now.tables[channel] = table
      save()
    }
  }

  function forget(channel: string): void {
    delete state.now.tables[channel]
    renames.delete(channel)
    occupants.delete(channel)
    undeleted.delete(channel)
    save()
  }

  /** Takes away every table at which nobody sits. */
  async function tidy(): Promise<void> {
    if (lookAt <= now()) await lookForStrays()
    for (const [channel, { owner }] of Object.entries(state.now.tables)) {
      const waits = underway.has(owner) || now() < (undeleted.get(channel) ?? 0)
      if (!waits && !occupants.has(channel)) await remove(channel)
    }
  }

  async function lookForStrays(): Promise<void> {
    lookAt = Number.POSITIVE_INFINITY
    try {
      adopt(await rest.get(`/guilds/${guildId}/channels`))
    } catch {
      lookAt = now() + RETRY
    }
  }

  function adopt(channels: unknown): void {
    const strays = strayTables(channels, state.now, BOT_AT_TABLE)
    for (const [channel, table] of strays) {
      if (!underway.has(table.owner)) state.now.tables[channel] = table
    }
    if (strays.length > 0) save()
  }

  /** Whoever came next has the table when its host is gone. */
  async function handOver(channel: string, user: string): Promise<void> {
    const table = state.now.tables[channel]
    const [next] = occupants.get(channel) ?? []
    if (table?.owner !== user || !next || whereIs(occupants, user) === channel) return
    table.owner = next
    save()
    await rest
      .post(`/channels/${channel}/messages`, {
        content: `🎲 <@${next}> runs this table now — the buttons above work for you.`,
        allowed_mentions: only(next),
      })
      .catch(() => {})
  }

  return {
    occupants,
    tableName,
    handleInteraction: (interaction: unknown) =>
      handleInteraction({ bot, state, save, now, renames }, interaction),

    /** Somebody came, left, went elsewhere or only muted themselves. */
    async onVoiceState(data: unknown): Promise<void> {
      const { guild_id: guild, user_id, channel_id, member } = record(data)
      if (guild !== guildId) return
      const [user, channel] = [text(user_id), text(channel_id) || null]
      const before = seat(occupants, user, channel)
      let back: string | null = null
      try {
        if (channel !== null && channel === state.now.channels.grab) {
          back = await grab(user, member)
        }
      } finally {
        if (before !== null && before !== channel && before !== back) await handOver(before, user)
        await tidy()
      }
    },

    /** The whole server, on every new line. During an outage it comes without its channels and says nothing. */
    async onGuildCreate(data: unknown): Promise<void> {
      const { id, unavailable, channels, voice_states, members } = record(data)
      if (id !== guildId || unavailable === true || !Array.isArray(channels)) return
      occupants.clear()
      for (const state of list(voice_states).map(record)) {
        seat(occupants, text(state.user_id), text(state.channel_id) || null)
      }
      const there = new Set(channels.map((channel) => text(record(channel).id)))
      for (const [channel, { owner }] of Object.entries(state.now.tables)) {
        if (!there.has(channel) && !underway.has(owner)) forget(channel)
      }
      adopt(channels)
      undeleted.clear()
      await tidy()
      const waiting = [...(occupants.get(state.now.channels.grab ?? '') ?? [])]
      for (const [channel, { owner }] of Object.entries(state.now.tables)) {
        if (!waiting.includes(owner)) await handOver(channel, owner)
      }
      for (const user of waiting) {
        const member = list(members).find((each) => record(record(each).user).id === user)
        await grab(user, member).catch((fault) =>
          log(`  Discord: couldn't make somebody a table: ${reasonOf(fault)}`),
        )
      }
    },

    /** Somebody deleted a channel by hand. Its host would otherwise be sent back to it for good. */
    onChannelDelete(data: unknown): void {
      const id = text(record(data).id)
      if (state.now.tables[id]) forget(id)
    },
  }
}

const MEMBERS_ONLY = CATEGORIES.find(({ key }) => key === 'voice')?.overwrites ?? []

const HOST_AT_TABLE = bits('VIEW_CHANNEL', 'CONNECT')

/** It must see and manage what it makes, though the category is hidden from it like from everybody. */
const BOT_AT_TABLE = bits(
  'VIEW_CHANNEL',
  'CONNECT',
  'SEND_MESSAGES',
  'READ_MESSAGE_HISTORY',
  'EMBED_LINKS',
  'MANAGE_CHANNELS',
  'MOVE_MEMBERS',
)

function displayName(member: unknown): string {
  const { nick, user } = record(member)
  const { global_name, username } = record(user)
  return text(nick) || text(global_name) || text(username)
}

/** What a table is called until its host thinks of something better. */
export function tableName(name: string): string {
  const shown = cutText(name.replace(/\s+/g, ' ').trim(), MAX_NAME)
  return !shown || refuseName(shown, 'That name') ? 'A New Game' : `${shown}'s Game`
}
