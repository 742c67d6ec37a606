// What was built for the browser out of the `browser` folders of the service's rooms, by the room's name: "cloud",
// "site/errors". It is read anew each time, so that a page follows its sources while they are worked on.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Router } from 'express'
import { PROGRAM_FOLDER } from '../../ground/files/program-folder.ts'
import { type Html, html, trusted } from '../../ground/pages/html.ts'
import { bigScreen } from './brand.ts'

const FOLDER = join(PROGRAM_FOLDER, 'build', 'pages')

/** Answers a page's script, such as "/cloud.js". Browsers keep it, and ask each time whether it still holds. */
export function serveScript(app: Pick<Router, 'get'>, address: string, room: string): void {
  app.get(address, (_request, response) => {
    response.set('Cache-Control', 'no-cache').sendFile(`${room}.js`, { root: FOLDER })
  })
}

/** A page's one style element: the look that all share, then the room's own. */
export function pageStyle(room?: string): Html {
  const rules = [bigScreen, styleOf('page-frame'), room ? styleOf(room) : '']
  return html`<style>${rules.map(trusted)}</style>`
}

/** A room's look alone, for a body that stands in a page which has the shared one. */
export function bodyStyle(room: string): Html {
  return html`<style>${trusted(styleOf(room))}</style>`
}

/** A page can be read without its looks, and the one that tells of a fault must not fail itself. */
function styleOf(room: string): string {
  try {
    return readFileSync(join(FOLDER, `${room}.css`), 'utf8')
  } catch {
    return ''
  }
}
