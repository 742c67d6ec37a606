import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { PROGRAM_FOLDER } from '../../ground/files/program-folder.ts'
import { isRecord, text } from '../../ground/input/read.ts'

const manifest: unknown = JSON.parse(readFileSync(join(PROGRAM_FOLDER, 'package.json'), 'utf8'))

export const VERSION = isRecord(manifest) ? text(manifest.version) : ''
