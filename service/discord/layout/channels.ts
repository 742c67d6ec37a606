// The server's categories and channels, and who may see and say what in each. Whoever only just came reads what
// stands under START HERE; the rules' button opens the rest.
import { CANONICAL, PLAY_ADDRESS } from '../../../ground/hosts/hosts.ts'
import type { PermissionName } from './permissions.ts'
import { PAID, type RoleKey, STAFF } from './roles.ts'

/** Of several for one role, the later one wins. */
export interface Access {
  role: RoleKey | 'everyone'
  allow?: readonly PermissionName[]
  deny?: readonly PermissionName[]
}

/** Discord's numbers for the kinds of channels. */
export const TEXT = 0
export const VOICE = 2
export const CATEGORY = 4
export const FORUM = 15

export interface Channel {
  key: string
  name: string
  /** Text when left out. */
  type?: number
  topic?: string
  /** Of a forum's posts: a name and an emoji. */
  tags?: readonly (readonly [name: string, emoji: string])[]
  /** Its category's when left out. */
  overwrites?: readonly Access[]
}

export interface Category {
  key: string
  name: string
  overwrites: readonly Access[]
  channels: readonly Channel[]
}

const READ = ['VIEW_CHANNEL', 'READ_MESSAGE_HISTORY'] as const
const TALK = [
  'SEND_MESSAGES',
  'CREATE_PUBLIC_THREADS',
  'SEND_MESSAGES_IN_THREADS',
  'ADD_REACTIONS',
] as const

/** A service without a name of its own has no address to print. */
const BOARD = CANONICAL ? `${PLAY_ADDRESS}/community/shop-requests` : 'the Quorvell forums'

const hidden: Access = { role: 'everyone', deny: ['VIEW_CHANNEL'] }
const staffReads = STAFF.map((role): Access => ({ role, allow: READ }))

const readOnlyForAll: readonly Access[] = [
  { role: 'everyone', allow: READ, deny: TALK },
  { role: 'admin', allow: ['SEND_MESSAGES'] },
]
const membersOnly: readonly Access[] = [hidden, { role: 'member', allow: READ }, ...staffReads]
const staffOnly: readonly Access[] = [
  hidden,
  ...STAFF.map((role): Access => ({ role, allow: [...READ, ...TALK] })),
]
/** An allow for one of a person's roles beats a deny for another: a member sees this with a paid role alone. */
const supportersOnly: readonly Access[] = [
  hidden,
  { role: 'member', deny: ['VIEW_CHANNEL'] },
  ...PAID.map((role): Access => ({ role, allow: [...READ, ...TALK] })),
  ...staffReads,
]

export const CATEGORIES: readonly Category[] = [
  {
    key: 'start',
    name: '📌 START HERE',
    overwrites: readOnlyForAll,
    channels: [
      { key: 'welcome', name: '👋┃welcome', topic: 'Welcome to Quorvell! Start here.' },
      {
        key: 'rules',
        name: '📜┃rules',
        topic: 'Read these, then press the button to unlock the server.',
      },
      {
        key: 'roles',
        name: '🏷\uFE0F┃roles-and-tiers',
        topic: 'Your Quorvell membership, as a role here.',
      },
    ],
  },
  {
    key: 'news',
    name: '📣 NEWS',
    overwrites: [...membersOnly, { role: 'member', deny: TALK }, { role: 'admin', allow: TALK }],
    channels: [
      {
        key: 'announcements',
        name: '📣┃announcements',
        topic: 'Updates, new features and news from the team.',
      },
      {
        key: 'requests',
        name: '💡┃shop-requests',
        topic: `Vote on what gets added next at ${BOARD} — the most-voted requests are looked at first.`,
      },
    ],
  },
  {
    key: 'community',
    name: '💬 COMMUNITY',
    overwrites: membersOnly,
    channels: [
      {
        key: 'general',
        name: '💬┃general',
        topic: 'Anything Quorvell, or tabletop in general. Be kind.',
      },
      {
        key: 'lfg',
        name: '🎲┃looking-for-group',
        type: FORUM,
        topic:
          'One post per group. Say the game system, your time zone, when you play, and how many you need.',
        tags: [
          ['Need players', '🙋'],
          ['Need a GM', '🧙'],
          ['One-shot', '🎯'],
          ['Campaign', '📚'],
          ['New players welcome', '🌱'],
        ],
      },
      { key: 'help', name: '🧭┃help', topic: 'How do I…? Something not working? Ask here.' },
      {
        key: 'homebrew',
        name: '🛠\uFE0F┃homebrew',
        topic: 'Game systems, rules and content you are making.',
      },
      {
        key: 'art',
        name: '🗺\uFE0F┃maps-and-art',
        topic: 'Show off your maps, tokens and art (your own, or credited).',
      },
      {
        key: 'supporters',
        name: '✨┃supporters',
        topic: 'A corner for members on Pro and up. Thank you for keeping the lights on.',
        overwrites: supportersOnly,
      },
    ],
  },
  {
    key: 'languages',
    name: '🌍 LANGUAGES',
    overwrites: membersOnly,
    channels: [
      { key: 'es', name: '🇪🇸┃español', topic: 'Hablamos español.' },
      { key: 'fr', name: '🇫🇷┃français', topic: 'On parle français.' },
      { key: 'de', name: '🇩🇪┃deutsch', topic: 'Wir sprechen Deutsch.' },
      { key: 'pt', name: '🇧🇷┃português', topic: 'Falamos português.' },
      { key: 'it', name: '🇮🇹┃italiano', topic: 'Parliamo italiano.' },
      { key: 'ja', name: '🇯🇵┃日本語', topic: '日本語で話しましょう。' },
    ],
  },
  {
    key: 'voice',
    name: '🔊 VOICE',
    overwrites: membersOnly,
    channels: [
      { key: 'tavern', name: '🍺 The Tavern', type: VOICE },
      // Nobody stays in it: whoever joins is given a table of their own.
      { key: 'grab', name: '➕ Grab a Table', type: VOICE },
    ],
  },
  {
    key: 'staff',
    name: '🛡\uFE0F STAFF',
    overwrites: staffOnly,
    channels: [
      {
        key: 'staff',
        name: '🛡\uFE0F┃staff',
        topic: 'Team only. Talk about anything the community should not see.',
      },
      {
        key: 'modlog',
        name: '📋┃mod-log',
        topic: 'What was done and why: timeouts, bans, removed posts.',
      },
    ],
  },
]

/** Channels that the bot once made. It deletes them by the ids that it noted, never by their names. */
export const RETIRED = ['table1', 'table2'] as const
