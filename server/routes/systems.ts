import type { Express } from 'express'
import type { Pack } from '../../engine/types.ts'
import { fromThisComputer } from '../../ground/http/local-request.ts'
import type { Core } from '../../play/core.ts'
import { assetFor } from '../../play/packs/pictures.ts'
import type { PackRegistry } from '../../play/packs/registry.ts'
import { takeUpPacks } from '../../play/packs/take-up.ts'
import { sandboxed } from './sandboxed.ts'

/** The game systems: which there are, what is wrong with the others, and the file that pages draw sheets from. */
export function mountSystems(app: Express, core: Core, packs: PackRegistry): void {
  app.get('/api/systems', (request, response) => {
    const account = core.accounts.accountFromRequest(request)
    response.set('Cache-Control', 'no-store').json(
      core.startablePacks(account).map((pack) => ({
        id: pack.id,
        name: pack.name,
        version: pack.version,
        publisher: pack.publisher,
        description: pack.description,
        source: pack.source ?? 'built-in',
        attributes: pack.attributes.length,
        skills: pack.skills.length,
        license: pack.license,
        attribution: pack.attribution,
      })),
    )
  })

  app.get('/api/systems/problems', (_request, response) => {
    response.json(packs.state().failures)
  })

  app.post('/api/systems/reload', (request, response) => {
    if (!fromThisComputer(request)) {
      response.status(403).json({ error: 'Only the host can reload rulesets.' })
      return
    }
    const reloaded = packs.reloadPacks()
    takeUpPacks(core, reloaded)
    response.json({
      loaded: reloaded.packs.map(({ id }) => id),
      failed: reloaded.failures.map(({ file }) => file),
      keptLastGood: reloaded.failures.flatMap(({ keptLastGood = [] }) => keptLastGood),
    })
  })

  app.get('/api/systems/:id', (request, response) => {
    const pack = core.packFor(request.params.id)
    if (pack) response.type('json').send(bytesOf(packs, pack))
    else response.status(404).json({ error: 'no such system pack' })
  })

  app.get('/api/systems/:id/assets/:file', (request, response) => {
    const picture = assetFor(core.packFor(request.params.id), request.params.file)
    if (picture) sandboxed(response, picture.type, 'public, max-age=300').send(picture.bytes)
    else response.status(404).type('text').send('No such picture.')
  })
}

const written = new WeakMap<Pack, Buffer>()

/** In memory once, however many take their time with it. */
function bytesOf(packs: PackRegistry, pack: Pack): Buffer {
  const bytes = written.get(pack) ?? Buffer.from(packs.textOf(pack))
  written.set(pack, bytes)
  return bytes
}
