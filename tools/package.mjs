// `npm run desktop:package`: every installer of the app that this machine can make, in `dist`. Name the service that the
// app is for in QUORVELL_SERVICE.
import { ensureChromium } from './chromium.mjs'
import { build, checkNode, install, stop } from './prepare.mjs'

if (process.platform !== 'linux')
  stop('The installers are made on Linux, also the one for Windows.')
checkNode()
install()
// It draws the icon.
ensureChromium(stop)
build()
// Not before: only now its loader is sure to be there.
const { register } = await import('tsx/esm/api')
register()
const { makeInstallers } = await import('./installers/all.ts')
await makeInstallers().catch(({ message }) => stop(message))
