// What the GM plays, as a player hears it: their browser's own sound is listened to.
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { barriers, hostSalt, joinSalt } from './browser.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { browser } from './own-browser.ts'
import { type Player, sitDown } from './player.ts'

/**
 * Measures the sound in a listener's real page while a GM steers the music from outside it. The
 * table is opened in a browser, but its seat token then goes to a bare client, whose requests
 * start and stop the music. Server, GM and page are shared by the three tests, which run in order:
 * a track, a reload or a script added by one of them is still there for the next.
 */
let server: GameServer
let gm: Player
let page: Page
// An init script reaches only documents loaded after it was added, so the listener, who has
// already joined, must reload before LISTEN can wrap connect.
beforeAll(async () => {
  server = await startServer({ env: { QUORVELL_HOST_TIER: 'pro' } })
  const host = await hostSalt(browser, server.url)
  const token = await host.evaluate<string>("localStorage.getItem('quorvell:seat')")
  page = await joinSalt(browser, host, 'Bram', { viewport: { width: 390, height: 800 } })
  await page.context().addInitScript(LISTEN)
  await page.reload()
  gm = await sitDown(server.url, 'Ada', { roomId: host.url().split('/').at(-1), token })
})
afterAll(async () => {
  gm?.close()
  await server?.stop()
  removeData(server)
})

/** Whatever goes to the loudspeaker also goes to a meter. */
const LISTEN = `
  const connect = AudioNode.prototype.connect
  AudioNode.prototype.connect = function (to, ...rest) {
    if (to === this.context.destination) {
      window.meter = this.context.createAnalyser()
      connect.call(this, meter)
    }
    return connect.call(this, to, ...rest)
  }`
/**
 * The peak of the newest stretch of samples, whatever its sign: -0.3 and 0.1 give 0.3. It fails
 * until something is connected to the loudspeaker, since only that makes a meter.
 */
const loudest = () =>
  page.evaluate<number>(`(() => {
    const samples = new Float32Array(meter.fftSize)
    meter.getFloatTimeDomainData(samples)
    return Math.max(...samples.map(Math.abs))
  })()`)

test('a mood is heard once somebody allows it, and not while they mute it', async () => {
  await gm.ask('gm:music:play', { mood: 'battle' })
  await page.getByRole('alertdialog', { name: 'Table music' }).waitFor()
  expect(await barriers(page)).toEqual([])
  await page.getByRole('button', { name: 'Allow sound' }).click()
  // Polled, as sound needn't start or stop at the very moment of a click. The gap between 0.005
  // and 0.0001 keeps faint remains from passing for either state.
  await expect.poll(loudest).toBeGreaterThan(0.005)
  await page.getByRole('button', { name: 'Mute' }).click()
  await expect.poll(loudest).toBeLessThan(0.0001)
  await page.getByRole('button', { name: 'Unmute' }).click()
  await expect.poll(loudest).toBeGreaterThan(0.005)
  expect(await barriers(page)).toEqual([])
  await gm.ask('gm:music:stop')
  await expect.poll(loudest).toBeLessThan(0.0001)
  expect(await page.getByLabel('Music volume').count()).toBe(0)
})

/** So many seconds of silence. */
function wav(seconds: number): Buffer {
  const rate = 8000
  const head = Buffer.alloc(44)
  head.write('RIFF')
  // A RIFF length leaves out the first 8 bytes: 30 seconds are 240000 bytes of samples, so this is
  // 240036.
  head.writeUInt32LE(36 + seconds * rate, 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  head.writeUInt16LE(1, 20)
  head.writeUInt16LE(1, 22)
  head.writeUInt32LE(rate, 24)
  head.writeUInt32LE(rate, 28)
  head.writeUInt16LE(1, 32)
  head.writeUInt16LE(8, 34)
  head.write('data', 36)
  head.writeUInt32LE(seconds * rate, 40)
  // Samples of eight bits are unsigned, so their middle, 128, is silence.
  return Buffer.concat([head, Buffer.alloc(seconds * rate, 128)])
}

test('who comes late hears a track where the others are, as loud as GM and listener have it', async () => {
  // The space is percent-encoded for the header; the page shows the track as “Long road”.
  await fetch(`${server.url}/api/tables/${gm.reply.roomId}/music`, {
    method: 'POST',
    headers: { 'X-Seat-Token': gm.token, 'X-File-Name': 'Long%20road.wav' },
    body: new Uint8Array(wav(30)),
  })
  const shelf = () => gm.last('room')?.music.tracks ?? []
  await gm.until(() => shelf().length > 0, 'of the track')
  await gm.ask('gm:music:play', { file: shelf()[0]?.file })
  await gm.ask('gm:music:volume', { volume: 0.5 })
  // The reload makes the listener the late one. By then the track has run for 1.5 seconds, and the
  // bound of 1.4 leaves a little room.
  await new Promise((resolve) => setTimeout(resolve, 1500))
  await page.reload()
  await page.getByText('Long road').waitFor()
  const playing = () =>
    page.evaluate<{ paused: boolean; place: number; volume: number }>(`(() => {
      const { paused, currentTime, volume } = document.querySelector('audio')
      return { paused, place: currentTime, volume }
    })()`)
  await expect.poll(async () => (await playing()).paused).toBe(false)
  const { place, volume } = await playing()
  expect(place).toBeGreaterThan(1.4)
  expect(place).toBeLessThan(15)
  // Everything at 0.8, music at 0.6, the table at 0.5.
  expect(volume).toBeCloseTo(0.24)
  expect(browser.faults).toEqual([])
})

test('whoever’s phone can’t play a track reads so beside its name', async () => {
  await fetch(`${server.url}/api/tables/${gm.reply.roomId}/music`, {
    method: 'POST',
    headers: { 'X-Seat-Token': gm.token, 'X-File-Name': 'Rain.ogg' },
    body: 'OggS',
  })
  const track = () => gm.last('room')?.music.tracks.find(({ label }) => label === 'Rain')
  await gm.until(() => track() !== undefined, 'of the track')
  await gm.ask('gm:music:play', { file: track()?.file })
  const music = page.getByRole('status').filter({ hasText: 'Rain' })
  await music.waitFor()
  // Read before the reload, so that the note further down can be put down to the replaced
  // canPlayType.
  expect(await music.textContent()).not.toContain('can’t play')
  await page.addInitScript(`HTMLMediaElement.prototype.canPlayType = () => ''`)
  await page.reload()
  await music.getByText('this device can’t play it').waitFor()
})
