// What the compiler knows of browsers, for everything that runs in one: their own types, in which whatever one of the
// oldest browsers lacks may be undefined. So `URL.canParse(address)` doesn't compile, and `URL.canParse?.(address)` does.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { lacking, tables } from './lacking.mjs'

const COMPILERS = join('node_modules', '@typescript')

/** The compiler takes these types for its own, wherever `libReplacement` is set. */
export function writePageTypes() {
  const compiler = `typescript-${process.platform}-${process.arch}`
  const types = readFileSync(join(COMPILERS, compiler, 'lib', 'lib.dom.d.ts'), 'utf8')
  const folder = join(COMPILERS, 'lib-dom')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, 'index.d.ts'), doubted(types))
}

const OPENS = /^(?:interface|declare var) (\w+)[^;]*\{$/
const MEMBER = /^( {4}(?:readonly )?)(\w+)(?=[(<:])/
const GLOBAL = /^declare (?:var|function) (\w+)/

export function doubted(types) {
  const heirs = heirsIn(types)
  let owner = ''
  let isStatic = false
  return types
    .split('\n')
    .map((line) => {
      const opened = OPENS.exec(line)
      if (opened) {
        owner = opened[1]
        isStatic = line.startsWith('declare')
        return line
      }
      if (line.startsWith('}')) {
        const isLacking = isStatic && isDoubtful(tables.api[owner])
        owner = ''
        return isLacking ? line.replace('}', '} | undefined') : line
      }
      if (!owner) return isDoubtful(entryOf('Window', GLOBAL.exec(line)?.[1])) ? maybe(line) : line
      const name = MEMBER.exec(line)?.[2]
      const entries = [owner, ...(heirs.get(owner) ?? [])].map((each) =>
        entryOf(each, isStatic ? `${name}_static` : name),
      )
      return isDoubtful(entries.find(Boolean)) ? line.replace(MEMBER, '$1$2?') : line
    })
    .join('\n')
}

const isDoubtful = (entry) => Boolean(entry?.__compat) && lacking(entry).length > 0

/** What all pages can call by its bare name stands either way in the tables. */
const entryOf = (owner, name) =>
  tables.api[owner]?.[name] ?? (owner === 'Window' ? tables.api[name] : undefined)

/** The tables don't know the small types that several others take their members from, and name each of those instead. */
function heirsIn(types) {
  const heirs = new Map()
  for (const [, heir, parents] of types.matchAll(/^interface (\w+).*? extends (.+) \{$/gm)) {
    for (const [parent] of parents.matchAll(/\w+/g)) {
      if (!tables.api[parent]) heirs.set(parent, [...(heirs.get(parent) ?? []), heir])
    }
  }
  return heirs
}

/** `declare function name(…): Type;` becomes a variable that may hold that function. */
const maybe = (line) =>
  line
    .replace(/^declare function (\w+)(.+\)): (.+);$/, 'declare var $1: ($2 => $3);')
    .replace(/;$/, ' | undefined;')
