// Two rights as two buttons: a copy of all that the account holds, and an end to it.
import { CANONICAL, PLAY_ADDRESS } from '../../../ground/hosts/hosts.ts'
import type { JsonRoutes } from '../../../ground/http/json-routes.ts'
import { trimmed, typedText } from '../../../ground/input/read.ts'
import type { ServiceRefusal } from '../../../protocol/index.ts'
import type { Account, Auth } from '../account.ts'
import type { Frame } from '../frame.ts'
import { deleted } from '../letters.ts'
import { full } from '../postal-address.ts'
import { isOwner, readOwnerEmail } from '../staff/permissions.ts'
import { notProven } from './form.ts'

const WRONG_PASSWORD: ServiceRefusal = { status: 403, error: 'That isn’t your password.' }

export function mountYourData(
  routes: JsonRoutes<Account>,
  frame: Frame,
  auth: Pick<Auth, 'stopRenewal'>,
): void {
  const { accounts } = frame

  routes.post('/api/auth/export', { who: 'member' }, (_, { account, response }) => {
    const name = `quorvell-${account.username}.json`
    response.set('Content-Disposition', `attachment; filename="${name}"`)
    response.type('json').send(JSON.stringify(copyOf(account), null, 2))
    return {}
  })

  routes.post('/api/auth/delete', { who: 'member' }, async (payload, sender) => {
    const { request, response, from } = sender
    if (isOwner(sender.account, readOwnerEmail())) {
      return { error: 'This account owns the server, so it can’t be deleted from here.' }
    }
    const typed = typedText(payload.password)
    const proof = await frame.provePassword(sender.account, typed, 'delete', from)
    if (!proof.account) return notProven(proof.wait, 'minutes', WRONG_PASSWORD)
    const { account } = proof
    const { id, username } = account
    if (trimmed(payload.confirm) !== username) {
      return { error: `Type your username, ${username}, to confirm.` }
    }
    const refusal = await auth.stopRenewal(account)
    if (refusal) return { status: 502, error: refusal }
    frame.endSessions(id)
    await accounts.remove(id)
    frame.signOut(request, response)
    frame.post(deleted(account))
    return { ok: true }
  })
}

/** Everything about the person, and nothing that would open their account to whoever finds the file. */
function copyOf(account: Account) {
  const { terms, discord, devices } = account
  const iso = (at: number) => new Date(at).toISOString()
  return {
    exportedAt: new Date().toISOString(),
    about: `Everything your Quorvell account holds. Forum posts are public and are on ${CANONICAL && PLAY_ADDRESS}/community under your name.`,
    account: {
      username: account.username,
      email: account.email,
      emailVerified: account.emailVerified,
      createdAt: account.createdAt,
      tier: account.tier,
      subscription: account.subscription ?? null,
      owns: account.owns ?? [],
      terms: terms && { version: terms.version, acceptedAt: terms.acceptedAt },
      marketingOptIn: account.marketingOptIn,
      address: full(account),
      discord: discord ? { username: discord.username, linkedAt: discord.linkedAt } : null,
      trustedDevices: (devices ?? []).map(({ label, firstSeen, lastSeen }) => ({
        label,
        firstSeen: iso(firstSeen),
        lastSeen: iso(lastSeen),
      })),
    },
  }
}
