import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { SealedRecords } from './sealed-records.ts'
import { Secrets } from './secrets.ts'

const dir = mkdtempSync(join(tmpdir(), 'records-'))
afterEach(() => rmSync(dir, { recursive: true, force: true }))

const secrets = Secrets.ephemeral()

function open(all: Map<string, { id: string; name: string }>) {
  return new SealedRecords({ dir, secrets }, 'people.json', {
    version: 2,
    sections: [{ name: 'people', form: 'list' }],
    whenUnreadable: 'refuse',
    whole: () => ({ version: 2, people: [...all.values()] }),
  })
}

test('hundreds of changes at once are all on the disk when they are answered, in a few writes', async () => {
  const all = new Map<string, { id: string; name: string }>()
  const file = open(all)
  const change = (id: string, name: string) => {
    const person = { id, name }
    all.set(id, person)
    file.set('people', id, person)
    return file.written()
  }
  await Promise.all(Array.from({ length: 250 }, (_, index) => change(`p${index}`, 'Ann')))
  await change('p3', 'Bea, a sailor')
  file.delete('people', 'p99')
  all.delete('p99')
  await file.written()
  expect(open(new Map()).read()).toEqual({ version: 2, people: [...all.values()] })
  expect(readFileSync(join(dir, 'people.json'), 'utf8')).not.toContain('Bea, a sailor')

  // Stopped right after a change that nobody waited for, in the middle of a write.
  void change('p4', 'Cid')
  void change('p5', 'Dot')
  file.flush()
  await new Promise((done) => setTimeout(done, 100))
  expect(open(new Map()).read()).toEqual({ version: 2, people: [...all.values()] })
  expect(readdirSync(dir)).toEqual(['people.json'])
})

test('a write that fails is told, and the next one carries its change too', async () => {
  const all = new Map<string, { id: string; name: string }>()
  const file = open(all)
  rmSync(dir, { recursive: true, force: true })
  writeFileSync(dir, 'in the way')
  all.set('p1', { id: 'p1', name: 'Ann' })
  file.set('people', 'p1', all.get('p1'))
  await expect(file.written()).rejects.toThrow()
  rmSync(dir)
  await file.written()
  expect(open(new Map()).read()).toMatchObject({ people: [{ name: 'Ann' }] })

  // Nobody changes anything after it: the stop of the server is the last chance.
  rmSync(dir, { recursive: true, force: true })
  writeFileSync(dir, 'in the way')
  all.set('p1', { id: 'p1', name: 'Bea' })
  file.set('people', 'p1', all.get('p1'))
  await expect(file.written()).rejects.toThrow()
  rmSync(dir)
  file.flush()
  expect(open(new Map()).read()).toMatchObject({ people: [{ name: 'Bea' }] })

  // Whoever is answered while the server stops relies on the disk too.
  all.set('p1', { id: 'p1', name: 'Cid' })
  file.set('people', 'p1', all.get('p1'))
  await file.written()
  expect(open(new Map()).read()).toMatchObject({ people: [{ name: 'Cid' }] })
})
