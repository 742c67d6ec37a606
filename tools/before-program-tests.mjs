// What the tests in `tests/` need, whoever runs them and however few: a browser, and the program as it is now.
import { ensureChromium } from './chromium.mjs'
import { build, stop } from './prepare.mjs'

export function setup() {
  ensureChromium(stop)
  build()
}
