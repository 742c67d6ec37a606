import { isRecord } from '../../../engine/records.ts'
import type { DraftProblem, EditorPosts } from '../../../protocol/index.ts'
import { askEditor } from '../stored/editor-key.ts'

type Addresses = Pick<EditorPosts, '/api/editor/check' | '/api/editor/save'>

interface Refused {
  error?: string
  /** Which boxes are to blame. */
  problems?: DraftProblem[]
}

/** Sends a draft to be checked or saved. Null when nobody answers. */
export async function postDraft<Address extends keyof Addresses>(
  address: Address,
  body: Addresses[Address]['sent'],
) {
  const answer = await askEditor(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: writeJson(body, 2),
  }).catch(() => null)
  if (!answer) return null
  const fields: Partial<Addresses[Address]['answered'] & Refused> = await answer
    .json()
    .catch(() => ({}))
  return { ...fields, status: answer.status }
}

/** What was written before. The members of a draft are replaced, never changed. */
const written = new WeakMap<object, Blob>()

/**
 * The JSON of a record. So many levels down it is put together of pieces that are kept: writing a large game whole, at
 * every pause in the typing, would make the next letter wait.
 */
function writeJson(value: unknown, levels: number): Blob {
  if (isRecord(value) && levels > 0) {
    const members = Object.entries(value).flatMap(([name, member], place) => [
      `${place === 0 ? '' : ','}${JSON.stringify(name)}:`,
      writeJson(member, levels - 1),
    ])
    return new Blob(['{', ...members, '}'])
  }
  const known = isObject(value) ? written.get(value) : undefined
  const json = known ?? new Blob([JSON.stringify(value)])
  if (isObject(value)) written.set(value, json)
  return json
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null
