import { expect, it } from 'vitest'
import { fileFor, folderFor } from './file-names.ts'

it.each([
  ['Dragon Keep!', /^dragon-keep-[0-9a-f]{8}\.json$/],
  ['../../☠', /^table-[0-9a-f]{8}\.json$/],
  ['a'.repeat(60), /^a{40}-[0-9a-f]{8}\.json$/],
])('the table "%s" has a readable file name that stays in its folder', (id, name) => {
  expect(fileFor('', id)).toMatch(name)
  expect(folderFor('', id)).toBe(fileFor('', id).replace(/json$/, 'files'))
})

it('tables whose names read alike have files of their own', () => {
  expect(fileFor('', 'Dragon Keep')).not.toBe(fileFor('', 'dragon-keep'))
  expect(fileFor('', `${'a'.repeat(40)}b`)).not.toBe(fileFor('', `${'a'.repeat(40)}c`))
})
