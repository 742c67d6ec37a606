// The last answers of the server: to what nothing else answered, and to every failure a route passes on.
// Nobody ever reads an error's own words, which can carry internals.
import type { Express, NextFunction, Request, Response } from 'express'
import { isRecord, number } from '../../ground/input/read.ts'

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

function page(code: number, title: string, message: string): string {
  return `<!doctype html>
<html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="robots" content="noindex"><title>${code} — Quorvell</title>
<style>
body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: #100e15; color: #eee8dc; font: 1rem/1.5 system-ui, sans-serif; text-align: center; }
main { max-width: 430px; padding: 1.5rem; } b { color: #d4a932; font-size: 4rem; } a { color: #e3bd55; }
</style>
<main><b>${code}</b><h1>${title}</h1><p>${message}</p><p><a href="/">The games</a></p></main></html>`
}

export function notFound(request: Request, response: Response): void {
  response.status(404)
  if (wantsJson(request)) response.json({ error: 'Not found.' })
  else {
    const message = 'The address may be mistyped, or whatever was here has moved on.'
    response.type('html').send(page(404, 'That page isn’t here', message))
  }
}

export function mountNotFound(app: Express): void {
  app.use(notFound)
  app.use((fault: unknown, request: Request, response: Response, _next: NextFunction) => {
    if (response.headersSent) {
      response.destroy()
      return
    }
    const about = isRecord(fault) ? fault : {}
    const status = number(about.status ?? about.statusCode) ?? 500
    const refused = status >= 400 && status < 500
    response.status(refused ? status : 500)
    if (!refused) {
      const trace = fault instanceof Error ? fault.stack : fault
      console.error(`  Request failed: ${request.method} ${request.path} — ${trace}`)
    }
    const words = refused
      ? (REFUSED[status] ?? 'That request was refused.')
      : 'Something went wrong on our end.'
    if (wantsJson(request)) response.json({ error: words })
    else if (refused) response.type('text').send(words)
    else {
      const message =
        'Not your fault — the server had trouble with that. It has been written to the log.'
      response.type('html').send(page(500, 'Something went wrong here', message))
    }
  })
}
