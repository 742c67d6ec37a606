// How long every table waits while its GM changes the rules of the largest game: at each pause in typing, at each
// change on the sheet beside the form, and at a save.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { findPack, packText, writePackFile } from '../../ground/packs/pack-files.ts'
import { makePacks } from '../../play/packs/registry.ts'
import { medianTime, report } from '../../tools/measure.ts'
import { copyPack } from './copy.ts'
import { makeJudge } from './judge.ts'

const folders = { builtInDir: 'systems', userDir: mkdtempSync(join(tmpdir(), 'editor-')) }
process.on('exit', () => rmSync(folders.userDir, { recursive: true }))

const packs = makePacks({ builtIn: folders.builtInDir, yours: folders.userDir }, () => new Set())
const id = copyPack(folders, 'srd-5-2') ?? ''
const copy = findPack(folders.userDir, id)
if (!copy) throw new Error('The copy is gone.')
const { file, pack: draft } = copy
packs.reloadPacks()

const judge = makeJudge()
let letters = 0
const type = () => {
  draft.description = `Letter ${letters++}`
}

const check = () => {
  const answer = JSON.stringify(judge(draft))
  if (!answer.startsWith('{"ok":true')) throw new Error(answer.slice(0, 500))
}
const typed = medianTime(() => {
  type()
  check()
})
report('check a draft that has changed', typed, 100)
report('check it again for another character', medianTime(check), 20)
const saved = medianTime(() => {
  type()
  writePackFile(file, packText(draft))
  packs.reloadPacks()
})
report('write a draft that was checked, and reload', saved, 100)
report('reload when nothing has changed', medianTime(packs.reloadPacks), 20)
