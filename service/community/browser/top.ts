// Over every screen: who is reading, and the way to the community's Discord server.

import { button } from '../../../ground/browser/button.ts'
import { type Child, make } from '../../../ground/browser/elements.ts'
import { leadingBack } from '../../../ground/browser/leading-back.ts'
import { post } from '../../../ground/browser/requests.ts'
import { toast } from '../../../ground/browser/toast.ts'
import type { ForumFront } from '../../../protocol/forum.ts'
import { type Forum, PLAY } from './page.ts'
import { sign } from './sign.ts'

export function whoLine({ accountsOn, me, staff }: ForumFront): Child[] {
  if (!accountsOn) return ['This server has no accounts, so the forums are read-only here.']
  if (me) return [`Signed in as ${me.username}`, staff && ' · Team']
  return ['Reading is open to everybody. ', signInLink(), ' to post and vote.']
}

export const signInLink = () => make('a', { href: leadingBack(`${PLAY}/`) }, 'Sign in')

export function discordCard(forum: Forum): Child {
  const { discord, signedIn } = forum.info
  if (!discord?.invite) return null
  const { invite, connect, linked } = discord
  const join = {
    href: invite,
    target: '_blank',
    rel: 'noopener',
    class: 'button',
    'data-look': 'discord',
  }
  return make(
    'aside',
    { class: 'discord-card', 'aria-label': 'Discord', 'data-id': 'discord' },
    make(
      'p',
      {},
      make('b', {}, sign('💬'), ' Come hang out on our Discord. '),
      'Find a group, get help fast, and see what the community is voting for.',
    ),
    make('a', join, 'Join the Discord'),
    signedIn && connect && (linked ? linkedAs(linked, forum) : connectLink(connect)),
  )
}

function connectLink(address: string): Child {
  const title = 'Links your Discord account so your Quorvell membership shows as a role there.'
  const attributes = { href: address, class: 'button', 'data-look': 'quiet', title }
  return make('a', attributes, 'Connect Discord for your role')
}

function linkedAs(name: string, { refresh }: Forum): Child {
  async function disconnect(): Promise<void> {
    const answer = await post('/api/discord/unlink', {})
    if ('error' in answer) toast(answer.error)
    else await refresh()
  }
  const words = `Connected as ${name} — your membership role follows you.`
  return make(
    'div',
    { class: 'linked' },
    make('p', {}, words),
    button('quiet', 'Disconnect', disconnect),
  )
}
