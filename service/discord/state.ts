// What the bot made on the server, by the names of the layout, so that it finds its own again.
import { isRecord, record } from '../../ground/input/read.ts'
import { isFlag, isText, matching, membersFitting, shape } from '../../ground/input/shape.ts'
import { SealedFile } from '../../ground/secrets/sealed-file.ts'
import type { IsoTime } from '../../protocol/index.ts'
import { SNOWFLAKE } from './settings.ts'

/** A voice channel that somebody grabbed for their game. */
export interface Table {
  /** Who alone may use its buttons. */
  owner: string
  createdAt: IsoTime
  locked: boolean
}

type Ids = Record<string, string>

/** Every record is by a name of the layout, but for the tables. */
export interface DiscordState {
  /** Without it nobody has set the server up. */
  roles?: Ids
  /** A category's name has "cat:" before it. */
  channels: Ids
  messages: Ids
  /** A fingerprint of what each message last said. */
  messagePrints: Ids
  /** The bot itself, as a user. */
  botUserId?: string
  setupAt: IsoTime | null
  /** By the ids of their channels. */
  tables: Record<string, Table>
}

const isId = matching(SNOWFLAKE)
const isTable = shape<Table>({ owner: isId, createdAt: isText, locked: isFlag })

function read(held: unknown): DiscordState {
  const { roles, channels, messages, messagePrints, botUserId, setupAt, tables } = record(held)
  return {
    ...(isRecord(roles) && { roles: membersFitting(roles, isId) }),
    channels: membersFitting(channels, isId),
    messages: membersFitting(messages, isId),
    messagePrints: membersFitting(messagePrints, isText),
    ...(isId(botUserId) && { botUserId }),
    setupAt: isText(setupAt) ? setupAt : null,
    tables: membersFitting(tables, isTable),
  }
}

/** Each may be missing, but a file without any of them is something else's. */
const MEMBERS = ['roles', 'channels', 'messages', 'messagePrints', 'botUserId', 'setupAt', 'tables']

export interface StateFile {
  /** Ask for it anew after every wait: a setup replaces it. */
  readonly now: DiscordState
  replace(state: DiscordState): void
  /** After every change. */
  save(): void
}

/** Without a folder it lasts as long as the process. It holds no secret, so it is plain. */
export function openState(dir: string | null): StateFile {
  const file = new SealedFile({ dir, secrets: null }, 'discord-state.json', 'aside', {
    indent: 1,
    suffix: '.part',
    fits: (held) =>
      isRecord(held) && isRecord(held.channels ?? {}) && MEMBERS.some((member) => member in held),
  })
  let now = read(file.read())
  const save = () => file.write(now)
  return {
    get now() {
      return now
    },
    replace(state) {
      now = state
      save()
    },
    save,
  }
}
