// The forum as its visitors reach it. Who asks, whether they may write and how often is decided in this room's routes;
// what that does, the store decides.
import type { Express, Response } from 'express'
import { jsonRoutes } from '../../ground/http/json-routes.ts'
import type { Account } from '../accounts/account.ts'
import { serveScript } from '../page-frame/page-files.ts'
import { BOARDS } from './boards.ts'
import type { Where } from './head.ts'
import { forumPage } from './page.ts'
import type { CommunityAuth, CommunityParts } from './parts.ts'
import { mountPictures } from './picture-routes.ts'
import { makePictures } from './pictures.ts'
import { mountReading } from './reading.ts'
import { mountWriting } from './writing.ts'

export function mountCommunity(app: Express, auth: CommunityAuth, parts: CommunityParts): void {
  const { community, audit } = parts
  const routes = jsonRoutes<Account>(app, (request) => auth.accountFromRequest(request))
  mountReading(routes, auth, parts)
  mountWriting(routes, parts)
  const pictures = makePictures(community.dir)
  mountPictures(app, routes, { auth, community, audit, pictures })

  // Without accounts there is nothing to hook into, and the forum is mounted all the same.
  auth.accounts?.onRemove(async ({ id }) => {
    // First, because only the profile knows the pictures' names.
    const { avatar, banner } = community.profile(id)
    try {
      await pictures.drop(avatar)
      await pictures.drop(banner)
    } finally {
      // Runs even when a picture can't be dropped, so a failing file doesn't keep the forum from
      // forgetting the account. The error still reaches whoever removed it.
      await community.forget(id)
    }
  })

  serveScript(app, '/community.js', 'community')
  app.get('/community', (_request, response) => sendPage(response))
  app.get('/community/:slug', ({ params }, response, next) => {
    // Matched by slug, not by the board's key. Anything else is handed on, so an unknown name ends
    // as a 404.
    const board = BOARDS.find(({ slug }) => slug === params.slug)
    if (board) sendPage(response, { board })
    else next()
  })
  // Hidden threads get a page too, since nobody's rights are checked here; what it may show is
  // left to `forumPage`.
  app.get('/community/t/:id', ({ params }, response, next) => {
    const thread = community.thread(params.id)
    if (thread) sendPage(response, { thread })
    else next()
  })
}

function sendPage(response: Response, where?: Where): void {
  // `no-cache` lets a browser keep the page, but it has to ask again before each use.
  response.set('Cache-Control', 'no-cache').type('html').send(forumPage(where).html)
}
