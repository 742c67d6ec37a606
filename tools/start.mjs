// `npm start`: installs what is missing, builds what is out of date, and starts the game server.
import { pathToFileURL } from 'node:url'
import { build, checkNode, install, ROOT } from './prepare.mjs'

checkNode()
install()
build()
// Not before: while it builds, the developers' packages are needed too.
process.env.NODE_ENV ??= 'production'
await import(pathToFileURL(`${ROOT}/build/server/start.js`).href)
