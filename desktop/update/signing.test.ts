import { expect, test } from 'vitest'
import { throwAwayKey } from './fixtures/keys.ts'
import { canonical, keyIdOf, sign, verify } from './signing.ts'
import { TRUSTED_KEYS } from './trusted-keys.ts'

const ours = throwAwayKey()
const theirs = throwAwayKey()
const header = () => ({ version: '0.4.81', files: [{ path: 'a', bytes: 1, sha256: 'ab' }] })
const signed = () => sign(header(), ours.privateKey)
const signature = signed().signature

test('canonical text has one form, whatever the order', () => {
  expect(canonical({ b: 1, a: [true, null, 'x'], c: undefined })).toBe(
    '{"a":[true,null,"x"],"b":1}',
  )
})

const MISMATCH = 'its signature does not match its contents'
const STRANGER = 'it was signed by a key this app does not trust'

const CASES: [what: string, header: unknown, answer: string | true][] = [
  ['as signed', signed(), true],
  ['written otherwise', JSON.parse(JSON.stringify({ signature, ...header() }, null, 1)), true],
  ['signed again', sign(signed(), ours.privateKey), true],
  [
    'its members turned round',
    { files: [{ sha256: 'ab', bytes: 1, path: 'a' }], version: '0.4.81', signature },
    true,
  ],
  ['another version', { ...signed(), version: '0.4.82' }, MISMATCH],
  ['a member more', { ...signed(), files: [{ ...header().files[0], more: null }] }, MISMATCH],
  [
    'a stranger under our name',
    {
      ...header(),
      signature: { ...sign(header(), theirs.privateKey).signature, keyId: ours.trusted.id },
    },
    MISMATCH,
  ],
  ['no value', { ...signed(), signature: { ...signature, value: null } }, MISMATCH],
  [
    'nested beyond any use',
    JSON.parse(
      `{"signature":${JSON.stringify(signature)},"a":${'['.repeat(1e5)}${']'.repeat(1e5)}}`,
    ),
    MISMATCH,
  ],
  ['a stranger', sign(header(), theirs.privateKey), STRANGER],
  ['unsigned', header(), 'it is not signed'],
  ['a signature in words', { ...header(), signature: 'Ann' }, 'it is not signed'],
  [
    'another algorithm',
    { ...header(), signature: { ...signature, alg: 'rot13'.repeat(6) } },
    `it is signed a way this version does not accept (${'rot13'.repeat(4)})`,
  ],
]

test.each(CASES)('%s', (_, header, answer) => {
  expect(verify(header, [ours.trusted])).toEqual(
    answer === true ? { ok: true, keyId: ours.trusted.id } : { ok: false, error: answer },
  )
})

test('every key that ships stands beside its own id', () => {
  expect(TRUSTED_KEYS.map(({ publicKey }) => keyIdOf(publicKey))).toEqual(
    TRUSTED_KEYS.map(({ id }) => id),
  )
})
