// The cloud saves on the web. A game never writes to them by itself: somebody who is signed in presses Save on the
// service's own page.
import { pipeline } from 'node:stream/promises'
import type { Express, Request, Response } from 'express'
import { rawBody } from '../../ground/http/bodies.ts'
import { jsonRoutes, refuseWith, SIGN_IN_FIRST } from '../../ground/http/json-routes.ts'
import { fromThisSite } from '../../ground/http/same-site.ts'
import { text } from '../../ground/input/read.ts'
import { Turns } from '../../ground/limits/turns.ts'
import type { Accounts } from '../../play/core.ts'
import { type Cloud, MAX_FILE } from './cloud.ts'
import { mountCloudPage } from './page.ts'

/** The largest backup, with a backslash at every fourth sign or so. */
const MAX_BODY = MAX_FILE * 1.25
const AT_ONCE = [1, 2, 3, 4]

export function mountCloud(
  app: Express,
  auth: Pick<Accounts, 'enabled' | 'accountFromRequest'>,
  cloud: Cloud,
): void {
  mountCloudPage(app)
  const routes = jsonRoutes(app, (request) => auth.accountFromRequest(request))

  routes.get('/api/cloud', { who: 'anyone' }, ({ account }) => {
    if (account) {
      const { username, tier } = account
      return { ok: true, username, tier, ...cloud.list(account) }
    }
    const error = 'Sign in to see your cloud saves.'
    return { status: 401, error, accountsOn: auth.enabled }
  })

  routes.post('/api/cloud/delete', { who: 'member', maxBody: 1024 }, ({ id }, { account }) =>
    cloud.remove(account.id, text(id)),
  )

  /**
   * Of an account's games a few are taken in at once, so that nobody fills the memory. One after the other, the next
   * would break off while the first comes over a slow line.
   */
  const sending = new Turns()

  app.post('/api/cloud/save', fromThisSite, async (request, response) => {
    response.set('Cache-Control', 'no-store')
    const sender = auth.accountFromRequest(request)
    if (!sender) return refuseWith(response, SIGN_IN_FIRST)
    const refusal = cloud.refusalFor(sender)
    if (refusal) return refuseWith(response, refusal)
    const free = AT_ONCE.find((place) => sending.isFree(`${sender.id} ${place}`)) ?? 1
    const saved = await sending.take(`${sender.id} ${free}`, async () => {
      if (response.destroyed) return SIGN_IN_FIRST
      await takeIn(request, response)
      const account = auth.accountFromRequest(request)
      return account ? cloud.save(account, request.body) : SIGN_IN_FIRST
    })
    if ('error' in saved) refuseWith(response, saved)
    else response.json(saved)
  })

  /** A save is proved to be whole before it leaves, which takes a while. Nobody has two of them done at once. */
  const proving = new Turns()

  app.get('/api/cloud/file/:id', async (request, response) => {
    response.set('Cache-Control', 'no-store')
    const account = auth.accountFromRequest(request)
    if (!account) return refuseWith(response, SIGN_IN_FIRST)
    const save = await proving.take(account.id, async () =>
      // Whoever has gone away meanwhile holds up nobody.
      response.destroyed ? null : cloud.read(account.id, request.params.id),
    )
    if (!save) return refuseWith(response, { status: 404, error: 'That save isn’t there.' })
    response.set({
      'Content-Type': 'application/json',
      'Content-Disposition': `attachment; filename="${fileName(save.name)}"`,
    })
    // Whoever leaves before the end does no harm, and whatever else breaks it off, their browser says so.
    await pipeline(save.text, response).catch(() => {})
  })
}

const parser = rawBody(MAX_BODY)

/** Once it is clear who sends it: a body may be large. */
function takeIn(request: Request, response: Response): Promise<void> {
  return new Promise((done, fail) => {
    parser(request, response, (fault: unknown) => (fault ? fail(fault) : done()))
  })
}

/** What the game's own restore takes. */
function fileName(name: string): string {
  const plain = name.replace(/[^A-Za-z0-9 _-]/g, '').trim()
  return `${plain || 'game'}.quorvell.json`
}
