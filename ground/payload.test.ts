import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gunzipSync, gzipSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { MAGIC, MAX_UNPACKED, pack, sha256, unpack, unpackTo, verifyFolder } from './payload.ts'

const file = (path: string, content: string) => ({ path, bytes: Buffer.from(content) })
const FILES = [file('server/start.js', 'rolls every die'), file('systems/a.system.json', '{}')]
const scratch = () => mkdtempSync(join(tmpdir(), 'payload-'))

/** A container around whatever header somebody may write. */
function container(header: unknown, content = '', length?: string): Buffer {
  const text = typeof header === 'string' ? header : JSON.stringify(header)
  return gzipSync(`${MAGIC}\n${length ?? Buffer.byteLength(text)}\n${text}${content}`)
}

test('what is packed comes out again, and stays whole on the disk', async () => {
  const { bytes, header } = pack(FILES, {
    version: '0.4.81',
    shell: '0.4.0',
    sign: (made) => Object.assign(made, { signature: 'Ann' }),
  })
  expect(header).toMatchObject({ format: MAGIC, version: '0.4.81', shell: '0.4.0' })
  expect(unpack(bytes)).toEqual({ header: { ...header, signature: 'Ann' }, files: FILES })

  const folder = join(scratch(), '0.4.81')
  mkdirSync(`${folder}.part`)
  writeFileSync(join(`${folder}.part`, 'left by a power cut'), '')
  await unpackTo(bytes, folder)
  expect(readdirSync(folder).sort()).toEqual(['payload.json', 'server', 'systems'])
  expect(readFileSync(join(folder, 'server/start.js'), 'utf8')).toBe('rolls every die')
  expect(verifyFolder(folder)).toEqual({ ok: true, header: unpack(bytes).header })
  await expect(unpackTo(bytes, folder)).rejects.toThrow(`${folder} is already there`)

  writeFileSync(join(folder, 'server/start.js'), 'rolls every diE')
  expect(verifyFolder(folder)).toEqual({ ok: false, error: 'server/start.js is damaged' })
})

const entry = (path: unknown, content = 'x', more = {}) => ({
  files: [{ path, bytes: content.length, sha256: sha256(Buffer.from(content)), ...more }],
})
const UNREADABLE = 'that payload’s header is not readable'

type Refused = [what: string, bytes: Buffer, refusal: string]
const REFUSED: Refused[] = [
  ['no gzip', Buffer.from('hello'), 'that file is not a readable payload (incorrect header check)'],
  ['one line', gzipSync(`${MAGIC}\n`), 'that file is not a payload'],
  [
    'a newer kind',
    gzipSync('quorvell-payload/2\n2\n{}'),
    'that file is not a Quorvell payload, or is a newer kind this version cannot read',
  ],
  ...['0', '-5', '2.5', '', '3', '4194305'].map((length): Refused => {
    return [`a header of "${length}" bytes`, container('{}', '', length), UNREADABLE]
  }),
  ['a header that is no JSON', container('{"files":'), UNREADABLE],
  ['no list of files', container({ files: {} }), 'that payload lists no files'],
  ...['a/../b', '/etc/x', 'a\\b', 'C:x', 'a//b', 'a b', '@a/b', ''].map((path): Refused => {
    const refusal = `that payload wants to write "${path}", which is not allowed`
    return [`the path "${path}"`, container(entry(path), 'x'), refusal]
  }),
  ['a path that is no text', container(entry({ toString: 1 }), 'x'), 'that payload wants to write'],
  ['a file cut short', container(entry('a', 'xyz'), 'xy'), 'that payload is truncated at "a"'],
  [
    'a size that is no size',
    container(entry('a', 'x', { bytes: -1 }), 'x'),
    'that payload is truncated at "a"',
  ],
  ['a changed file', container(entry('a'), 'y'), '"a" in that payload is damaged'],
]
test.each(REFUSED)('%s is refused', (_, bytes, refusal) => {
  expect(() => unpack(bytes)).toThrow(refusal)
})

test('a small download can’t fill the memory', () => {
  const largest = container(entry('a'), 'x')
  const room = MAX_UNPACKED - gunzipSync(largest).length
  const padded = (bytes: number) =>
    gzipSync(Buffer.concat([gunzipSync(largest), Buffer.alloc(bytes)]), { level: 1 })
  expect(unpack(padded(room)).files).toHaveLength(1)
  expect(() => unpack(padded(room + 1))).toThrow('that file is not a readable payload')
})

test('a path that names the folder itself leaves no version behind', async () => {
  const folder = join(scratch(), '1.0')
  const unpacked = unpackTo(container(entry('.'), 'x'), folder)
  await expect(unpacked).rejects.toThrow('outside its folder (".")')
  expect(existsSync(folder)).toBe(false)
  expect(() => pack([file('../x', '')])).toThrow('a payload cannot contain "../x"')
})

test.each([
  ['nothing', undefined, 'no payload.json'],
  ['half a header', '{"format":', 'no payload.json'],
  ['another header', '{"files":[]}', 'not a payload folder'],
  ['a path that climbs', { format: MAGIC, ...entry('../x') }, 'bad path "../x"'],
  ['a path that is no text', { format: MAGIC, ...entry({ toString: 1 }) }, 'bad path ""'],
  ['a file less', { format: MAGIC, ...entry('a') }, 'a is missing'],
])('a folder with %s is no version', (_, header, error) => {
  const folder = scratch()
  const text = typeof header === 'object' ? JSON.stringify(header) : header
  if (text !== undefined) writeFileSync(join(folder, 'payload.json'), text)
  expect(verifyFolder(folder)).toEqual({ ok: false, error })
})
