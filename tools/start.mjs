// `npm start`: installs what is missing, builds what is out of date, and starts the game server. A service is built by
// whoever looks after it; its start only runs what is there, or a changed setting could keep it from coming back.
import { existsSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import { build, checkNode, install, mayBuild, ROOT, stop } from './prepare.mjs'

const SERVER = `${ROOT}/build/server/start.js`
const isService = process.env.QUORVELL_CHILD === '1'

checkNode()
if (!isService && mayBuild()) {
  install()
  build()
} else if (!existsSync(SERVER)) {
  stop('Quorvell isn’t built yet. Run “npm run build” as the user who owns this folder.')
} else if (!isService) {
  console.log('  Nothing can be written to this folder, so Quorvell runs as it was built.')
}
// Not before: while it builds, the developers' packages are needed too.
process.env.NODE_ENV ??= 'production'
await import(pathToFileURL(SERVER).href)
