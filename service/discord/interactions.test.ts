import { generateKeyPairSync, sign } from 'node:crypto'
import { expect, test } from 'vitest'
import { openCommunity } from '../../tests/open-community.ts'
import { verify } from './interactions.ts'

const AT = 1_800_000_000
const { publicKey, privateKey } = generateKeyPairSync('ed25519')
const KEY = publicKey.export({ format: 'der', type: 'spki' }).subarray(-32).toString('hex')
const BODY = Buffer.from('{"type":1}')
const signed = (text: string) => sign(null, Buffer.from(text), privateKey).toString('hex')
const RIGHT = signed(`${AT}${BODY}`)

test.each<[string, boolean, Parameters<typeof verify>]>([
  ['signed just now', true, [KEY, RIGHT, `${AT}`, BODY, AT * 1000]],
  ['signed 300 seconds ago', true, [KEY, RIGHT, `${AT}`, BODY, (AT + 300) * 1000]],
  ['signed 301 seconds ago', false, [KEY, RIGHT, `${AT}`, BODY, (AT + 301) * 1000]],
  ['from a clock that runs ahead', true, [KEY, RIGHT, `${AT}`, BODY, (AT - 200) * 1000]],
  ['with a changed byte', false, [KEY, RIGHT, `${AT}`, Buffer.from('{"type":2}'), AT * 1000]],
  ['with another time', false, [KEY, RIGHT, `${AT + 1}`, BODY, AT * 1000]],
  ['signed without its time', false, [KEY, signed(`${BODY}`), `${AT}`, BODY, AT * 1000]],
  ['with something after the signature', false, [KEY, `${RIGHT}zz`, `${AT}`, BODY, AT * 1000]],
  ['for a key that is none', false, ['f'.repeat(64), RIGHT, `${AT}`, BODY, AT * 1000]],
  ['without a time', false, [KEY, signed(`soon${BODY}`), 'soon', BODY, AT * 1000]],
  ['without a body', false, [KEY, RIGHT, `${AT}`, {}, AT * 1000]],
])('a request %s counts: %s', (_, counts, given) => {
  expect(verify(...given)).toBe(counts)
})

test('the button under the rules opens the server, and says how to connect', async () => {
  const community = await openCommunity()
  const { standIn, accounts } = community
  const agree = (user: string) => standIn.press(user, community.channel('rules'), 'rules:agree')
  const stranger = standIn.join('Stranger').id
  const { data } = await agree(stranger)
  expect(data).toEqual({
    content: expect.stringMatching(/\n.*\n🔗 .*\/discord\/connect$/),
    flags: 64,
  })
  expect(community.roles(stranger)).toEqual(['✅ Member'])

  const { user, account } = await community.member('Ann', { tier: 'pro' })
  expect(await agree(user)).toMatchObject({ data: { content: expect.not.stringContaining('🔗') } })
  expect(community.roles(user)).toEqual(['💎 Pro', '✅ Member'])

  // Discord waits three seconds for the answer.
  await accounts.update(account.id, { tier: 'elite' })
  const release = standIn.hold(/GET .*members/)
  const began = Date.now()
  await agree(user)
  expect(Date.now() - began).toBeLessThan(3000)
  release()

  const { members } = standIn.guild
  standIn.refuse(/PUT .*roles/, 403, 'Missing Permissions')
  expect(await agree(stranger)).toMatchObject({
    data: { content: 'Something went wrong letting you in. Please ping a ⚔️ Moderator.' },
  })
  expect(members.size).toBe(4)
})

test('nothing is answered without its signature, and an old button says that it is one', async () => {
  const community = await openCommunity()
  const { site, standIn } = community
  const forged = await fetch(`${site}/api/discord/interactions`, {
    method: 'POST',
    body: '{"type":1}',
  })
  expect([forged.status, await forged.json()]).toEqual([401, { error: 'bad signature' }])
  const { id } = standIn.join('Ann')
  const rules = community.channel('rules')
  const content = 'That button isn’t in use any more.'
  expect(await standIn.press(id, rules, 'old')).toMatchObject({ data: { content } })
  expect(await standIn.fill(id, rules, 'old', 'x')).toMatchObject({
    data: { content: 'That isn’t something this bot does.' },
  })
})
