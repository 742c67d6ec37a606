import { button } from '../../../ground/browser/button.ts'
import { counted } from '../../../ground/browser/counted.ts'
import { dateAndTimeOf } from '../../../ground/browser/dates.ts'
import { type Child, fill, make, part } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import { said, say } from '../../../ground/browser/say.ts'
import type { DeskSummary, DiscordStatus } from '../../../protocol/admin.ts'

const NO_BOT =
  'The bot isn’t connected yet. Follow DISCORD-SETUP.md to create it and put its details in discord.json beside the accounts — then restart and come back here.'

/** The server is being built. What comes of it is told in the panel as it stands. */
let isWorking = false

export function drawDiscord({ discord }: DeskSummary): void {
  part('discord', HTMLElement).hidden = !discord
  if (!discord || isWorking) return
  fill(part('bot', HTMLElement), ...(discord.bot ? connected(discord) : [warning(NO_BOT)]))
}

const warning = (words: string) => make('p', { class: 'warning' }, words)

function connected(discord: DiscordStatus): Child[] {
  const { linking, buttons, setUp, addBotUrl, interactionsUrl, redirectUri } = discord
  const invite = { href: addBotUrl, target: '_blank', rel: 'noopener' }
  return [
    make('p', {}, stateOf(discord)),
    !linking && warning('Connect Discord (tier roles) needs the client secret in discord.json.'),
    !buttons && warning('The rules button needs the public key in discord.json.'),
    addBotUrl &&
      !setUp &&
      make('p', {}, make('a', invite, 'Add the bot to the server (opens Discord)')),
    make('p', {}, `Interactions endpoint URL: ${interactionsUrl}`),
    make('p', {}, `OAuth2 redirect: ${redirectUri}`),
    ...setup(setUp),
  ]
}

function stateOf({ setUp, setupAt, linked }: DiscordStatus): string {
  if (!setUp)
    return 'Connected, not set up yet. Press the button to make the roles, channels and messages.'
  const when = setupAt ? dateAndTimeOf(setupAt) : ''
  return `Set up ${when}. ${counted(linked, 'account')} connected.`
}

function setup(setUp: boolean): Child[] {
  const note = said()
  async function run(): Promise<void> {
    press.disabled = isWorking = true
    say(note, 'Working…')
    const answer = await post('/admin/api/discord/setup', {})
    press.disabled = isWorking = false
    if ('error' in answer) return say(note, answer.error, 'bad')
    const { done, warnings } = answer
    say(note, [...done, ...warnings.map((each) => `⚠ ${each}`)].join(' '))
  }
  const press = button('plain', `${setUp ? 'Repair' : 'Set up'} the Discord server`, run)
  return [make('div', { class: 'act' }, press), note]
}
