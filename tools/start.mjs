// `npm start`: installs what is missing, builds what is out of date, and starts the game server.
import { pathToFileURL } from 'node:url'
import { build, checkNode, install, ROOT } from './prepare.mjs'

checkNode()
install()
build()
await import(pathToFileURL(`${ROOT}/build/server/start.js`).href)
