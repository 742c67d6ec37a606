// What somebody waits for who opens the app and presses Host, and what it costs their computer while it only stands
// there.
import { setTimeout as wait } from 'node:timers/promises'
import { report, reportShare } from '../tools/measure.ts'
import { installApp, makePerson } from './desktop-app.ts'
import { startScreen } from './screen.ts'

const STARTS = 5
const IDLE_S = 30

const installed = await installApp('0.1.0')
const screen = await startScreen()
const ada = await makePerson(installed, {
  DISPLAY: screen.name,
  QUORVELL_SERVICE: 'http://127.0.0.1:9',
})

const starts: number[] = []
const games: number[] = []
// One start after the other, each ended by quit. Two at once would share the person's data and
// slow each other down.
for (let start = 0; start < STARTS; start++) {
  let began = performance.now()
  const { launcher, window, quit } = await ada.start()
  // It comes from the app.
  await launcher.getByText('Game version').waitFor()
  starts.push(performance.now() - began)
  // Neither the key nor the pause is measured: the clock is set anew just before the click.
  await launcher.keyboard.press('Shift')
  await wait(1500)
  began = performance.now()
  await launcher.getByRole('button', { name: 'Host Game' }).click()
  const game = await window(/\?host/)
  // Whichever of the two appears first counts as the first picture.
  await game.locator('.splash-die, .gate-form').first().waitFor()
  games.push(performance.now() - began)
  await quit()
}
/**
 * The median, so one slow start doesn't decide the result. Of five times, 5 >> 1 is 2, the third
 * after sorting. The list is sorted in place, and an empty one gives NaN.
 */
const middle = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1] ?? Number.NaN
report('from the start to a launcher that answers', middle(starts), 2500)
report('from Host to the first picture in the game window', middle(games), 3000)

const { quit } = await ada.start()
// Lets the work of starting settle, so it isn't counted as idling.
await wait(5000)
const before = ada.cpuSeconds()
await wait(IDLE_S * 1000)
/**
 * cpuSeconds is read twice and the difference counts. 0.15 seconds used within 30 would be 0.5
 * percent of one core.
 */
const used = ((ada.cpuSeconds() - before) / IDLE_S) * 100
reportShare('of one core, while only the launcher is open', used, 1)
await quit()
await ada.remove()
installed.remove()
screen.close()
