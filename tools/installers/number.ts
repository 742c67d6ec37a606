import { execFileSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { env } from 'node:process'

const NUMBERED = /^Quorvell-(?:Setup-)?0\.0\.0\.(\d+)\./

/** For the installers that go into this folder. */
export const nextNumber = (folder: string): string =>
  numberAfter([folder, env.QUORVELL_DIST ?? ''].flatMap(namesIn), commits())

/**
 * Higher than any before: no system installs one over another of the same number. It counts the commits, since each
 * version may be built from a copy of its own, and goes on from what is offered already.
 */
export function numberAfter(offered: string[], commits: number): string {
  const taken = offered.flatMap((name) => {
    const [, number] = NUMBERED.exec(name) ?? []
    return number ? Number(number) : []
  })
  return `0.0.0.${Math.max(commits, ...taken.map((number) => number + 1))}`
}

function commits(): number {
  const git = (...given: string[]) => execFileSync('git', given, { encoding: 'utf8' }).trim()
  if (git('rev-parse', '--is-shallow-repository') === 'true') {
    throw new Error(
      'Installers are numbered by the commits, and this copy holds only the last of them. Run “git fetch --unshallow”, then try again.',
    )
  }
  return Number(git('rev-list', '--count', 'HEAD'))
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}
