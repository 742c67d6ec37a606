// A password as an account keeps it: a slow hash with its settings beside it, so that they can be raised later.
import { randomBytes, timingSafeEqual } from 'node:crypto'
import { slowHash } from '../../../ground/secrets/hash.ts'
import { normalizePassword } from './policy.ts'

interface Cost {
  /** N is two to this power. */
  logN: number
  r: number
  p: number
}

/** 128 MB and a tenth of a second for each try: the cost is the protection. */
const CURRENT: Cost = { logN: 17, r: 8, p: 1 }
/** What a stored hash may ask for at most. */
const MAX_LOG_N = 22
const KEY_LENGTH = 64
const SALT_LENGTH = 16

/** `from` is the address key of whoever sent it. */
export async function hashPassword(password: string, from: string): Promise<string> {
  const salt = randomBytes(SALT_LENGTH)
  const key = await derive(password, salt, CURRENT, from)
  const { logN, r, p } = CURRENT
  return ['scrypt', logN, r, p, salt.toString('base64'), key.toString('base64')].join('$')
}

export async function verifyPassword(
  password: string,
  stored: string,
  from: string,
): Promise<boolean> {
  const held = parse(stored)
  if (!held) return false
  const tried = await derive(password, held.salt, held, from)
  return held.key.length === KEY_LENGTH && timingSafeEqual(held.key, tried)
}

/** Whether it was made with weaker settings than today's. */
export function needsRehash(stored: string): boolean {
  const held = parse(stored)
  return !held || held.logN < CURRENT.logN || held.r < CURRENT.r || held.p < CURRENT.p
}

let dummy: Promise<string> | null = null

/** The hash of a password that nobody knows. A try for an unknown name takes as long as any other with it. */
export function dummyHash(): Promise<string> {
  dummy ??= hashPassword(randomBytes(18).toString('base64'), 'start')
  return dummy
}

function parse(stored: string): (Cost & { salt: Buffer; key: Buffer }) | null {
  const [, logN, r, p, salt = '', key = ''] =
    /^scrypt\$(\d+)\$(\d+)\$(\d+)\$([^$]*)\$([^$]*)$/.exec(stored) ?? []
  if (logN === undefined || Number(logN) > MAX_LOG_N) return null
  return {
    logN: Number(logN),
    r: Number(r),
    p: Number(p),
    salt: Buffer.from(salt, 'base64'),
    key: Buffer.from(key, 'base64'),
  }
}

function derive(password: string, salt: Buffer, cost: Cost, from: string): Promise<Buffer> {
  const { logN, r, p } = cost
  const N = 2 ** logN
  const settings = { N, r, p, maxmem: 256 * N * r, length: KEY_LENGTH }
  return slowHash(normalizePassword(password), salt, settings, from)
}
