// The four messages that the bot posts once, and edits in place at every setup.
import type {
  APIActionRowComponent,
  APIButtonComponent,
  APIButtonComponentWithURL,
  APIEmbed,
} from 'discord-api-types/v10'
import { CANONICAL } from '../../../ground/hosts/hosts.ts'
import { CATEGORIES } from './channels.ts'
import { ROLES } from './roles.ts'

export const MESSAGE_KEYS = ['welcome', 'rules', 'roles', 'faq'] as const
export type MessageKey = (typeof MESSAGE_KEYS)[number]

export interface Message {
  embeds: APIEmbed[]
  components: APIActionRowComponent<APIButtonComponent>[]
}

/** The channel that each stands in. */
export const MESSAGE_CHANNELS: Readonly<Record<MessageKey, string>> = {
  welcome: 'welcome',
  rules: 'rules',
  roles: 'roles',
  faq: 'help',
}
export const PINNED: readonly MessageKey[] = ['faq']

/** What the button under the rules says when it is pressed. */
export const AGREE = 'rules:agree'

export const GOLD = 0xd4a932
const BLURPLE = 0x5865f2
const GUIDELINES = 'https://discord.com/guidelines'

export interface MessageLinks {
  /** The address that this service was given. */
  site: string
  /** Of the Discord server; empty when nobody is to be invited. */
  invite?: string
}

export function messages({ site, invite = '' }: MessageLinks): Record<MessageKey, Message> {
  // The shop and the forum are the public service's own, whatever address this one was given.
  const home = CANONICAL || site
  const host = home.replace(/^https?:\/\//, '')
  return {
    welcome: {
      embeds: [
        {
          title: '🎲 Welcome to Quorvell!',
          color: GOLD,
          description: lines(
            'Quorvell is a virtual tabletop for any game system: maps with fog of war, character sheets that do the arithmetic, and dice that everybody sees.',
            '',
            `**1.** Read ${channel('rules')} and press the button there. It unlocks the rest of the server.`,
            `**2.** Connect your Quorvell account in ${channel('roles')}, so that your membership shows as a role here.`,
            `**3.** Say hi in ${channel('general')}, or find a table in ${channel('lfg')}.`,
            '',
            `New to Quorvell? [How it works](${site}/how-it-works) · [What makes it different](${site}/why-quorvell) · [The rules included](${site}/rules)`,
          ),
          footer: { text: `Quorvell · ${host}` },
        },
      ],
      components: row(
        link('Play', `${site}/`, '🎲'),
        link('Shop', `${home}/shop`, '🛒'),
        link('Forums', `${home}/community/`, '💬'),
        ...(invite ? [link('Invite a friend', invite, '💌')] : []),
      ),
    },
    rules: {
      embeds: [{ title: '📜 The rules', color: GOLD, description: RULES }],
      components: row(
        {
          type: 2,
          style: 3,
          label: 'I’ve read the rules — let me in',
          custom_id: AGREE,
          emoji: { name: '✅' },
        },
        link('Discord guidelines', GUIDELINES),
      ),
    },
    roles: {
      embeds: [
        {
          title: '🏷\uFE0F Your membership, as a role',
          color: BLURPLE,
          description: lines(
            'Connect your Quorvell account and your membership shows here as a role. When your membership changes, the role changes by itself.',
            '',
            MEMBERSHIPS,
            '',
            `Pro and up also open ${channel('supporters')}.`,
            '',
            `Of your Discord account we keep the name and the number, and nothing else. You can disconnect at any time: open the [forums](${home}/community/) and press **Disconnect** beside “Connected as”.`,
          ),
        },
      ],
      components: row(
        link('Connect my Quorvell account', `${site}/discord/connect`, '🔗'),
        link('What each membership includes', `${site}/membership`, '📖'),
      ),
    },
    faq: {
      embeds: [
        {
          title: '❓ Quick answers',
          color: GOLD,
          fields: [
            answer(
              'Do I have to install anything to play?',
              'No. Open your GM’s link in any browser, pick a name and sit down. The app is only for hosting.',
            ),
            answer(
              'Is it free?',
              'Joining a game is always free. A free account hosts 3 saved games with 4 players each, and a membership makes your tables bigger.',
            ),
            answer(
              'How do I run a game?',
              `Install the app from ${site}/download, pick a game or start a new one, and press **Host Game**.`,
            ),
            answer(
              'How do my friends join?',
              `Press **Share** in the app and send them the six-character code. They open ${host}/g/ followed by the code. Nobody has to touch a router.`,
            ),
            answer(
              'Windows says that it protected my PC. What now?',
              'Press **More info**, then **Run anyway**. Our installer isn’t code-signed yet, and Windows warns about every program that isn’t. If your browser says that the file isn’t commonly downloaded, choose **Keep** first.',
            ),
            answer(
              'Can you add a certain book or module to the shop?',
              `Ask for it in [Shop requests](${home}/community/shop-requests) on the forums, or vote for it if somebody already did. What gets the most votes is looked at first.`,
            ),
            answer(
              'I’m still stuck!',
              'Ask right here in this channel. Say what you pressed and what happened then. A screenshot helps.',
            ),
          ],
        },
      ],
      components: row(
        link('Full help & FAQ', `${site}/faq`, '📖'),
        link('How it works', `${site}/how-it-works`, '🧭'),
        link('Forums', `${home}/community/help`, '💬'),
      ),
    },
  }
}

const lines = (...all: string[]) => all.join('\n')

const answer = (name: string, value: string) => ({ name, value })

const row = (...components: APIButtonComponent[]): Message['components'] => [
  { type: 1, components },
]

function link(label: string, url: string, emoji?: string): APIButtonComponentWithURL {
  return { type: 2, style: 5, label, url, ...(emoji && { emoji: { name: emoji } }) }
}

/** As people see it in the list of channels. */
export function channel(key: string): string {
  const found = CATEGORIES.flatMap(({ channels }) => channels).find((each) => each.key === key)
  return `**#${found?.name}**`
}

function role(key: string): string {
  const [emoji = '', ...words] = (ROLES.find((each) => each.key === key)?.name ?? '').split(' ')
  return `${emoji} **${words.join(' ')}**`
}

const MEMBERSHIPS = ROLES.filter(({ tier }) => tier)
  .map(({ key }) => role(key))
  .reverse()
  .join(' · ')

const RULES = lines(
  '**1. Be kind.** No harassment, hate speech, slurs or personal attacks.',
  '**2. Keep it safe for work.** Anything else belongs only in a channel that is marked for it.',
  '**3. No piracy.** Don’t share copies of books or other paid content. Link to where it can be bought.',
  `**4. No spam, no ads.** That includes direct messages nobody asked for. Your own homebrew is welcome in ${channel('homebrew')}.`,
  '**5. Use the right channel.** The main channels are in English; every other language has a home under **LANGUAGES**.',
  '**6. Keep private things private.** Never post anybody else’s personal information.',
  '**7. Stop when a moderator asks you to.** If you disagree, take it calmly to an Admin.',
  '**8. Follow Discord’s Terms of Service and Community Guidelines.** They hold here too.',
  '',
  'Breaking them can bring a warning, a timeout or a ban, depending on how serious it is.',
  `Did you see something? Ping ${role('moderator')} or report the message.`,
)
