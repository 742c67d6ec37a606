// What a table notices of a sign-in on the same server, where ten thousand have an account: how long it waits for
// an answer while the password is hashed and the accounts are written.
import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { fileFor } from '../ground/files/file-names.ts'
import { tokenHash } from '../ground/secrets/tokens.ts'
import { serialise } from '../play/store/serialise.ts'
import type { Device } from '../service/accounts/account.ts'
import { hashPassword } from '../service/accounts/passwords/hash.ts'
import { report } from '../tools/measure.ts'
import { removeData, startServer } from './game-server.ts'
import { playedTable } from './payloads.ts'
import { sitDown } from './player.ts'

const ACCOUNTS = 10_000
const SIGN_INS = 20
const PASSWORD = 'nine lanterns under the bridge'

const built = spawnSync('node_modules/.bin/tsc', ['-p', 'tsconfig.build.json'], {
  stdio: 'inherit',
})
// The status is null when the compiler couldn't be run at all, and that ends the bench too.
if (built.status !== 0) process.exit(1)

const data = mkdtempSync(join(tmpdir(), 'sign-in-'))
const dir = join(data, 'accounts')
for (const folder of [dir, join(data, 'tables')]) mkdirSync(folder)
/**
 * The id stands after the spread so that it wins over one from the serialised table. The file's
 * name and the player's `roomId` both use it.
 */
const table = { ...serialise(playedTable('Dragon Keep')), id: 'Dragon Keep' }
writeFileSync(fileFor(join(data, 'tables'), table.id), JSON.stringify(table))

/**
 * One hash serves all the accounts, since they share a password. Hashing it ten thousand times
 * would only delay the start.
 */
const passwordHash = await hashPassword(PASSWORD, 'bench')
/**
 * An account keeps the hash of a device's token, while the cookie carries the token itself. The
 * cookie `here-7` therefore belongs to the first device of account 7.
 */
const device = (token: string): Device => {
  return { id: tokenHash(token), label: 'Firefox on Linux', firstSeen: 0, lastSeen: 0 }
}
const accounts = Array.from({ length: ACCOUNTS }, (_, place) => ({
  id: `account-${place}`,
  username: `member-${place}`,
  email: `member-${place}@example.org`,
  passwordHash,
  devices: ['here', 'phone', 'laptop', 'work'].map((name) => device(`${name}-${place}`)),
}))
writeFileSync(join(dir, 'accounts.json'), JSON.stringify({ accounts }))

const server = await startServer({
  data,
  env: { QUORVELL_ACCOUNTS: 'on', QUORVELL_ACCOUNTS_DIR: dir, QUORVELL_PWNED: '0' },
})
const player = await sitDown(server.url, 'Newcomer', { roomId: table.id })

async function signIn(place: number): Promise<void> {
  const response = await fetch(`${server.url}/api/auth/login`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Cookie: `qv_device=here-${place}` },
    body: JSON.stringify({ login: `member-${place}`, password: PASSWORD }),
  })
  // A refused sign-in must not count as a quick one.
  if (response.status !== 200) throw new Error(await response.text())
}

/** The longest that the table waited for an answer while something else went on. */
async function longestWait(meanwhile: Promise<void>): Promise<number> {
  let [longest, over] = [0, false]
  const end = meanwhile.finally(() => {
    over = true
  })
  while (!over) {
    const asked = performance.now()
    await player.ask('character:finishRest')
    longest = Math.max(longest, performance.now() - asked)
    await pause(1)
  }
  await end
  return longest
}

// Warms the server up, and its result is thrown away.
await longestWait(pause(1000))
const quiet = await longestWait(pause(1000))
const first = await longestWait(signIn(0))
const waits: number[] = []
for (let place = 1; place <= SIGN_INS; place++) waits.push(await longestWait(signIn(place)))
// Without the comparison the numbers would be sorted as text, with 10 before 9.
waits.sort((a, b) => a - b)
/**
 * Accounts 9999 down to 9980, none of which has signed in before, as the loop above took 1 to 20.
 */
const crowd = Array.from({ length: SIGN_INS }, (_, place) => signIn(ACCOUNTS - 1 - place))
const crowded = await longestWait(Promise.all(crowd).then(() => {}))

report('the longest wait at a table when nobody signs in', quiet)
report(`the same during the first sign-in among ${ACCOUNTS} accounts`, first, 50)
// With twenty sorted waits this is the eleventh, the upper of the two in the middle.
report('during any other', waits[SIGN_INS / 2] ?? Number.NaN, 50)
report(`during ${SIGN_INS} at once`, crowded)
player.close()
await server.stop()
removeData({ data })
