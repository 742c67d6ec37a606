// What proves to this computer's server that somebody sits here, and may change its game systems. It comes once, in the
// address that the server prints or the app opens, and must be gone from there before anybody copies that as an
// invitation.
import { EDITOR_KEY_HEADER, editorKeyIn } from '../../../protocol/index.ts'
import { readStored, store } from './storage.ts'

const KEY = 'quorvell:editor-key'
/** For pages that may store nothing. */
let ofThisPage: string | null = null

/** Whether the address brought one. */
export function takeEditorKey(): boolean {
  const key = editorKeyIn(location.hash)
  if (key === null) return false
  ofThisPage = key
  store(KEY, key)
  history.replaceState(history.state, '', location.pathname + location.search)
  return true
}

const held = () => ofThisPage ?? readStored(KEY) ?? ''
export const holdsEditorKey = () => held() !== ''

/** Asks one of the editor's addresses. */
export const askEditor: typeof fetch = (address, init = {}) => {
  const headers = new Headers(init.headers)
  headers.set(EDITOR_KEY_HEADER, held())
  return fetch(address, { ...init, headers })
}
