// Purchases, renewals, gifts and cancellations, as they come in a year, told late, twice and in any order. Each number
// is another story, and always the same one. However it goes, nobody is billed twice, and what was paid for stays.
import { expect, test, vi } from 'vitest'
import { tierRank } from '../../ground/tiers.ts'
import { isGift } from '../../protocol/index.ts'
import { openTill } from '../../tests/open-till.ts'
import { stopWhatIsTaken } from '../admin/paid-membership.ts'
import { boughtAt, counting, endOf, isRunning, layersOf } from './layers.ts'

const HOUR = 3_600_000
const DAY = 24 * HOUR
const STEPS = 25

/** Numbers from 0 up to 1 that follow from the first. */
function chances(seed: number): () => number {
  let state = seed * 48_271
  return () => {
    state = (state * 48_271) % 2_147_483_647
    return state / 2_147_483_647
  }
}

const STORIES = Array.from({ length: 30 }, (_, at) => at + 1)

test.each(STORIES)(
  'story %i ends with a bill for what somebody has, and no other',
  async (seed) => {
    const till = await openTill()
    const { payments, paddle } = till
    const ann = await till.join('Ann')
    const chance = chances(seed)
    const oneOf = <T>(...all: T[]): T => all[Math.floor(chance() * all.length)] ?? oneOf(...all)
    const somePlan = () => till.plan(oneOf('pro', 'elite', 'mythic'), oneOf('month', 'year'))
    // The steady clock too, or the sweep would wait an hour of ours before it tries again.
    vi.useFakeTimers({ toFake: ['Date', 'performance'] })
    const later = (time: number) => vi.advanceTimersByTime(time)

    /** What the processor told and nobody has understood yet. */
    const waiting: string[] = []
    let noted = 0
    const note = () => {
      waiting.push(...paddle.told.slice(noted))
      noted = paddle.told.length
    }
    async function hear(): Promise<void> {
      const [told] = waiting.splice(Math.floor(chance() * waiting.length), 1)
      if (!told) return
      if (chance() < 0.1) paddle.pretend(oneOf('drop the next call', 'refuse the next call'))
      const { status } = await till.tell(JSON.parse(told))
      if (status !== 200 || chance() < 0.2) waiting.push(told)
    }

    /** Checkouts that she has opened, perhaps several beside each other. */
    const checkouts: string[] = []
    const order = async () => {
      const checkout = await till.order(ann, somePlan()).catch(() => 'It is hers already.')
      if (checkout.startsWith('txn_')) checkouts.push(checkout)
    }
    const pay = async () => {
      const [checkout] = checkouts.splice(Math.floor(chance() * checkouts.length), 1)
      if (checkout) await till.payAt(checkout)
      note()
    }
    const buy = async () => {
      await order()
      await pay()
    }
    const give = () => {
      const until = oneOf(null, new Date(Date.now() + 40 * DAY).toISOString())
      return payments.fulfil(till.account(ann), somePlan(), { via: 'admin:Bea', until })
    }
    const stopping = { stopRenewal: ({ id }: { id: string }) => till.stopRenewal(id) }
    const refunded = new Set<string | undefined>()
    const takeBack = async () => {
      const { tier } = till.account(ann)
      if (tier === 'free') return
      const trouble = await stopWhatIsTaken(stopping, till.account(ann), tier)
      if (trouble) return
      for (const each of layersOf(till.account(ann))) {
        if (each.tier === tier) refunded.add(each.paddleId)
      }
      await payments.revoke(till.account(ann), till.plan(tier))
    }
    const nextMonth = async () => {
      // The processor tells it again for some days, and then no more.
      while (waiting.length > 0) await hear()
      later(31 * DAY)
      await paddle.pretend('next period')
      note()
    }
    const cancel = () => payments.cancel(till.account(ann))
    const suspend = () => {
      const until = oneOf(null, Date.now() + 10 * DAY, Date.now() + 60 * DAY)
      const suspended = { until, reason: '', by: 'Bea', at: Date.now() }
      return till.accounts.update(ann, { suspended: oneOf(suspended, null) })
    }
    const withoutBuying = [
      order,
      hear,
      hear,
      hear,
      cancel,
      payments.expire,
      give,
      takeBack,
      nextMonth,
      suspend,
    ]
    for (let step = 0; step < STEPS; step++) {
      later(HOUR)
      // Now and then two things happen at once.
      const alsoNow = chance() < 0.2 ? oneOf(...withoutBuying) : null
      await Promise.all([oneOf(buy, buy, ...withoutBuying)(), alsoNow?.()])
    }
    while (waiting.length > 0) await hear()

    await vi.waitFor(async () => {
      later(2 * HOUR)
      await payments.expire()
      const { tier, toStop = [] } = till.account(ann)
      const layers = layersOf(till.account(ann))
      const renewing = layers.flatMap(({ status, paddleId }) =>
        status === 'active' && paddleId ? [paddleId] : [],
      )
      const billed = [...paddle.subscriptions.values()].filter(
        ({ status, cancels }) => status === 'active' && !cancels,
      )
      expect(renewing).toEqual(billed.map(({ id }) => id))
      expect(toStop).toEqual([])
      expect(renewing.length).toBeLessThan(2)
      expect(tier).toBe(counting(layers)?.tier ?? 'free')
    })

    const paid = [...paddle.subscriptions.values()].filter(
      ({ id, ends }) => !refunded.has(id) && ends.getTime() > Date.now(),
    )
    const had = layersOf(till.account(ann))
    // Or the record would grow with each of them.
    expect(had.slice(1).filter((each) => each.covers || !isRunning(each))).toEqual([])
    const endsOf = (id: string) => had.filter(({ paddleId }) => paddleId === id).map(endOf)
    for (const { id, ends } of paid) expect(endsOf(id)).toEqual([ends.toISOString()])

    // Of all that was bought the newest counts, and no gift makes it less.
    const bought = had.filter((each) => !isGift(each))
    expect(bought.map(boughtAt)).toEqual(bought.map(boughtAt).sort().reverse())
    const counts = bought.find((each) => isRunning(each))
    expect(tierRank(till.account(ann).tier)).toBeGreaterThanOrEqual(tierRank(counts?.tier))
    // Each gives way to the next one once its time is over.
    await cancel()
    const left = layersOf(till.account(ann))
    for (const end of left.map(endOf).sort()) {
      vi.setSystemTime(Math.max(Date.now(), Date.parse(end ?? '')) + HOUR)
      await payments.expire()
      expect(till.account(ann).tier).toBe(counting(left)?.tier ?? 'free')
    }
  },
)
