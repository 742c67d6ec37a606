import { mkdirSync, mkdtempSync, readFileSync, rmdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TERMS } from '../../ground/language/terms.ts'
import { SealedRecords } from '../../ground/secrets/sealed-records.ts'
import { Secrets } from '../../ground/secrets/secrets.ts'
import type { Answer } from '../../protocol/index.ts'
import { cleanLink } from './clean.ts'
import type { Thread } from './records.ts'
import { Community } from './store.ts'

const ann = { id: 'account-1', username: 'Ann' }
const bo = { id: 'account-2', username: 'Bo' }
const odile = { id: 'account-3', username: 'Odile' }
const STAFF = { staff: true }
const TALK = { board: 'general', title: 'The salt coast', body: 'Who sails?' }
const WISH = { ...TALK, board: 'requests', request: { kind: 'book', licence: 'open' } }

let forum: Community
beforeEach(() => {
  forum = new Community()
})

async function started(typed: object = TALK, by = ann, on = forum): Promise<Thread> {
  const answer = await on.create(by, typed, STAFF)
  if ('error' in answer) throw new Error(answer.error)
  return answer.thread
}

const errorOf = (answer: Answer) => ('error' in answer ? answer.error : null)
const shown = (id: string) => forum.thread(id)

test.each([
  ['Tabs\tand\r\nlines\rstay', 'Tabs\tand\nlines\nstay'],
  ['  \u200bno\u0000thing\u202e unseen\u2066 \u007f', 'nothing unseen'],
  ['x'.repeat(9000), 'x'.repeat(8000)],
  [12, '12'],
])('%j is kept as %j', async (body, kept) => {
  expect(await started({ ...TALK, body })).toMatchObject({ body: kept })
})

test.each([
  [{ board: 'constructor' }, 'There’s no board by that name.'],
  [
    { board: 'announcements' },
    'Only the team starts threads in Announcements. You can reply to them.',
  ],
  [{ title: ' ab ' }, 'Give it a title of at least 3 characters.'],
  [{ body: '\u200b\u0007\n' }, 'Write something in it.'],
  [{ title: TERMS[0]?.term }, /^That title can’t be used here\./],
  [{ board: 'requests' }, 'Say what kind of thing you’re asking for.'],
  [{ ...WISH, request: { kind: 'book', licence: 'toString' } }, /^Say who holds the rights to it/],
  [
    { ...WISH, request: { ...WISH.request, link: 'javascript:alert(1)' } },
    'That link needs to start with https://.',
  ],
])('nobody starts a thread with %j', async (more, error) => {
  expect(errorOf(await forum.create(ann, { ...TALK, ...more }))).toMatch(error)
  expect(forum.list()).toEqual([])
})

test('only web addresses are links', () => {
  const links = ['', ' HTTPS://Quorvell.example/a b ', 'ftp://a.example', 'quorvell.example', '//a']
  expect(links.map(cleanLink)).toEqual(['', 'https://quorvell.example/a%20b', null, null, null])
})

test('a thread takes replies until it is locked, archived, hidden or full', async () => {
  const { id } = await started()
  for (const [flag, error] of [
    ['locked', 'This thread is locked.'],
    ['archived', 'This thread has been archived.'],
    ['hidden', 'That thread isn’t there any more.'],
  ] as const) {
    await forum.moderate(odile, id, { [flag]: true })
    expect(errorOf(await forum.reply(bo, id, 'Me'))).toBe(error)
    await forum.moderate(odile, id, { [flag]: false })
  }
  for (let count = 0; count < 500; count++) await forum.reply(bo, id, `Me ${count}`)
  expect(errorOf(await forum.reply(bo, id, 'Me'))).toBe('This thread is full. Start a new one.')
  expect(shown(id)?.lastAt).toBe(shown(id)?.replies.at(-1)?.createdAt)
})

test('everybody has one vote, until the request is answered for good', async () => {
  const { id } = await started(WISH)
  const count = (votes: number, voted: boolean) => ({ ok: true, votes, voted })
  expect(await forum.vote(ann, id)).toEqual(count(0, false))
  expect(await forum.vote(bo, id, true)).toEqual(count(1, true))
  expect(await forum.vote(bo, id, true)).toEqual(count(1, true))
  await forum.moderate(odile, id, { status: 'accepted', locked: true, archived: true })
  expect(await forum.vote(ann, id)).toEqual(count(2, true))
  await forum.moderate(odile, id, { status: 'added' })
  expect(errorOf(await forum.vote(ann, id))).toBe('Voting on this one has closed.')
  const { id: talk } = await started()
  expect(errorOf(await forum.vote(ann, talk))).toBe('There’s no request by that id.')
})

test('the team’s answer stands whole, or changes nothing', async () => {
  const { id } = await started(WISH)
  const wrong = await forum.moderate(odile, id, { pinned: true, status: 'maybe' })
  expect(errorOf(wrong)).toBe('No such status. One of: open, reviewing, accepted, added, declined.')
  expect(shown(id)).toMatchObject({ pinned: false })
  await forum.moderate(odile, id, { pinned: true, status: 'open', staffNote: ' Soon ' })
  expect(shown(id)).toMatchObject({
    pinned: true,
    request: { status: 'open', staffNote: 'Soon', decidedBy: 'Odile' },
  })
})

test('people change and take down their own posts, and staff may mend anybody’s', async () => {
  const { id } = await started()
  await forum.reply(bo, id, 'Mine')
  const replyId = shown(id)?.replies[0]?.id ?? ''
  const theirs = { id, replyId, body: 'Better' }
  expect(errorOf(await forum.edit(ann, theirs))).toBe('You can only edit your own posts.')
  expect(errorOf(await forum.withdraw(ann, id, replyId))).toBe(
    'You can only take down your own posts.',
  )
  expect(errorOf(await forum.edit(ann, { id, title: 'No', body: 'Yes' }))).toMatch(/^Give it a/)
  const before = shown(id)?.lastAt
  await forum.edit(ann, { id, title: 'The long coast', body: 'Who walks?' })
  await forum.edit(odile, theirs, STAFF)
  expect(shown(id)).toMatchObject({
    title: 'The long coast',
    lastAt: before,
    replies: [{ body: 'Better', editedBy: 'Odile' }],
  })
  expect(shown(id)?.editedBy).toBeUndefined()
  await forum.withdraw(bo, id, replyId)
  expect(shown(id)).toMatchObject({ replies: [{ body: 'Better', hidden: true, withdrawn: true }] })
  expect(errorOf(await forum.edit(odile, theirs, STAFF))).toBe('That isn’t there.')
  expect([forum.postCount(ann.id), forum.postCount(bo.id), forum.postCount(null)]).toEqual([
    1, 0, 0,
  ])
})

test('a board lists pinned threads first, then by what was asked for', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: 0 })
  const ids: Record<string, string> = {}
  for (const name of ['one', 'two', 'three', 'four']) {
    vi.advanceTimersByTime(1000)
    ids[name] = (await started({ ...WISH, title: name })).id
  }
  vi.advanceTimersByTime(1000)
  await forum.reply(bo, ids.two ?? '', 'Still wanted')
  await forum.vote(bo, ids.one ?? '')
  await forum.moderate(odile, ids.three ?? '', { pinned: true })
  await forum.moderate(odile, ids.four ?? '', { archived: true })
  vi.useRealTimers()
  const titles = (listing: Parameters<Community['list']>[0]) =>
    forum.list({ board: 'requests', ...listing }).map(({ title }) => title)
  expect(titles({})).toEqual(['three', 'two', 'one'])
  expect(titles({ sort: 'new' })).toEqual(['three', 'two', 'one'])
  expect(titles({ sort: 'top' })).toEqual(['three', 'one', 'two'])
  expect(titles({ archived: true })).toEqual(['four'])
  expect(titles({ status: 'declined' })).toEqual([])
  const queue = forum.requestQueue()
  expect(queue.map(({ title, votes }) => [title, votes])).toEqual([
    ['three', 1],
    ['one', 2],
    ['two', 1],
  ])
  expect(JSON.stringify(queue)).not.toContain(ann.id)
})

const secrets = Secrets.ephemeral()
let dir = ''
const file = () => join(dir, 'community.json')
const held = () => readFileSync(file(), 'utf8')
const open = (key: Secrets | null = secrets) => {
  const opened = new Community(dir, key)
  stops.push(() => opened.flush())
  return opened
}
const stops: (() => void)[] = []
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'forum-'))
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => {
  for (const stop of stops.splice(0)) stop()
  vi.useRealTimers()
  vi.restoreAllMocks()
  rmSync(dir, { recursive: true, force: true })
})

test('whoever was answered finds everything after a restart, and nobody reads it in the file', async () => {
  const before = open()
  const { id } = await started(WISH, ann, before)
  await Promise.all([
    before.reply(bo, id, 'Me too'),
    before.vote(bo, id),
    before.setStatus(bo.id, 'GM'),
  ])
  expect(held()).toMatch(/^v1\.[^ ]+$/)
  const after = open()
  expect(after.thread(id)).toEqual(before.thread(id))
  expect(after.thread(id)).toMatchObject({
    replies: [{ body: 'Me too' }],
    request: { votes: [ann.id, bo.id] },
  })
  expect(after.profile(bo.id)).toEqual({ status: 'GM', avatar: null, banner: null })
})

test('what can’t be saved is nowhere, and what stood there before is', async () => {
  const opened = open()
  const { id } = await started(WISH, ann, opened)
  const before = opened.thread(id)
  const inTheWay = `${file()}-thread.part`
  mkdirSync(inTheWay)
  // The later ones build on the earlier, whether they share its write or wait for the next.
  const sent = ['Me', 'Me too'].map((body) => opened.reply(bo, id, body))
  const others = [opened.vote(bo, id), opened.setStatus(bo.id, 'GM'), started(TALK, bo, opened)]
  const settled = await Promise.allSettled([...sent, ...others])
  expect(settled.map(({ status }) => status)).toEqual(Array(5).fill('rejected'))
  expect(opened.list()).toEqual([before])
  expect(opened.profile(bo.id).status).toBe('')

  // One write fails, and the next one, for somebody else, doesn't carry what its author was told is lost.
  const lost = opened.reply(bo, id, 'Lost').catch(() => rmdirSync(inTheWay))
  await started(TALK, ann, opened)
  await lost
  expect(open().thread(id)).toEqual(before)
  await opened.reply(bo, id, 'At last')
  expect(open().thread(id)).toMatchObject({
    replies: [{ body: 'At last' }],
    request: { votes: [ann.id] },
  })
})

test('a start with the wrong key, or with an empty file, costs no thread', async () => {
  await started(TALK, ann, open())
  const whole = held()
  for (const [key, content] of [
    [Secrets.ephemeral(), whole],
    [null, whole],
    [secrets, ''],
  ] as const) {
    writeFileSync(file(), content)
    const other = open(key)
    expect([other.list(), other.dir]).toEqual([[], null])
    await started(TALK, ann, other)
    expect(other.list()).toHaveLength(1)
    other.flush()
    expect(held()).toBe(content)
  }
  expect(console.error).toHaveBeenCalledWith(
    `  Community: could not read ${file()} — it is encrypted, and there is no key. Nothing will be saved over it.`,
  )
})

test('a file from before is read, and keeps what this forum doesn’t understand', async () => {
  const { archived, ...older } = await started()
  const strange = { ...older, id: 'strange1', board: 'dreams' }
  writeFileSync(file(), JSON.stringify({ threads: [older, strange], profiles: {} }))
  const opened = open()
  expect(opened.list()).toEqual([{ ...older, archived: false }])
  await opened.reply(bo, older.id, 'Still here')
  const kept = JSON.parse(secrets.decrypt(held()))
  expect(Object.keys(kept)).toEqual(['threads', 'profiles'])
  expect(kept.threads).toMatchObject([strange, { id: older.id, replies: [{ body: 'Still here' }] }])
})

test('the quietest thread makes room for the five thousand and first, but never a pinned one', async () => {
  const one = await started()
  const at = (place: number) => new Date(place * 1000).toISOString()
  const threads = Array.from({ length: 5000 }, (_, place) => {
    return { ...one, id: `thread-${place}`, lastAt: at(place), pinned: place === 0 }
  })
  writeFileSync(file(), JSON.stringify({ threads, profiles: {} }))
  const opened = open()
  vi.spyOn(SealedRecords.prototype, 'written').mockRejectedValueOnce(new Error('a full disk'))
  await expect(started(TALK, ann, opened)).rejects.toThrow('a full disk')
  expect(opened.thread('thread-1')).not.toBeNull()
  const { id } = await started(TALK, ann, opened)
  const after = open()
  expect(after.list()).toHaveLength(5000)
  expect([id, 'thread-0', 'thread-1', 'thread-2'].map((each) => after.thread(each)?.id)).toEqual([
    id,
    'thread-0',
    undefined,
    'thread-2',
  ])
})

test('a deleted account leaves its words, and nothing of itself', async () => {
  const opened = open()
  const { id } = await started(WISH, ann, opened)
  await opened.reply(ann, id, 'And maps')
  await opened.reply(bo, id, 'Yes')
  await opened.setStatus(ann.id, 'Away')
  expect(await opened.forget(ann.id)).toBe(true)
  expect(await opened.forget(ann.id)).toBe(false)
  const nobody = { authorId: null, author: 'a deleted account' }
  expect(open().thread(id)).toMatchObject({
    ...nobody,
    body: 'Who sails?',
    replies: [{ ...nobody, body: 'And maps' }, { author: 'Bo' }],
    request: { votes: [] },
  })
  expect(secrets.decrypt(held())).not.toContain(ann.id)
})
