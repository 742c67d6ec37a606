// All that the desk shows at once. Each part is empty for whoever wasn't given the right to see it.
import { pipeline } from 'node:stream/promises'
import type { Express } from 'express'
import { refusalOfSender, refuseWith } from '../../ground/http/json-routes.ts'
import { text } from '../../ground/input/read.ts'
import { TIERS } from '../../ground/tiers.ts'
import type { DeskSummary, DeskTable, DeskVisitor, Permission } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { allowed, isOwner, PERMISSIONS, ROLES } from '../accounts/staff/permissions.ts'
import type { Desk } from './desk.ts'
import { whoAskedForNews } from './marketing-list.ts'
import { writingAccounts } from './written-accounts.ts'

const MAX_REQUESTS = 50

export function mountSummary(app: Express, desk: Desk): void {
  const { routes, accounts, auth, ownerEmail, adminOf, anyAdmin } = desk
  const writeAccounts = writingAccounts(accounts, ownerEmail)

  routes.get('/admin/api/me', { who: 'anyone' }, ({ request, account: admin }): DeskVisitor => {
    const somebody = admin ?? auth.accountFromRequest(request)
    return {
      admin: admin !== null,
      signedIn: somebody !== null,
      username: somebody?.username ?? null,
      owner: isOwner(admin, ownerEmail),
      permissions: allowed(admin, ownerEmail),
      accountsOn: auth.enabled,
    }
  })

  app.get('/admin/api/summary', async (request, response) => {
    response.set('Cache-Control', 'no-store')
    const me = adminOf(request)
    const refusal = refusalOfSender(anyAdmin, me)
    if (refusal || !me) return refuseWith(response, refusal ?? anyAdmin.signedOut)
    const onlyTables = text(request.query.only) === 'tables'
    await pipeline(writing(desk, me, { onlyTables, writeAccounts }), response.type('json'))
  })
}

/** Ten thousand accounts are megabytes, so they go out as they are written. */
async function* writing(
  desk: Desk,
  me: Account,
  {
    onlyTables,
    writeAccounts,
  }: { onlyTables: boolean; writeAccounts: () => AsyncIterable<string> },
): AsyncGenerator<string> {
  const may = new Set(allowed(me, desk.ownerEmail))
  yield '{"accounts":['
  if (may.has('users.view') && !onlyTables) yield* writeAccounts()
  yield `],${JSON.stringify(withoutAccounts(desk, me, { may, onlyTables })).slice(1)}`
}

function withoutAccounts(
  desk: Desk,
  me: Account,
  { may, onlyTables }: { may: ReadonlySet<Permission>; onlyTables: boolean },
): Omit<DeskSummary, 'accounts'> {
  const { auth, accounts, ownerEmail, community, discord, shop, tickets, stopTable } = desk
  const shows = (key: Permission) => may.has(key) && !onlyTables
  return {
    tables: may.has('games.view') ? tablesOf(desk) : [],
    tiers: TIERS,
    mode: auth.mode,
    me: { username: me.username, owner: isOwner(me, ownerEmail), permissions: [...may] },
    permissions: PERMISSIONS,
    roles: ROLES,
    can: {
      moderate: may.has('users.moderate'),
      reset: may.has('users.reset'),
      shop: may.has('shop.manage'),
      roles: may.has('users.admin'),
      community: may.has('community.moderate'),
      discord: may.has('discord.manage'),
      stopGames: may.has('games.stop') && stopTable !== null,
      email: may.has('users.email'),
    },
    marketingCount: shows('users.email') ? whoAskedForNews(accounts).length : null,
    requests: community && shows('community.moderate') ? requestsIn(community) : null,
    discord: discord && shows('discord.manage') ? discord.status() : null,
    shopItems: shows('shop.manage')
      ? shop.all().map(({ id, name, kind }) => ({ id, name, kind }))
      : [],
    queue: shows('tickets.view') || shows('reports.view') ? tickets.counts() : null,
  }
}

function requestsIn(community: NonNullable<Desk['community']>): DeskSummary['requests'] {
  return community
    .requestQueue({ statuses: ['open', 'reviewing', 'accepted'] })
    .slice(0, MAX_REQUESTS)
    .map(({ id, title, kind, licence, status, votes, author }) => {
      return { id, title, kind, licence, status, votes, author }
    })
}

/** Those with most people first. A seat's token is never part of it. */
function tablesOf({ core }: Pick<Desk, 'core'>): DeskTable[] {
  const names = new Map(core.packs().map(({ id, name }) => [id, name]))
  const tables = Array.from(core.rooms.values(), (room): DeskTable => {
    const { id, name, listed, systemId, liveSince } = room
    const seats = Array.from(room.seats.values(), (seat) => ({
      name: seat.name,
      online: seat.socketId !== null,
      isGM: seat.isGM,
      coGM: seat.coGM,
      tier: seat.tier,
    }))
    return {
      id,
      name,
      hasPassword: room.password !== null,
      listed,
      systemId,
      systemName: names.get(systemId ?? '') ?? systemId,
      host: core.hostOf(room)?.name ?? null,
      online: seats.filter(({ online }) => online).length,
      liveSince: liveSince || null,
      seats,
    }
  })
  return tables.sort(
    (one, other) => other.online - one.online || one.name.localeCompare(other.name),
  )
}
