// Browsers that no other test knows, each driven in the language that it speaks. They end with the test.
import { spawn } from 'node:child_process'
import { EventEmitter, once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { onTestFinished, vi } from 'vitest'
import { WebSocket } from 'ws'
import { findFirefox, findOldChromium, findWebKit } from '../tools/other-browsers.mjs'
import { startScreen } from './screen.ts'
import { unusedPort } from './unused-port.ts'

/** A browser may take its time on a busy machine. */
const WAIT = { timeout: 30_000 }

/**
 * Pixels from the top left of the viewport, which is where pointer moves are counted from unless
 * they say otherwise.
 */
export interface Place {
  x: number
  y: number
}

/** One page of it, with a mouse and a keyboard. */
export interface OtherBrowser {
  /**
   * Resolves once the page has loaded, with each of the three drivers.
   */
  open(address: string): Promise<unknown>
  /** What an expression comes to in the page, if JSON can hold it. */
  read(expression: string): Promise<unknown>
  /** Presses the mouse at one place and lets go of it at another. */
  drag(from: Place, to: Place): Promise<unknown>
  /**
   * Goes to whatever has the focus, so a field must have been pressed before.
   */
  type(words: string): Promise<unknown>
}

export interface Guest {
  name: string
  /** Null where there is none. */
  program: string | null
  /**
   * Registers its own clean-up with onTestFinished, so it has to be called while a test runs.
   */
  start(program: string): Promise<OtherBrowser>
}

export const GUESTS: Guest[] = [
  { name: 'Safari’s engine', program: findWebKit(), start: startWebKit },
  { name: 'Firefox', program: findFirefox(), start: startFirefox },
  { name: 'Chromium 116', program: findOldChromium(), start: startChromium },
]

/** It can't do without a screen. */
async function startWebKit(program: string): Promise<OtherBrowser> {
  const screen = await startScreen()
  const port = await unusedPort()
  const env = { ...process.env, DISPLAY: screen.name }
  const driver = spawn(program, [`--port=${port}`], { env, stdio: 'ignore' })
  onTestFinished(() => {
    driver.kill()
    // And with it the browser's window.
    screen.close()
  })
  // Sends one WebDriver command. An empty path begins a session, and later paths start with its
  // id. A refusal carries its message inside value, which becomes the error.
  async function ask(path: string, asked: object) {
    const address = `http://127.0.0.1:${port}/session${path}`
    const response = await fetch(address, { method: 'POST', body: JSON.stringify(asked) })
    const { value } = (await response.json()) as { value: Record<string, unknown> }
    if (!response.ok) throw new Error(String(value.message))
    return value
  }
  // The driver may not listen yet right after the spawn, so a refused request is simply made
  // again.
  const begun = await vi.waitFor(() => ask('', { capabilities: {} }), WAIT)
  const page = `/${begun.sessionId}`
  return {
    open: (url) => ask(`${page}/url`, { url }),
    // The script is taken as the body of a function, so without the return nothing would come
    // back.
    read: (expression) =>
      ask(`${page}/execute/sync`, { script: `return (${expression})`, args: [] }),
    drag: (from, to) => ask(`${page}/actions`, { actions: dragging(from, to) }),
    type: (words) => ask(`${page}/actions`, { actions: typing(words) }),
  }
}

async function startFirefox(program: string): Promise<OtherBrowser> {
  const profile = mkdtempSync(join(tmpdir(), 'firefox-'))
  const options = ['--headless', '--no-remote', '--profile', profile, '--remote-debugging-port=0']
  const browser = spawn(program, options, { stdio: ['ignore', 'ignore', 'pipe'] })
  // Listened for before the kill, so that the end can't be missed. The profile goes only after it,
  // as a running Firefox may still write there.
  const ended = once(browser, 'close')
  onTestFinished(async () => {
    browser.kill()
    await ended
    rmSync(profile, { recursive: true, force: true, maxRetries: 5 })
  })
  // Port 0 lets the system pick a free one, and only this output tells which. It comes in pieces,
  // so it is gathered and searched as a whole at each try.
  let printed = ''
  browser.stderr.on('data', (text) => {
    printed += text
  })
  const line = await vi.waitFor(() => {
    const [, address] = /listening on (ws:\S+)/.exec(printed) ?? []
    if (!address) throw new Error(`Firefox doesn’t listen:\n${printed}`)
    return new WebSocket(`${address}/session`)
  }, WAIT)
  await once(line, 'open')
  // Commands share one socket, so an answer finds its caller by id: the answer to command 3 is
  // emitted as “3”. A message without an id is emitted as “undefined”, which nobody awaits.
  const answers = new EventEmitter()
  line.on('message', (text) => {
    const answer = JSON.parse(String(text))
    answers.emit(String(answer.id), answer)
  })
  let asked = 0
  async function ask(method: string, params: object) {
    const id = ++asked
    // The listener stands before the command goes out, so no answer can come too early.
    const answered = once(answers, String(id))
    line.send(JSON.stringify({ id, method, params }))
    const [{ error, message, result }] = await answered
    if (error) throw new Error(`${method}: ${message}`)
    return result
  }
  await ask('session.new', { capabilities: {} })
  const { contexts } = await ask('browsingContext.getTree', {})
  const { context } = contexts[0]
  return {
    open: (url) => ask('browsingContext.navigate', { context, url, wait: 'complete' }),
    // The protocol describes results in a form of its own, so the page turns them into JSON text
    // first. An undefined result has no such text and is read as null.
    async read(expression) {
      const { result, exceptionDetails } = await ask('script.evaluate', {
        expression: `JSON.stringify(${expression})`,
        target: { context },
        awaitPromise: false,
      })
      // An expression that throws still counts as an answered command, so ask lets it through and
      // it is raised here.
      if (exceptionDetails) throw new Error(exceptionDetails.text)
      return JSON.parse(result.value ?? 'null')
    },
    drag: (from, to) => ask('input.performActions', { context, actions: dragging(from, to) }),
    type: (words) => ask('input.performActions', { context, actions: typing(words) }),
  }
}

async function startChromium(executablePath: string): Promise<OtherBrowser> {
  const browser = await chromium.launch({ executablePath })
  onTestFinished(() => browser.close())
  const page = await browser.newPage()
  return {
    open: (address) => page.goto(address),
    read: (expression) => page.evaluate(expression),
    async drag(from, to) {
      await page.mouse.move(from.x, from.y)
      await page.mouse.down()
      // Moves in between let the page see the mouse travel while its button is down.
      await page.mouse.move(to.x, to.y, { steps: 3 })
      await page.mouse.up()
    },
    type: (words) => page.keyboard.type(words),
  }
}

/** What both of the first two understand. */
const dragging = (from: Place, to: Place) => [
  {
    type: 'pointer',
    id: 'mouse',
    actions: [
      { type: 'pointerMove', ...from },
      { type: 'pointerDown', button: 0 },
      { type: 'pointerMove', ...to, duration: 50 },
      { type: 'pointerUp', button: 0 },
    ],
  },
]
/**
 * Spreading splits by code points, so a simple emoji stays one key. “Bram” gives eight actions,
 * down and up for each letter.
 */
const typing = (words: string) => [
  {
    type: 'key',
    id: 'keyboard',
    actions: [...words].flatMap((value) => [
      { type: 'keyDown', value },
      { type: 'keyUp', value },
    ]),
  },
]
