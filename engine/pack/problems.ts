import { type LocationTree, locate } from '../json-loc.ts'
import type { PartialProblem, PathStep, Problem } from '../types.ts'
import { MAX_WORK } from './budget.ts'

/** Collects what is wrong with one pack file. Every check writes into it and goes on. */
export interface Reporter {
  /** In the order the checks found them. */
  problems: Problem[]
  /** A fault that keeps the pack from loading. */
  error(path: readonly PathStep[], message: string, hint?: string): void
  warn(path: readonly PathStep[], message: string, hint?: string): void
  /**
   * Called by a block that goes through another one, before it does. False when the pack has asked for
   * too much work; the block that went too far is told as a fault, and only that one.
   */
  spend(steps: number, path: readonly PathStep[], block: string): boolean
}

/** In UTF-16 code units; nobody reads more, and a pack may name things by a whole megabyte. */
const MAX_MESSAGE = 5000

export function createReporter(loc: LocationTree, file: string): Reporter {
  const problems: Problem[] = []
  let spent = 0
  const add = (
    severity: Problem['severity'],
    path: readonly PathStep[],
    message: string,
    hint?: string,
  ) => {
    problems.push({
      severity,
      file,
      ...locate(loc, path),
      path: shortened(path.join('.')),
      message: shortened(message),
      ...(hint === undefined ? {} : { hint: shortened(hint) }),
    })
  }
  return {
    problems,
    error: (path, message, hint) => add('error', path, message, hint),
    warn: (path, message, hint) => add('warning', path, message, hint),
    spend(steps, path, block) {
      if (spent > MAX_WORK) return false
      spent += steps
      if (spent <= MAX_WORK) return true
      add(
        'error',
        path,
        `with ${block}, this pack gives the server too much work (max ${MAX_WORK} steps)`,
        'every part that goes through a catalog or through the rows of a list counts -- use smaller catalogs, fewer rows or fewer such parts',
      )
      return false
    },
  }
}

/** The problems as a console shows them. What a problem doesn't know of itself is left out. */
export function formatProblems(problems: readonly PartialProblem[]): string {
  return problems.flatMap(problemLines).join('\n')
}

export class PackError extends Error {
  override readonly name = 'PackError'
  readonly problems: Problem[]
  readonly filename: string

  constructor(problems: Problem[], filename: string) {
    super(`${filename}: ${problems.length} problem(s)\n${formatProblems(problems)}`)
    this.problems = problems
    this.filename = filename
  }
}

function problemLines({
  severity,
  file,
  line,
  column,
  path,
  message,
  hint,
}: PartialProblem): string[] {
  const label = severity === 'warning' ? 'warn ' : 'ERROR'
  const place = [file, line, column].filter((part) => part !== undefined).join(':')
  const lines = [`  ${label}  ${place}`.trimEnd(), `         ${path ? `${path}: ` : ''}${message}`]
  if (hint) lines.push(`         hint: ${hint}`)
  return lines
}

function shortened(text: string): string {
  if (text.length <= MAX_MESSAGE) return text
  // A plain slice would keep the whole text in memory; thousands of them have filled it.
  const cut = Array.from(text.slice(0, MAX_MESSAGE)).join('')
  return `${cut}...`
}
