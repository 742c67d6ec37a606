import { expect, test, vi } from 'vitest'
import { type Community, openCommunity } from '../../tests/open-community.ts'

/** A browser that follows one step at a time, and keeps the cookie. */
function openBrowser({ site }: Community) {
  let cookie = ''
  return async (address: string, cookies = true) => {
    const response = await fetch(new URL(address, site), {
      redirect: 'manual',
      headers: cookies ? { Cookie: cookie } : {},
    })
    const set = response.headers.getSetCookie().find((each) => each.startsWith('qv_dlink='))
    if (set) cookie = set.split(';')[0] ?? ''
    const page = await response.text()
    return {
      status: response.status,
      next: response.headers.get('location') ?? '',
      title: /<title>(.*) — Quorvell/.exec(page)?.[1],
      page,
    }
  }
}

/** Lets Discord send somebody back; answers the address to which. */
async function authorise(community: Community, visitor: Community['standIn']['visitor']) {
  const browse = openBrowser(community)
  community.standIn.visitor = visitor
  const { next } = await browse('/discord/connect')
  return { browse, callback: (await browse(next)).next }
}

test('somebody connects, is on the server with their role, and disconnects again', async () => {
  const community = await openCommunity()
  const { standIn, accounts, service } = community
  const { id } = await community.account('Ann', { tier: 'elite' })
  community.signIn(id)
  const ann = standIn.person('<b>Ann</b>')
  const { browse, callback } = await authorise(community, ann)
  const done = await browse(callback)
  expect(done).toMatchObject({ status: 200, title: 'Discord connected' })
  expect(done.page).toContain('<strong>&lt;b&gt;Ann&lt;/b&gt;</strong>')
  expect(community.roles(ann.id)).toEqual(['💜 Elite'])
  expect(service.publicInfo(accounts.peek(id))).toMatchObject({ linked: '<b>Ann</b>' })
  expect(await browse(callback)).toMatchObject({ status: 400, title: 'That link has expired' })

  const unlink = (headers: Record<string, string>) =>
    fetch(`${community.site}/api/discord/unlink`, { method: 'POST', headers, body: '{}' })
  const json = { 'Content-Type': 'application/json' }
  expect((await unlink({ ...json, Origin: 'https://elsewhere.example' })).status).toBe(403)
  for (const _ of [1, 2]) expect(await (await unlink(json)).json()).toEqual({ ok: true })
  expect(accounts.peek(id)?.discord).toBeNull()
  expect(community.roles(ann.id)).toEqual([])
  community.signIn(null)
  expect((await unlink(json)).status).toBe(401)
  expect(JSON.stringify(community.log.mock.calls)).toBe('[]')
})

test('a Discord account belongs to one account, and an account to one Discord account', async () => {
  const community = await openCommunity()
  const { accounts, standIn } = community
  const [ann, bo] = [await community.account('Ann', { tier: 'pro' }), await community.account('Bo')]
  const [first, second] = [standIn.person('First'), standIn.person('Second')]
  const connect = async (account: string, visitor: typeof first) => {
    community.signIn(account)
    const { browse, callback } = await authorise(community, visitor)
    return () => browse(callback)
  }
  await (await connect(ann.id, first))()
  await (await connect(ann.id, second))()
  await expect.poll(() => community.roles(first.id)).toEqual([])
  expect(community.roles(second.id)).toEqual(['💎 Pro'])

  const both = [await connect(ann.id, second), await connect(bo.id, second)]
  await Promise.all(both.map((finish) => finish()))
  const links = [ann, bo].map(({ id }) => accounts.peek(id)?.discord?.id)
  expect(links.filter(Boolean)).toEqual([second.id])
  expect(community.roles(second.id)).toEqual([links[0] ? '💎 Pro' : '🎲 Free Member'])
})

test('nobody is connected by a link that they didn’t ask for, or asked for too long ago', async () => {
  const community = await openCommunity()
  const { id } = await community.account('Ann')
  community.signIn(id)
  const ann = community.standIn.person('Ann')
  const expired = { status: 400, title: 'That link has expired' }

  const sent = await authorise(community, ann)
  expect(await openBrowser(community)(sent.callback)).toMatchObject(expired)
  expect(await sent.browse(sent.callback)).toMatchObject(expired)

  const late = await authorise(community, ann)
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 601_000)
  expect(await late.browse(late.callback)).toMatchObject(expired)
  vi.mocked(performance.now).mockRestore()
  expect(community.accounts.peek(id)?.discord).toBeUndefined()

  // Whoever presses Connect without end keeps the last few presses, and nobody else's go.
  const bo = await community.account('Bo')
  community.signIn(bo.id)
  const other = await authorise(community, community.standIn.person('Bo'))
  community.signIn(id)
  const presses = []
  for (let times = 0; times < 6; times++) presses.push(await authorise(community, ann))
  const outcome = async (press = other) => (await press.browse(press.callback)).title
  expect(await outcome(presses[0])).toBe(expired.title)
  expect(await outcome(presses[1])).toBe('Discord connected')
  expect(await outcome()).toBe('Discord connected')
})

test.each<[string, (community: Community) => unknown, object]>([
  ['cancels', ({ standIn }) => (standIn.visitor = null), { status: 200, title: 'Not connected' }],
  [
    'deletes their account meanwhile',
    ({ accounts }) => accounts.remove(accounts.all()[0]?.id ?? ''),
    { status: 400, title: 'Not connected' },
  ],
  [
    'comes while Discord is out of order',
    ({ standIn }) => standIn.refuse(/oauth2/),
    { status: 502, title: 'Not connected' },
  ],
])('whoever %s is told so, and isn’t connected', async (_, happen, told) => {
  const community = await openCommunity()
  const { id } = await community.account('Ann')
  community.signIn(id)
  const browse = openBrowser(community)
  community.standIn.visitor = community.standIn.person('Ann')
  const { next } = await browse('/discord/connect')
  await happen(community)
  expect(await browse((await browse(next)).next)).toMatchObject(told)
  expect(community.accounts.peek(id)?.discord).toBeFalsy()
})

test('somebody who can’t connect is told what to do first', async () => {
  const community = await openCommunity({ setUp: false })
  const browse = openBrowser(community)
  expect(await browse('/discord')).toMatchObject({
    status: 302,
    next: 'https://discord.example/invite',
  })
  expect(await browse('/discord/connect')).toMatchObject({ status: 503, title: 'Not quite ready' })
  await community.service.runSetup()
  expect(await browse('/discord/connect')).toMatchObject({ status: 401, title: 'Sign in first' })
})
