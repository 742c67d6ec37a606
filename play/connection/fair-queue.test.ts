import { expect, test, vi } from 'vitest'
import { makeQueue } from './fair-queue.ts'

let heard: string[] = []
/** Takes longer than a turn. */
const act = (name: string) => () => {
  const until = performance.now() + 6
  while (performance.now() < until);
  heard.push(name)
}

test('pages of one address take turns, and another address is heard at once', async () => {
  heard = []
  const [first, second, elsewhere] = [makeQueue('home'), makeQueue('home'), makeQueue('away')]
  for (const name of ['1a', '1b', '1c']) first.take(act(name))
  second.take(act('2a'))
  elsewhere.take(act('away'))
  expect(heard).toEqual(['1a', 'away'])
  await vi.waitUntil(() => heard.length === 5)
  expect(heard).toEqual(['1a', 'away', '1b', '2a', '1c'])
})

test('what an act brings about waits until it is whole, and the same page until its promise is kept', async () => {
  heard = []
  const [first, other] = [makeQueue('home'), makeQueue('away')]
  first.take(async () => {
    other.take(act('brought about'))
    heard.push('whole')
    await vi.waitUntil(() => heard.includes('brought about'))
    heard.push('kept')
  })
  first.take(act('after it'))
  await vi.waitUntil(() => heard.length === 4)
  expect(heard).toEqual(['whole', 'brought about', 'kept', 'after it'])
})

test('what a page said is done before the next page is read, or many would fill the memory', async () => {
  heard = []
  for (const name of ['a', 'b', 'c']) {
    makeQueue('home').take(() => {
      act(`${name} read`)()
      process.nextTick(() => makeQueue('home', true).take(act(`${name} done`)))
    })
  }
  await vi.waitUntil(() => heard.length === 6)
  expect(heard).toEqual(['a read', 'a done', 'b read', 'b done', 'c read', 'c done'])
})
