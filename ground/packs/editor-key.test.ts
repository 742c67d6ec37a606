import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { hold } from '../files/fixtures/hold.ts'
import { EDITOR_KEY_FILE, editorKey } from './editor-key.ts'

test('a bookmark of the editor goes on working, also when another program held the key for a moment', () => {
  const folder = mkdtempSync(join(tmpdir(), 'key-'))
  const key = editorKey(folder)
  hold(join(folder, EDITOR_KEY_FILE), 2)
  expect(editorKey(folder)).toBe(key)
})
