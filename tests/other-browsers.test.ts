// A friend's first minutes at a table, in the browsers that friends bring.
import { expect, onTestFinished, test, vi } from 'vitest'
import { GUESTS, type OtherBrowser, type Place } from './other-browsers.ts'
import { server } from './own-server.ts'
import { sitDown } from './player.ts'

/** The middle of what has this name, once nothing lies over it. */
const PLACE_OF = `((name) => {
  const things = [...document.querySelectorAll('button, input')]
  const named = things.filter((thing) =>
    [thing.ariaLabel, thing.title, thing.labels?.[0]?.textContent, thing.textContent]
      .some((words) => words?.trim() === name))
  for (const thing of named) {
    const box = thing.getBoundingClientRect()
    const place = { x: Math.round(box.x + box.width / 2), y: Math.round(box.y + box.height / 2) }
    if (thing.contains(document.elementFromPoint(place.x, place.y))) return place
  }
  return null
})`

/** How much the fog covers where somebody stands in the middle of the map, and in its corner: from 0 to 255. */
const FOG = `(() => {
  const canvas = document.querySelector('canvas.map-fog')
  return [0.45, 0.1].map((at) =>
    canvas?.getContext('2d').getImageData(canvas.width * at, canvas.height * at, 1, 1).data[3])
})()`

/**
 * Four walls that close a square around the middle: 0.3 gives the upper and the left one, 0.7 the
 * lower and the right one. A token at 0.5 stands inside. Of the two spots that FOG reads, 0.45
 * lies inside and 0.1 outside, hence the 0 and 255 expected of it.
 */
const ROOM = [0.3, 0.7].flatMap((at) => [
  { x1: 0.3, x2: 0.7, y1: at, y2: at },
  { x1: at, x2: at, y1: 0.3, y2: 0.7 },
])

/**
 * Two readings in a row must agree before a place counts, so the very first never does.
 */
async function find(browser: OtherBrowser, name: string): Promise<Place> {
  let before = ''
  return vi.waitFor(
    async () => {
      const place = await browser.read(`${PLACE_OF}(${JSON.stringify(name)})`)
      // What still moves would be missed.
      const stood = before === JSON.stringify(place)
      // Kept before the throw, or the next try would have nothing to agree with.
      before = JSON.stringify(place)
      if (!place || !stood) throw new Error(`“${name}” isn’t there.`)
      return place as Place
    },
    { timeout: 30_000, interval: 100 },
  )
}

/**
 * A drag that ends where it began is a click. It also puts the focus into a field, which type
 * needs, as it names no target.
 */
async function press(browser: OtherBrowser, name: string): Promise<void> {
  const place = await find(browser, name)
  await browser.drag(place, place)
}

for (const { name, program, start } of GUESTS) {
  test.runIf(program)(
    `in ${name} a friend sits down, speaks, rolls, and sees the room that they stand in`,
    async () => {
      // Gives each browser a room of its own on the shared server: “Chromium 116” becomes
      // chromium-116.
      const roomId = name.toLowerCase().replace(/[^a-z0-9]+/g, '-')
      const gm = await sitDown(server.url, 'Ada', { roomId, gameName: 'Salt' })
      onTestFinished(gm.close)
      const browser = await start(program ?? '')
      // Session storage belongs to an origin, so a page of this server has to be open before the
      // mark can be set, and the mark has to be there before the game loads.
      await browser.open(`${server.url}/icon.svg`)
      await browser.read(`sessionStorage.setItem('quorvell:splash-seen', '1')`)
      await browser.open(`${server.url}/game/${roomId}`)
      await press(browser, 'Your name')
      await browser.type('Bram')
      await press(browser, 'Join Salt')

      await press(browser, 'Message')
      await browser.type('I listen at the door.')
      await press(browser, 'Send')
      const said = () => gm.lines().findLast((line) => line.type === 'chat')?.text
      await expect.poll(said).toBe('I listen at the door.')
      await press(browser, 'Roll 1d20')
      const rolled = () => gm.lines().findLast((line) => line.type === 'roll')?.total
      // Waits for the roll first, because the expectation after it turns the total into text just
      // once and would otherwise hold the page against “undefined”.
      await expect.poll(rolled).toBeDefined()
      const shown = `document.querySelector('[aria-label^="Total "]')?.textContent`
      await expect.poll(() => browser.read(shown)).toBe(String(rolled()))

      const { id: seatId } = gm.last('players')?.find((player) => player.name === 'Bram') ?? {}
      for (const wall of ROOM) await gm.ask('map:wall:add', wall)
      await gm.ask('map:token:add', { label: 'Bram', x: 0.5, y: 0.5, seatId })
      await gm.ask('map:fog:set', { on: true })
      await expect.poll(() => browser.read(FOG)).toEqual([0, 255])
      const token = await find(browser, 'Bram')
      await browser.drag(token, { x: token.x + 30, y: token.y })
      // The token began at 0.5. The move is looked for in what the GM receives, so it must have
      // gone through the server.
      await expect.poll(() => gm.last('room')?.tokens[0]?.x).toBeGreaterThan(0.5)
    },
    120_000,
  )
}
