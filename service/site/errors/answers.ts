// The last answers of the server: to what nothing else answered, and to every failure that a route passes on.
// Nobody ever reads an error's own words, which can carry internals.
import type { ErrorRequestHandler, Express, Request, Response } from 'express'
import { isRecord, number } from '../../../ground/input/read.ts'
import { serveScript } from '../../page-frame/page-files.ts'
import { type ErrorPage, errorPage } from './page.ts'

const NOT_FOUND: ErrorPage = {
  code: 404,
  title: 'That page isn’t here',
  message: 'The address may be mistyped, or whatever was here has moved on.',
  bounce: true,
}
const FAILED: ErrorPage = {
  code: 500,
  title: 'Something went wrong here',
  message: 'Not your fault — the server had trouble with that. It has been written to the log.',
  bounce: false,
}

const REFUSED: Record<number, string> = {
  400: 'That request could not be read.',
  413: 'That was too large to send.',
  415: 'That was sent in a form the server does not accept.',
}

/** Whether a program asks rather than a person. */
export function wantsJson(request: Request): boolean {
  const accept = request.headers.accept ?? ''
  return (
    /^\/(?:admin\/)?api\//.test(request.path) ||
    (accept.includes('application/json') && !accept.includes('text/html'))
  )
}

export function notFound(request: Request, response: Response): void {
  response.status(404)
  if (wantsJson(request)) response.json({ error: 'Not found.' })
  else response.type('html').send(errorPage(NOT_FOUND).html)
}

/** After every other route: nothing behind it is ever reached. */
export function mountNotFound(app: Express): void {
  serveScript(app, '/not-found.js', 'site/errors')
  app.use(notFound)
  app.use(answerFault)
}

/** Express knows it by its four parameters. */
const answerFault: ErrorRequestHandler = (fault: unknown, request, response, _next) => {
  if (response.headersSent) {
    response.destroy()
    return
  }
  const about = isRecord(fault) ? fault : {}
  const status = number(about.status ?? about.statusCode) ?? 500
  if (status >= 400 && status < 500) {
    const words = REFUSED[status] ?? 'That request was refused.'
    response.status(status)
    if (wantsJson(request)) response.json({ error: words })
    else response.type('text').send(words)
    return
  }
  const trace = fault instanceof Error ? (fault.stack ?? fault) : fault
  console.error('  Request failed: %s %s — %s', request.method, request.path, trace)
  response.status(500)
  if (wantsJson(request)) response.json({ error: 'Something went wrong on our end.' })
  else response.type('html').send(errorPage(FAILED).html)
}
