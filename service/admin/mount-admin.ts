// The operator's desk: the only place where staff change accounts, gifts, prices and each other's rights. Every change
// writes a line into the log.
import type { Express } from 'express'
import { ADMIN_HOST, hostName } from '../../ground/hosts/hosts.ts'
import { jsonRoutes } from '../../ground/http/json-routes.ts'
import type { Account, Auth } from '../accounts/account.ts'
import { readOwnerEmail } from '../accounts/staff/permissions.ts'
import { serveScript } from '../page-frame/page-files.ts'
import { mountAccounts } from './account-routes.ts'
import type { Desk, DeskParts } from './desk.ts'
import { mountGifts } from './gifts.ts'
import { makeGuards } from './guards.ts'
import { mountLive } from './live-routes.ts'
import { mountMarketingList } from './marketing-list.ts'
import { adminPage } from './page.ts'
import { mountShopDesk } from './shop-routes.ts'
import { mountSummary } from './summary.ts'
import { mountSuspension } from './suspension.ts'

/** Does nothing where nobody can sign in. */
export function mountAdmin(app: Express, auth: Auth, parts: DeskParts): void {
  const { accounts } = auth
  if (!accounts) return
  const ownerEmail = readOwnerEmail()
  const guards = makeGuards(auth, ownerEmail)
  const routes = jsonRoutes<Account>(app, guards.adminOf)
  const desk: Desk = { ...parts, ...guards, auth, accounts, ownerEmail, routes }

  mountSummary(app, desk)
  mountAccounts(desk)
  mountSuspension(desk)
  mountGifts(desk)
  mountMarketingList(app, desk)
  mountShopDesk(desk)
  mountLive(desk)

  serveScript(app, '/admin/page.js', 'admin')
  app.get('/admin', (_request, response) => {
    response.set('Cache-Control', 'no-store').type('html').send(adminPage().html)
  })
  app.get('/', ({ headers }, response, next) => {
    if (ADMIN_HOST !== null && hostName(headers.host) === ADMIN_HOST) response.redirect('/admin')
    else next()
  })
}
