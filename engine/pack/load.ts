// Packs from text, from a file, from a folder. A bad pack is expected input: it comes back as a list
// of problems, and only `loadPackFile` turns those into an exception for callers who want one.
import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { JsonParseError, parseWithLocations } from '../json-loc.ts'
import { isRecord } from '../records.ts'
import type { LoadResult, Pack, PackFolder, PartialProblem } from '../types.ts'
import { compile } from './compile.ts'
import { createReporter, PackError } from './problems.ts'

export const PACK_ENDING = '.system.json'

export function loadPack(text: string, filename = '<pack>'): LoadResult {
  const file = readJson(text, filename)
  if ('problem' in file) return { ok: false, pack: null, problems: [file.problem] }
  const reporter = createReporter(file.loc, filename)
  const { problems } = reporter
  if (!isRecord(file.value)) {
    reporter.error([], 'a system pack must be a JSON object')
    return { ok: false, pack: null, problems }
  }
  const pack = compile(file.value, reporter, filename)
  if (problems.some(({ severity }) => severity === 'error')) {
    return { ok: false, pack: null, problems }
  }
  return { ok: true, pack, problems }
}

/** Throws a `PackError` for a pack with errors, and the file system's error for an unreadable file. */
export function loadPackFile(path: string, text = readFileSync(path, 'utf8')): Pack {
  const filename = basename(path)
  const { pack, problems } = loadPack(text, filename)
  if (!pack) throw new PackError(problems, filename)
  pack.sourcePath = path
  return pack
}

/**
 * Every "*.system.json" of a folder, by name. A file that doesn't load never stops the others. Whoever has
 * loaded some of them before hands in how a file is loaded.
 */
export function loadPackDirectory(
  folder: string,
  load: (path: string) => Pack = (path) => loadPackFile(path),
): PackFolder {
  const found: PackFolder = { packs: [], failures: [] }
  for (const path of packFilesIn(folder)) {
    try {
      found.packs.push(load(path))
    } catch (error) {
      found.failures.push({ file: basename(path), problems: problemsOf(error) })
    }
  }
  return found
}

/**
 * In the order of their names; none where there is no folder. Of two with one id the first is played, so a copy that
 * somebody keeps beside a game, such as "tides - Copy", has to come after it.
 */
export function packFilesIn(folder: string): string[] {
  try {
    return readdirSync(folder)
      .filter((name) => name.endsWith(PACK_ENDING))
      .map((name) => name.slice(0, -PACK_ENDING.length))
      .sort()
      .map((name) => join(folder, name + PACK_ENDING))
  } catch {
    return []
  }
}

function problemsOf(error: unknown): PartialProblem[] {
  if (error instanceof PackError) return error.problems
  return [{ message: error instanceof Error ? error.message : String(error) }]
}

function readJson(text: string, filename: string) {
  try {
    return parseWithLocations(text, filename)
  } catch (error) {
    if (!(error instanceof JsonParseError)) throw error
    const problem = {
      severity: 'error' as const,
      file: filename,
      line: error.line,
      column: error.column,
      path: '',
      message: error.rawMessage.slice(`${filename}: `.length),
      hint: 'this is a JSON syntax problem -- the file could not be read at all',
    }
    return { problem }
  }
}
