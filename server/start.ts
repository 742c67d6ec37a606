// Where the program begins. The libraries that an update brought must be findable before the server's own
// modules ask for them, so those are loaded only afterwards.
import { join } from 'node:path'
import { PROGRAM_FOLDER } from '../ground/files/program-folder.ts'
import { aliasUpdateModules } from './startup/update-modules.ts'

aliasUpdateModules(join(PROGRAM_FOLDER, 'node_modules'))
await import('./index.ts')
