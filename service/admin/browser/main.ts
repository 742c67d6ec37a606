// The operator's desk. It asks who is here, opens what they were given the right to see, and draws it. Every rule about
// who may do what is the server's: what is hidden here only spares a request.

import { part } from '../../../ground/browser/elements.ts'
import { post, read } from '../../../ground/browser/requests.ts'
import type { DeskVisitor } from '../../../protocol/admin.ts'
import type { ServiceRefusal } from '../../../protocol/service.ts'
import { drawAccounts } from './account-table.ts'
import type { Desk } from './desk.ts'
import { drawDiscord } from './discord-panel.ts'
import { drawGames, watchGames } from './game-list.ts'
import { drawMarketing } from './marketing-link.ts'
import { oneAtATime } from './one-at-a-time.ts'
import { refreshShop } from './shop.ts'
import { drawCommunity } from './shop-requests.ts'
import { showSignIn } from './sign-in.ts'
import { problem } from './tell.ts'
import { openTerminal } from './terminal.ts'

async function load(): Promise<void> {
  const me = await read('/admin/api/me')
  if ('error' in me) return problem(me.error)
  problem('')
  part('who', HTMLElement).textContent = whoLine(me)
  if (!me.accountsOn) return
  if (!me.signedIn) return showSignIn(load)
  if (!me.admin) {
    part('no-access', HTMLElement).hidden = false
    return
  }
  part('desk', HTMLElement).hidden = false
  openTerminal(drawAll)
  watchGames()
  await refresh()
}

function whoLine(me: DeskVisitor): string {
  if (!me.accountsOn) {
    return 'Accounts are switched off on this server, so there is nothing to administer.'
  }
  if (!me.signedIn) return 'Sign in with your admin account.'
  const who = `Signed in as ${me.username}.`
  if (!me.admin) return who
  if (me.owner) return `${who} You own this server.`
  return `${who} You have: ${me.permissions.join(', ') || 'nothing yet'}.`
}

/** Answers why it couldn’t, if it couldn’t; then everything stays as it was. */
const drawAll = oneAtATime(async (): Promise<ServiceRefusal | undefined> => {
  const summary = await read('/admin/api/summary')
  if (!('accounts' in summary)) return summary
  const desk = { summary, refresh }
  draw(desk)
  drawMarketing(summary)
  await refreshShop(desk)
  drawCommunity(summary)
  drawDiscord(summary)
})

function draw(desk: Desk): void {
  drawAccounts(desk)
  drawGames(desk.summary)
}

async function refresh(): Promise<void> {
  const refusal = await drawAll()
  problem(refusal?.error)
}

part('sign-out', HTMLButtonElement).addEventListener('click', async () => {
  await post('/api/auth/logout', {})
  location.reload()
})
load()
