// One page for every address of the game: it works out from its own address whether it is a game, a join code
// or an account page.
import { existsSync } from 'node:fs'
import type { ServerResponse } from 'node:http'
import { join } from 'node:path'
import express, { type Express, type Response } from 'express'
import { loosenOpener } from '../../ground/http/security-headers.ts'
import { GAME_ID_PATTERN } from '../../protocol/index.ts'
import { validCode } from '../../protocol/relay/code.ts'

export const ACCOUNT_PAGES = ['/sign-up', '/sign-in', '/forgotten-password']

/** Old spellings, and those that people guess. */
const ACCOUNT_ALIASES: Record<string, string> = {
  '/signup': '/sign-up',
  '/signin': '/sign-in',
  '/login': '/sign-in',
  '/register': '/sign-up',
  '/forgot': '/forgotten-password',
  '/forgot-password': '/forgotten-password',
  '/reset-password': '/forgotten-password',
}

export function mountPagesOfTheGame(app: Express, webDir: string): void {
  const send = (response: Response) => {
    setPageHeaders(response)
    response.sendFile('index.html', { root: webDir })
  }

  app.get('/game/:id', (request, response, next) => {
    if (GAME_ID_PATTERN.test(request.params.id.toLowerCase())) send(response)
    else next()
  })
  app.get('/g/:code', (request, response, next) => {
    if (validCode(request.params.code.toUpperCase())) send(response)
    else next()
  })
  app.get(ACCOUNT_PAGES, (_request, response) => {
    if (existsSync(join(webDir, 'index.html'))) send(response)
    else response.status(500).end()
  })
  for (const [alias, page] of Object.entries(ACCOUNT_ALIASES)) {
    app.get(alias, ({ originalUrl }, response) => {
      const query = originalUrl.indexOf('?')
      response.redirect(302, query < 0 ? page : page + originalUrl.slice(query))
    })
  }
  // What the build names by its content never changes; the page that names them does.
  app.use('/assets', express.static(join(webDir, 'assets'), { immutable: true, maxAge: '1y' }))
  app.use(
    express.static(webDir, {
      cacheControl: false,
      setHeaders: (response, file) => {
        if (file.endsWith('index.html')) setPageHeaders(response)
        else response.setHeader('Cache-Control', 'no-cache')
      },
    }),
  )
}

function setPageHeaders(response: ServerResponse): void {
  response.setHeader('Cache-Control', 'no-store')
  // It hands games to the service's cloud page, which is another site's for whoever hosts at home.
  loosenOpener(response, 'same-origin-allow-popups')
}

/** Reached only when there is no page to serve. */
export function mountNotBuilt(app: Express): void {
  app.get('/', (_request, response) => {
    response
      .status(503)
      .type('text')
      .send(
        'Quorvell is running, but the player page has not been built yet.\n\nRun "npm start" on the host computer, then refresh this page.',
      )
  })
}
