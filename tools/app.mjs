// The desktop app as it runs from a clone, where its server lies beside it.
import { bundleApp } from './program.mjs'

await bundleApp('build/desktop')
