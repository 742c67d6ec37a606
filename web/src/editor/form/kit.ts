// What every section of the form is given.
import { isRecord } from '../../../../engine/records.ts'
import type { DraftProblem } from '../../../../protocol/index.ts'
import { asList } from '../../sheet/options.ts'
import { errorsAt } from '../problems.ts'
import type { Edit, Entry, Form } from './entries.ts'
import type { LastFormula } from './formula-box.ts'
import type { EntryList } from './keys.ts'

export interface FormKit extends Form {
  /** The only way to change the draft. It is always the same function. */
  change(edit: Edit): void
  errors: readonly DraftProblem[]
  formulaBox: LastFormula
  /** What formulas can call. */
  functions: readonly string[]
}

/** What the row of one entry is drawn from. Nothing in it changes while another entry is edited. */
export interface EntryRow {
  list: EntryList
  /** Its place in the file. */
  at: number
  entry: Entry
  isFresh: boolean
  errors: readonly DraftProblem[]
  change: FormKit['change']
  formulaBox: LastFormula
}

export function rowsOf(
  { draft, fresh, errors, change, formulaBox }: FormKit,
  list: EntryList,
): EntryRow[] {
  const own = errorsAt(errors, list)
  return asList(draft[list]).flatMap((entry, at) =>
    isRecord(entry)
      ? {
          list,
          at,
          entry,
          isFresh: typeof entry.key === 'string' && fresh.has(entry.key),
          errors: errorsAt(own, `${list}.${at}`),
          change,
          formulaBox,
        }
      : [],
  )
}

/** Errors of a list that no row can show: it isn't a list, or something in it is no entry. */
export function errorsBesideRows({ draft, errors }: FormKit, list: EntryList) {
  return errorsAt(errors, list).filter(({ path }) => {
    const [, place = ''] = path.split('.')
    return place === '' || !isRecord(asList(draft[list])[Number(place)])
  })
}
