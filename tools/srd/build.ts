// Builds the installed pack `srd-5-2` and its bestiary from the facts beside this file.
//   npx tsx tools/srd/build.ts           writes them into systems/
//   npx tsx tools/srd/build.ts --check   fails when they are out of date
import { readFileSync, writeFileSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import { bestiary } from './bestiary.ts'
import { readFacts } from './facts.ts'
import { PACK_ID, pack } from './pack.ts'
import { packText } from './write.ts'

const SYSTEMS = new URL('../../systems/', import.meta.url)

/** The built files by name. */
export function built(): Record<string, string> {
  const facts = readFacts()
  return {
    [`${PACK_ID}.system.json`]: packText(pack(facts)),
    [`${PACK_ID}.bestiary.json`]: packText(bestiary(facts)),
  }
}

/** The names of the files in systems/ that differ from what the facts give now. */
export function outOfDate(): string[] {
  return Object.entries(built())
    .filter(([name, text]) => {
      try {
        return readFileSync(new URL(name, SYSTEMS), 'utf8') !== text
      } catch {
        return true
      }
    })
    .map(([name]) => name)
}

function run(check: boolean): void {
  if (check) {
    const old = outOfDate()
    if (old.length === 0) return
    console.error(`Out of date: ${old.join(', ')}. Run npx tsx tools/srd/build.ts.`)
    process.exitCode = 1
    return
  }
  for (const [name, text] of Object.entries(built())) {
    writeFileSync(new URL(name, SYSTEMS), text)
    console.log(`${name}: ${Math.round(text.length / 1024)} KB`)
  }
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href)
  run(process.argv.includes('--check'))
