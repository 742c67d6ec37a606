// Where in the form a mistake is told. A problem's path is dotted, such as "derived.2.formula".
import type { DraftProblem } from '../../../protocol/index.ts'

type Problems = readonly DraftProblem[]

/** The members that the form has boxes for. */
const BOXED = [
  'name',
  'version',
  'publisher',
  'license',
  'description',
  'dice',
  'attributes',
  'fields',
  'derived',
  'resources',
  'skills',
  'skillMod',
  'rollTemplates',
]

/** The same one each time, so that whoever has none isn't drawn again. */
const NONE: Problems = []

const isAt = ({ path }: DraftProblem, prefix: string): boolean =>
  path === prefix || path.startsWith(`${prefix}.`)

export function errorsAt(errors: Problems, prefix: string): Problems {
  const found = errors.filter((each) => isAt(each, prefix))
  return found.length > 0 ? found : NONE
}

export const errorsOf = (problems: Problems): Problems =>
  problems.filter(({ severity }) => severity !== 'warning')

/** Errors that stand under no box. */
export const unboxed = (errors: Problems): Problems =>
  errors.filter((each) => !BOXED.some((member) => isAt(each, member)))

/** What to do about it; a formula drawn with a mark under it is for whoever reads a console. */
export const hintOf = ({ hint }: DraftProblem): string => (hint?.includes('\n') ? '' : (hint ?? ''))
