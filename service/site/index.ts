// The service's own website: everything by which people find the program and get it.
import { join } from 'node:path'
import { env } from 'node:process'
import type { Express, Response } from 'express'
import { PROGRAM_FOLDER } from '../../ground/files/program-folder.ts'
import { jsonRoutes } from '../../ground/http/json-routes.ts'
import type { Html } from '../../ground/pages/html.ts'
import { serveScript } from '../page-frame/page-files.ts'
import { mountCrawlers } from './crawlers.ts'
import { downloadPage } from './download/page.ts'
import { getPage } from './get/page.ts'
import { allBuilds, installerAddress } from './installers.ts'
import { membershipPage } from './membership-page.ts'
import { findPayload } from './payloads.ts'
import { preferred } from './platform.ts'
import { fromOldHosts, fromOtherHosts } from './redirects.ts'
import { updateAnswer } from './update.ts'

interface Options {
  /** Where installers are published, with the updates in its folder `payloads`. */
  dir?: string
}

/** Before all other pages of the service, because it also sends visitors on who came by another name of it. */
export function mountSite(
  app: Express,
  { dir = env.QUORVELL_DIST || join(PROGRAM_FOLDER, 'dist') }: Options = {},
): void {
  app.use(fromOldHosts, fromOtherHosts)

  app.get('/download', async (request, response) => {
    sendPage(response, await downloadPage(allBuilds(dir), request))
  })
  serveScript(app, '/download.js', 'site/download')
  app.get('/get', (request, response) => {
    const installer = preferred(allBuilds(dir), request)
    if (installer) sendPage(response, getPage(installer))
    else response.redirect('/download')
  })
  serveScript(app, '/get.js', 'site/get')
  app.get('/membership', (_request, response) => sendPage(response, membershipPage()))

  jsonRoutes(app, () => null).get('/api/version', { who: 'anyone' }, ({ request }) =>
    updateAnswer(dir, request),
  )
  mountFiles(app, dir)
  mountCrawlers(app)
}

/** A name in an address is only ever compared with those of the current files, and never becomes a path. */
function mountFiles(app: Express, dir: string): void {
  app.get('/download/payload/:name', ({ params }, response) => {
    const payload = findPayload(dir)
    if (payload?.name !== params.name) response.status(404).type('text').send('No such payload.')
    else
      response.type('application/octet-stream').sendFile(`payloads/${payload.name}`, { root: dir })
  })
  // For whoever links to "the newest one": the file still comes under its own name.
  app.get(['/download/latest', '/download.php'], (request, response) => {
    const installer = preferred(allBuilds(dir), request)
    response.redirect(installer ? installerAddress(installer) : '/download')
  })
  app.get('/download/:name', ({ params }, response) => {
    const installer = Object.values(allBuilds(dir)).find((build) => build?.name === params.name)
    if (installer) response.download(installer.name, installer.name, { root: dir })
    else response.status(404).type('text').send('No such download.')
  })
}

function sendPage(response: Response, page: Html): void {
  response.set('Cache-Control', 'no-cache').type('html').send(page.html)
}
