// The order in which a game server is put together, and nothing else. Every route, event and signal has its
// handler before the first one can arrive.
import { createServer } from 'node:http'
import { join } from 'node:path'
import { env } from 'node:process'
import compression from 'compression'
import express from 'express'
import { DATA_DIR, TABLES_DIR } from '../ground/files/folders.ts'
import { PROGRAM_FOLDER } from '../ground/files/program-folder.ts'
import { VERSION } from '../ground/files/program-version.ts'
import { CANONICAL } from '../ground/hosts/hosts.ts'
import { jsonBody } from '../ground/http/bodies.ts'
import { httpsThroughTunnel } from '../ground/http/https.ts'
import { securityHeaders } from '../ground/http/security-headers.ts'
import { editorKey } from '../ground/packs/editor-key.ts'
import { allowanceFor } from '../ground/tiers.ts'
import { assemble } from '../play/assemble.ts'
import { makeEncounters } from '../play/encounter/index.ts'
import { makePacks, makeUserFolder } from '../play/packs/registry.ts'
import { takeUpPacks } from '../play/packs/take-up.ts'
import { makeParty } from '../play/pot/index.ts'
import { onTrouble } from '../play/store/store.ts'
import { removeUnfinished } from '../play/store/unfinished.ts'
import { tellUnsaved } from '../play/store/unsaved.ts'
import { openConnection } from '../play/table-events.ts'
import { makePresence } from '../play/tables/presence.ts'
import type { Room } from '../play/tables/room.ts'
import { makeGuides } from '../play/tutorial/table.ts'
import { mountAuth } from '../service/accounts/mount-auth.ts'
import { Audit } from '../service/accounts/staff/audit-log.ts'
import { mountAdmin } from '../service/admin/mount-admin.ts'
import { Cloud } from '../service/cloud/cloud.ts'
import { mountCloud } from '../service/cloud/routes.ts'
import { mountCommunity } from '../service/community/routes.ts'
import { Community } from '../service/community/store.ts'
import { createDiscord } from '../service/discord/index.ts'
import { mountPayments } from '../service/payments/mount.ts'
import { mountRelay } from '../service/relay/mount.ts'
import { makeContent } from '../service/shop/content.ts'
import { mountShop } from '../service/shop/routes.ts'
import { Shop } from '../service/shop/store.ts'
import { mountAbout } from '../service/site/about.ts'
import { mountNotFound } from '../service/site/errors/answers.ts'
import { mountHelp } from '../service/site/help/page.ts'
import { mountSite } from '../service/site/index.ts'
import { mountLegal } from '../service/site/legal/mount.ts'
import { mountPages } from '../service/site/reading/pages.ts'
import { mountSupport } from '../service/support/routes.ts'
import { Tickets } from '../service/support/tickets.ts'
import { keepFree } from './door/index.ts'
import { openTableDoor } from './door/table-door.ts'
import { mayEditWith } from './editor/guard.ts'
import { mountOwnGames } from './editor/own-games.ts'
import { mountSystemEditor } from './editor/routes.ts'
import { mountBackups, RESTORE_PATH } from './routes/backups.ts'
import { mountGames } from './routes/games.ts'
import { mountNotBuilt, mountPagesOfTheGame } from './routes/pages.ts'
import { mountRelayAssets } from './routes/relay-assets.ts'
import { mountSystems } from './routes/systems.ts'
import { mountTableFiles } from './routes/table-files.ts'
import { mountUploads } from './routes/uploads.ts'
import type { ListeningInfo } from './startup/addresses.ts'
import { requireAlone, requireWritable } from './startup/data-folder.ts'
import { orStop } from './startup/give-up.ts'
import { makeHostControl, mountHostControl } from './startup/host-control.ts'
import { listen } from './startup/listen.ts'
import { loadLocalSettings } from './startup/local-settings.ts'
import { makeRestart } from './startup/restart.ts'
import { makeShutdown } from './startup/shutdown.ts'

const PORT = Number(env.PORT) || 31_337
/** The always-on supervisor starts this server again after exit code 75; nothing else does. */
const supervised = env.QUORVELL_CHILD === '1'
const WEB_DIR = join(PROGRAM_FOLDER, 'web', 'dist')
const SYSTEMS_DIR = env.QUORVELL_SYSTEMS_DIR || join(PROGRAM_FOLDER, 'systems')
const USER_SYSTEMS_DIR = join(DATA_DIR, 'systems')
const RESTART_CODE = 75

await requireWritable(TABLES_DIR, supervised)
await requireAlone('games', DATA_DIR, PORT)
removeUnfinished(TABLES_DIR)
const control = makeHostControl(DATA_DIR, PORT)
let listening: ListeningInfo = { port: PORT, local: null, lan: [], lanPrimary: null }
const rooms = new Map<string, Room>()

const core = assemble({
  io: () => io,
  rooms: () => rooms,
  packs: () => packs,
  accounts: () => accounts,
  content: () => content,
  tickets: () => tickets,
  restart: () => restart,
  presence: () => presence,
  encounters: () => encounters,
  party: () => party,
  guides: () => guides,
})

const app = express()
app.disable('x-powered-by')
// Ahead of all else, so that a tool on this machine can always reach them.
mountHostControl(app, control, { supervised, core })

const server = createServer(app)
const io = openTableDoor(server)
const guides = makeGuides({ io })
onTrouble((room, code) => tellUnsaved(core, room, code))

app.use(httpsThroughTunnel)
app.use(securityHeaders({ webIndex: join(WEB_DIR, 'index.html') }))
app.set('trust proxy', 'loopback')
// Friends load the page and the game's rules over a home's upload.
app.use(compression())

loadLocalSettings([PROGRAM_FOLDER, DATA_DIR])

const restart = makeRestart({
  scale: Number(env.QUORVELL_RESTART_SCALE) || 1,
  broadcast: core.broadcast,
  rooms: () => rooms,
  stateOf: (seat) => presence.stateOf(seat),
  onChange: (notice) => io.emit('restart', notice),
  onDue() {
    console.log('  Restarting to pick up an update.')
    shutdown(RESTART_CODE)
  },
})

// The accounts, and what lies beside them: the support queue, the shop, the forum, cloud saves, Discord, the
// admin console. A host's own machine has none of them.
const accounts = orStop(() =>
  mountAuth(app, { printed: () => listening.lanPrimary ?? listening.lan[0] ?? listening.local }),
)
if (accounts.dir) await requireAlone('accounts', accounts.dir, PORT)
if (supervised && env.QUORVELL_ACCOUNTS === 'on' && !accounts.enabled) {
  process.send?.({ type: 'accounts-waiting', dir: env.QUORVELL_ACCOUNTS_DIR ?? '' })
}
const tickets = new Tickets(accounts.dir, accounts.secrets)
const community = new Community(accounts.dir, accounts.secrets)
const shop = new Shop(accounts.dir, accounts.secrets)
const content = makeContent(shop, accounts)
accounts.lendableOwnedBy = content.lendableOwnedBy
const cloud = new Cloud(accounts.dir, accounts.secrets, { at: env.QUORVELL_CLOUD_DIR || null })
accounts.accounts?.onRemove(({ id }) => cloud.forget(id))
const discord = createDiscord({
  auth: accounts,
  dir: accounts.dir,
  site: env.QUORVELL_PUBLIC_URL || CANONICAL || `http://localhost:${PORT}`,
  invite: env.QUORVELL_DISCORD_INVITE || null,
})
discord.startSweep()
if (supervised) discord.startLive()
const audit = new Audit(accounts.dir ?? DATA_DIR)
mountSupport(app, accounts, tickets)
// Here stand the website, which sends visitors on who came by an older name of the service, then the shop, the forum,
// payments, Discord and the help pages: before the parser below, because some check signatures over the raw body.
mountSite(app)
const payments = mountPayments(app, { auth: accounts, shop, audit })
mountShop(app, { auth: accounts, shop, payments, packs: core.packs })
mountCommunity(app, accounts, { community, audit, tickets, discord })
mountCloud(app, accounts, cloud)
discord.mount(app)
mountLegal(app)
mountAbout(app)
mountAdmin(app, accounts, {
  core,
  tickets,
  audit,
  shop,
  payments,
  community,
  discord,
  stopTable: core.stopTable,
  restart: supervised ? restart : null,
})
mountPages(app)
mountHelp(app, { askHere: accounts.dir !== null })

const json = jsonBody('100kb')
app.use((request, response, next) => {
  // Both take far larger bodies, and parse them themselves.
  const ownParser = request.path.startsWith('/api/editor/') || request.path === RESTORE_PATH
  if (ownParser) next()
  else json(request, response, next)
})
mountPagesOfTheGame(app, WEB_DIR)
mountGames(app, core, { version: VERSION, listening: () => listening })
mountBackups(app, core, VERSION)
mountUploads(app, core)
mountTableFiles(app, core)

const packs = makePacks({ builtIn: SYSTEMS_DIR, yours: USER_SYSTEMS_DIR }, () => {
  return new Set([...rooms.values()].flatMap(({ systemId }) => systemId ?? []))
})
const key = editorKey(DATA_DIR)
mountSystems(app, core, packs)
mountSystemEditor(app, {
  mayEdit: mayEditWith(key),
  userDir: USER_SYSTEMS_DIR,
  builtInDir: SYSTEMS_DIR,
  reload: packs.reloadPacks,
  onSaved: (reloaded) => takeUpPacks(core, reloaded),
})
mountOwnGames(app, core)

const presence = makePresence({
  broadcast: core.broadcast,
  pushPlayers: core.pushPlayers,
  onAway: () => void restart.maybeEarly(),
})
const encounters = makeEncounters(core)
const party = makeParty(core)

mountNotBuilt(app)
const relay = mountRelay(server, {
  accountFromRequest: ({ headers }) => accounts.accountFor(headers.cookie),
  accounts: accounts.accounts,
  allowanceFor,
  log: (line) => console.log(`  ${line}`),
})
mountRelayAssets(app, relay)
keepFree(server)
io.on('connection', (socket) => openConnection(socket, core, relay))
mountNotFound(app)

makeUserFolder(USER_SYSTEMS_DIR)
packs.reloadPacks()
const watch =
  env.QUORVELL_WATCH_PACKS === '0'
    ? { stop() {} }
    : packs.watch((reloaded) => takeUpPacks(core, reloaded))

const shutdown = makeShutdown({
  core,
  control,
  stopWatching: watch.stop,
  stores: [community, tickets],
  discord,
})

/** The app opens its own windows, and nobody sits in front of a service. */
const byHand = !supervised && !env.QUORVELL_RELAY_SECRET
listen(
  {
    server,
    port: PORT,
    supervised,
    core,
    control,
    packs,
    webDir: WEB_DIR,
    editorKey: byHand ? key : null,
    restart,
    shutdown,
  },
  (info) => {
    listening = info
  },
)
