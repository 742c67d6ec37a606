// `npm run payload -- <version> <private key> <file>`: packs the whole program as an update of that version, and signs
// it. The key is an Ed25519 one in PEM, such as `openssl genpkey -algorithm ed25519` prints.
import { existsSync } from 'node:fs'
import { build, checkNode, install, stop } from './prepare.mjs'

const [version = '', key = '', file = ''] = process.argv.slice(2)
if (!/^\d+\.\d+\.\d+$/.test(version) || !key || !file) {
  stop(
    'Say which version it is, who signs it, and where it goes: npm run payload -- 0.4.81 key.pem quorvell-0.4.81.payload',
  )
}
if (!existsSync(key)) stop(`There is no key at ${key}.`)
checkNode()
install()
build()
// Not before: only now its loader is sure to be there.
const { register } = await import('tsx/esm/api')
register()
const { writePayload } = await import('./write-payload.ts')
await writePayload(version, key, file).catch(({ message }) => stop(message))
