import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord, text } from '../input/read.ts'
import { PROGRAM_FOLDER } from './program-folder.ts'

const manifest: unknown = JSON.parse(readFileSync(join(PROGRAM_FOLDER, 'package.json'), 'utf8'))

export const VERSION = isRecord(manifest) ? text(manifest.version) : ''
