import { expect, test } from 'vitest'
import { PAYLOADS } from '../../tests/payloads.ts'
import {
  assetResponse,
  decodeAssetResponse,
  encodeAssetResponse,
  MAX_ASSET_BYTES,
  MAX_ASSET_TEXT,
  validAssetRequest,
} from './asset-frames.ts'
import { isAssetPath } from './asset-path.ts'
import { makeCode, validCode } from './code.ts'
import { close, decode, encode, event, MAX_FRAME_BYTES, valid } from './frames.ts'
import { playerMaySend } from './player-events.ts'

test.each([
  ['ABC234', true],
  ['abc234', false],
  ['ABCDE1', false],
  ['ABCDEO', false],
  ['ABCDEI', false],
  ['ABC2345', false],
  [{ toString: 1 }, false],
])('%s is a code: %s', (code, is) => {
  expect(validCode(code)).toBe(is)
})

test('a new code is one that nobody has, and there is an end to looking for it', () => {
  const drawn: number[] = []
  const bytes = (count: number) => {
    drawn.push(count)
    return new Uint8Array(count).fill(drawn.length === 1 ? 0 : 37)
  }
  expect(makeCode(bytes, (code) => code === 'AAAAAA')).toBe('FFFFFF')
  drawn.length = 0
  expect(makeCode(bytes, () => true)).toBeNull()
  expect(drawn).toEqual(Array(40).fill(6))
})

test('a frame has a largest size in bytes, at both ends, and what can’t be written isn’t sent', () => {
  const empty = JSON.stringify(event(1, 'chat', [''])).length
  // Two bytes each.
  const longest = 'é'.repeat((MAX_FRAME_BYTES - empty) / 2)
  const text = encode(event(1, 'chat', [longest]))
  expect(decode(text)).toEqual(event(1, 'chat', [longest]))
  expect(decode(Buffer.from(text ?? ''))).toEqual(event(1, 'chat', [longest]))
  expect(encode(event(1, 'chat', [`${longest}x`]))).toBeNull()
  expect(decode(`${text} `)).toBeNull()
  expect(encode(event(1, 'chat', [1n]))).toBeNull()
})

const ev = { t: 'ev', c: 1, e: 'chat', a: [] }
test.each([
  [ev, true],
  [{ ...ev, k: null }, true],
  [{ ...ev, k: 2 ** 31 - 1 }, true],
  [{ ...ev, k: 2 ** 31 }, false],
  [{ ...ev, k: -1 }, false],
  [{ ...ev, k: 1.5 }, false],
  [{ ...ev, e: '' }, false],
  [{ ...ev, e: 'x'.repeat(65) }, false],
  [{ ...ev, a: Array(9).fill(0) }, false],
  [{ ...ev, a: { length: 0 } }, false],
  [{ t: 'ack', c: 1, a: [] }, false],
  [{ t: 'open', c: '1' }, false],
  [{ t: 'close', c: 1, why: 5 }, false],
  [{ t: 'ping', n: 5 }, true],
  [{ t: 'hello', code: 'ABC234', max: 4 }, false],
  [{ t: 'areq', k: 1, path: '/' }, false],
  [[], false],
  [null, false],
  [7, false],
])('the frame %j is taken: %s', (frame, taken) => {
  expect(valid(frame)).toBe(taken)
})

test('a reason is short, and none is none', () => {
  expect(close(1, '')).toEqual({ t: 'close', c: 1 })
  expect(close(1, 'x'.repeat(100))).toEqual({ t: 'close', c: 1, why: 'x'.repeat(80) })
})

test('the largest file passes, and what a host answers is read by its shape', () => {
  const body = Buffer.alloc(MAX_ASSET_BYTES).toString('base64')
  const file = { t: 'ares', k: 2 ** 31, ok: true, type: 'application/octet-stream', body }
  const text = encodeAssetResponse(assetResponse(2 ** 31, { ok: true, body }))
  expect(decodeAssetResponse(text)).toEqual(file)
  const tooLarge = 'x'.repeat(MAX_ASSET_TEXT)
  expect(encodeAssetResponse(assetResponse(1, { ok: true, body: tooLarge }))).toBeNull()
  const failed = { t: 'ares', k: 1, ok: false, error: 'not found' }
  expect(assetResponse(1, { ok: false, body: 'bytes' })).toEqual(failed)
  const piece = { ok: true, type: 'image/png', body: '' }
  for (const wrong of [
    { ok: true },
    { ok: 'yes' },
    { k: 2.5 },
    { error: 404 },
    { ...piece, of: -1 },
  ]) {
    expect(decodeAssetResponse(JSON.stringify({ ...failed, ...wrong }))).toBeNull()
  }
  const request = { t: 'areq', k: 1, path: '/' }
  expect(validAssetRequest({ ...request, from: 0, size: 9 })).toBe(true)
  for (const wrong of [
    { path: '' },
    { path: 'x'.repeat(201) },
    { path: 7 },
    { from: 0 },
    { from: -1, size: 9 },
    { from: 0, size: '9' },
  ]) {
    expect(validAssetRequest({ ...request, ...wrong })).toBe(false)
  }
})

test.each([
  ['/api/tables/Dragon%20Keep/image/map-1-ff.png', true],
  ['/api/tables/keep/music/track-1-ff.ogg', true],
  ['/api/tables/keep/image/map-1-ff.png/more', false],
  ['/api/tables/keep/backup', false],
  ['/api/systems/kessary/assets/crow.png', false],
  ['/api/tables/..\\..\\api\\status#/image/x', false],
  ['/api/tables/%2e%2e/image/x', false],
  ['/api/tables/keep/image/.%2E', false],
  ['/api/tables/keep/image/x?as=host', false],
  ['/api/tables/keep/image/é', false],
  ['/api/tables/keep/image/\tx', false],
  ['//elsewhere/api/tables/keep/image/x', false],
])('a relayed page may ask for %s: %s', (path, may) => {
  expect(isAssetPath(path)).toBe(may)
})

test('a path that may be asked for stays what it is when it is read as an address', () => {
  for (let code = 0; code < 300; code++) {
    const path = `/api/tables/a${String.fromCharCode(code)}b/image/x`
    if (isAssetPath(path)) expect(new URL(path, 'http://host')).toMatchObject({ pathname: path })
  }
})

test('every event of a table passes the relay, and nothing else does', () => {
  expect(Object.keys(PAYLOADS).filter((name) => !playerMaySend(name))).toEqual([])
  const others = ['chatter', 'mapx', 'joined', 'disconnect', 'seat:name', 'shop:', '', 7]
  expect(others.filter(playerMaySend)).toEqual([])
})
