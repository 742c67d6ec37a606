import { lstatSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { SealedFile } from './sealed-file.ts'
import { Secrets } from './secrets.ts'

let dir: string
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'sealed-'))
})
afterEach(() => rmSync(dir, { recursive: true }))

test('neither a key nor a store is made anew where nobody can tell whether there is one', () => {
  // It leads to itself, so that the system answers as for a drive that fails: neither yes nor no.
  const unknown = join(dir, 'accounts.json')
  symlinkSync(unknown, unknown)
  expect(() => Secrets.load(unknown)).toThrow("isn't readable")
  const file = new SealedFile({ dir, secrets: Secrets.ephemeral() }, 'accounts.json', 'refuse')
  expect(() => file.read()).toThrow('ELOOP')
  expect(lstatSync(unknown).isSymbolicLink()).toBe(true)

  const made = Secrets.load(join(dir, 'kept', 'account-key.json'))
  const again = Secrets.load(join(dir, 'kept', 'account-key.json'))
  expect([made.made, again.made]).toEqual([true, false])
  expect(again.secrets.decrypt(made.secrets.encrypt('nine lanterns'))).toBe('nine lanterns')
})
