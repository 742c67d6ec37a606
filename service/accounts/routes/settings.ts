// What a page asks of the accounts, and what their owners change about themselves.
import type { JsonRoutes } from '../../../ground/http/json-routes.ts'
import { typedText } from '../../../ground/input/read.ts'
import { TIERS } from '../../../ground/tiers.ts'
import type { AccountConfig } from '../../../protocol/index.ts'
import { copyright } from '../../page-frame/brand.ts'
import { provider } from '../../payments/mode.ts'
import type { Account, Auth } from '../account.ts'
import type { Frame } from '../frame.ts'
import type { Mode } from '../mode.ts'
import { PASSWORD_MAX, PASSWORD_MIN } from '../passwords/policy.ts'
import { clean, full, has, summary } from '../postal-address.ts'
import { publicAccount } from '../public-account.ts'
import { TERMS_VERSION } from '../terms-version.ts'
import { notProven, signedIn } from './form.ts'

/** Answered with accounts off too. */
export function mountConfig(routes: JsonRoutes<Account>, mode: Mode, { botCheck }: Frame): void {
  routes.get(
    '/api/auth/config',
    { who: 'anyone' },
    (): AccountConfig => ({
      enabled: mode !== 'off',
      mode,
      persistent: mode === 'on',
      passwordMin: PASSWORD_MIN,
      passwordMax: PASSWORD_MAX,
      tiers: TIERS,
      ...(provider() !== 'none' && { selling: true }),
      termsVersion: TERMS_VERSION,
      captchaSiteKey: botCheck?.siteKey ?? null,
      copyright: copyright(),
    }),
  )
}

export function mountSettings(
  routes: JsonRoutes<Account>,
  frame: Frame,
  auth: Pick<Auth, 'lendableOwnedBy'>,
): void {
  const { accounts } = frame

  routes.get('/api/auth/me', { who: 'anyone' }, ({ account, response }) => {
    if (account) return signedIn(account)
    response.status(401)
    return { account: null }
  })

  routes.get('/api/auth/owns', { who: 'member' }, ({ account }) => ({
    owns: auth.lendableOwnedBy(account),
  }))

  routes.post('/api/auth/marketing', { who: 'member' }, async ({ optIn }, { account }) => {
    const changed = await accounts.update(account.id, {
      marketingOptIn: optIn === true,
      marketingUpdatedAt: new Date().toISOString(),
    })
    return { ok: true, account: publicAccount(changed ?? account) }
  })

  routes.post('/api/auth/terms', { who: 'member' }, async ({ accept }, { account }) => {
    if (accept !== true) return { error: 'Nothing to record.' }
    const terms = { version: TERMS_VERSION, acceptedAt: new Date().toISOString() }
    const changed = await accounts.update(account.id, { terms })
    return { ok: true, account: publicAccount(changed ?? account) }
  })

  routes.post('/api/auth/address', { who: 'member' }, async (payload, { account }) => {
    const given = clean(payload.address)
    if ('error' in given) return given
    await accounts.update(account.id, given)
    return { ok: true, hasAddress: has(given), where: summary(given) ?? '' }
  })

  routes.post('/api/auth/address/remove', { who: 'member' }, async (_, { account }) => {
    const nothing = { address: null }
    await accounts.update(account.id, nothing)
    return { ok: true, hasAddress: has(nothing) }
  })

  routes.post('/api/auth/email', { who: 'member' }, (payload, { account, from }) =>
    forPassword(account, payload.password, 'email', from, ({ email }) => ({ email })),
  )

  routes.post('/api/auth/address/view', { who: 'member' }, (payload, { account, from }) =>
    forPassword(account, payload.password, 'address', from, (owner) => ({ address: full(owner) })),
  )

  /** What only the account's own password shows again. */
  async function forPassword<T>(
    account: Account,
    password: unknown,
    guarded: 'email' | 'address',
    from: string,
    shown: (account: Account) => T,
  ) {
    const proof = await frame.provePassword(account, typedText(password), guarded, from)
    if (proof.account) return shown(proof.account)
    return notProven(proof.wait, 'seconds', {
      status: 403,
      error: 'That password doesn’t match.',
    })
  }
}
