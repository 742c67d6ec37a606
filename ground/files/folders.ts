import { join, resolve } from 'node:path'
import { PROGRAM_FOLDER } from './program-folder.ts'

/** Everything that people make lies here, apart from the program. The desktop app names a folder of its own. */
export const DATA_DIR = resolve(process.env.QUORVELL_DATA || join(PROGRAM_FOLDER, 'data'))
export const TABLES_DIR = join(DATA_DIR, 'tables')
