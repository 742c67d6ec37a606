// `npm run desktop`: builds what is out of date and opens the app. It stays until the app ends, and ends with its code.
import { spawn } from 'node:child_process'
import { buildApp, checkNode, install, stop } from './prepare.mjs'

checkNode()
install()
buildApp()
const app = spawn(process.execPath, ['build/desktop/boot.js'], { stdio: 'inherit' })
app.on('error', (fault) => stop(`The app could not be started: ${fault.message}`))
app.on('exit', (code) => process.exit(code ?? 1))
// Ctrl+C reaches the app as well, which first keeps every game.
process.on('SIGINT', () => {})
for (const signal of ['SIGTERM', 'SIGHUP']) process.on(signal, () => app.kill(signal))
