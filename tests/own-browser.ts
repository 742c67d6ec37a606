// One browser for all tests of the file that imports this. It closes after the last of them.
import { afterAll } from 'vitest'
import { startBrowser } from './browser.ts'

export const browser = await startBrowser()
afterAll(() => browser.close())
