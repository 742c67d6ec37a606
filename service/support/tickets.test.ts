import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Secrets } from '../../ground/secrets/secrets.ts'
import { KEEP, Tickets } from './tickets.ts'

const drawn: number[] = []
vi.mock('node:crypto', async (real) => {
  const crypto = await real<typeof import('node:crypto')>()
  return { ...crypto, randomInt: (below: number) => drawn.shift() ?? crypto.randomInt(below) }
})

const secrets = Secrets.ephemeral()
const LETTER = {
  subject: ' ',
  body: ' The lantern went out. ',
  email: ' ann@example.org ',
  username: 'Ann',
  accountId: 'account-1',
  url: 'https://play.example/faq#ask',
}
const REPORT = {
  reason: '',
  detail: 'Twice',
  accountId: null,
  username: 'Bo',
  about: { name: 'Cy', seatId: 'seat-3', accountId: null, isGM: true },
  gameId: 'keep',
  gameName: 'The Keep',
}

let dir: string
const stops: (() => void)[] = []
const file = () => join(dir, 'tickets.json')
function open(key = secrets) {
  const tickets = new Tickets(dir, key)
  stops.push(() => tickets.flush())
  return tickets
}
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'tickets-'))
})
afterEach(() => {
  for (const stop of stops.splice(0)) stop()
  rmSync(dir, { recursive: true, force: true })
  vi.restoreAllMocks()
})

test('a letter and a report wait for the staff through a restart, sealed', async () => {
  writeFileSync(file(), ' \n')
  const before = open()
  const { id } = await before.openTicket(LETTER)
  await before.openReport(REPORT)
  expect(readFileSync(file(), 'utf8')).toMatch(/^v1\.\S+$/)
  const after = open()
  expect(id).toMatch(/^T-[A-HJ-NP-Z2-9]{5}$/)
  expect(after.get(` ${id.toLowerCase()} `)).toMatchObject({
    subject: '(no subject)',
    body: 'The lantern went out.',
    from: { email: 'ann@example.org' },
    notes: [],
  })
  expect(after.list({ kind: 'report' })).toMatchObject([
    { subject: 'Reported a player', from: { username: 'Bo', email: '' }, about: { isGM: true } },
  ])
  const open1 = { open: 1, closed: 0 }
  expect(after.counts()).toEqual({ tickets: open1, reports: open1 })
  expect([0, 500].map((limit) => after.list({ limit }).length)).toEqual([1, 2])
})

test('staff write on an item, close it and open it again', async () => {
  const tickets = new Tickets()
  const { id } = await tickets.openTicket(LETTER)
  await tickets.note(id, { by: 'Odile', text: ' Wrote back ' })
  await tickets.note(id, { by: 'Odile', text: ' ', close: true })
  expect(tickets.list()).toEqual([])
  expect(tickets.list({ status: 'closed' })).toMatchObject([
    { closedBy: 'Odile', notes: [{ by: 'Odile', text: 'Wrote back' }] },
  ])
  expect(await tickets.reopen(id, 'Wim')).toMatchObject({
    status: 'open',
    closedBy: 'Odile',
    notes: [{ text: 'Wrote back' }, { by: 'Wim', text: 'Reopened.' }],
  })
  expect(await tickets.note('T-AAAAA', { by: 'Odile' })).toBeNull()
})

test('no two items share an id', async () => {
  const tickets = new Tickets()
  drawn.push(0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1)
  const first = await tickets.openTicket(LETTER)
  const second = await tickets.openTicket(LETTER)
  expect([first.id, second.id]).toEqual(['T-AAAAA', 'T-BBBBB'])
})

test('a full queue lets go of the oldest closed item, and of no open one', async () => {
  const tickets = new Tickets()
  const letters = Array.from({ length: KEEP }, () => tickets.openTicket(LETTER))
  const [one, two] = await Promise.all(letters)
  await tickets.openTicket(LETTER)
  expect(tickets.counts().tickets.open).toBe(KEEP + 1)
  await tickets.note(two?.id ?? '', { by: 'Odile', close: true })
  expect([one, two].map((item) => tickets.get(item?.id ?? '')?.id)).toEqual([one?.id, undefined])
})

test('a start with the wrong key costs no letter', async () => {
  await open().openTicket(LETTER)
  const whole = readFileSync(file(), 'utf8')
  const complained = vi.spyOn(console, 'error').mockImplementation(() => {})
  const other = open(Secrets.ephemeral())
  await other.openTicket(LETTER)
  expect(other.list()).toHaveLength(1)
  other.flush()
  expect(complained).toHaveBeenCalledExactlyOnceWith(
    expect.stringContaining(`  Tickets: could not read ${file()} — `),
  )
  expect(readFileSync(file(), 'utf8')).toBe(whole)
})
