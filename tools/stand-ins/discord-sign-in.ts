// The stand-in's sign-in: it asks nobody anything, and sends the browser straight back as whoever was chosen.
import { randomBytes } from 'node:crypto'
import type { Express } from 'express'
import { text } from '../../ground/input/read.ts'
import type { Person } from './discord-guild.ts'

interface Options {
  settings: { applicationId: string; clientSecret: string }
  /** The only address to which browsers are sent back. */
  redirectUri: () => string
  /** Whose browser it is; without anybody they say no. */
  visitor: () => Person | null
  /** What else may happen to a request. */
  meet: (asked: string) => Promise<unknown>
}

/** Answers whom a token speaks for. */
export function mountSignIn(
  app: Express,
  { settings, redirectUri, visitor, meet }: Options,
): (token: string) => Person | undefined {
  /** By the codes and tokens that they gave the application. */
  const grants = new Map<string, Person>()
  const grant = (person: Person) => {
    const key = randomBytes(12).toString('hex')
    grants.set(key, person)
    return key
  }

  app.get('/oauth2/authorize', ({ query }, response) => {
    if (query.client_id !== settings.applicationId) {
      response.status(400).send('Unknown Application')
    } else if (query.scope === 'bot') {
      response.send('Quorvell is on your server.')
    } else if (query.redirect_uri !== redirectUri()) {
      response.status(400).send('Invalid OAuth2 redirect_uri')
    } else {
      const person = visitor()
      const back = new URLSearchParams({
        state: text(query.state),
        ...(person ? { code: grant(person) } : { error: 'access_denied' }),
      })
      response.redirect(`${redirectUri()}?${back}`)
    }
  })

  app.post('/api/v10/oauth2/token', async ({ body }, response) => {
    await meet('POST /oauth2/token')
    const person = grants.get(body.code)
    const right =
      body.client_id === settings.applicationId &&
      body.client_secret === settings.clientSecret &&
      body.redirect_uri === redirectUri()
    if (!person || !right) return response.status(400).json({ error: 'invalid_grant' })
    // A code counts once.
    grants.delete(body.code)
    const token = grant(person)
    response.json({ access_token: token, token_type: 'Bearer', scope: 'identify guilds.join' })
  })

  // People ask this for themselves; the bot does it elsewhere.
  app.get('/api/v10/users/@me', (request, response, next) => {
    const [kind, token = ''] = (request.get('Authorization') ?? '').split(' ')
    const person = grants.get(token)
    if (kind !== 'Bearer') next()
    else if (person) response.json(person)
    else response.status(401).json({ message: '401: Unauthorized', code: 0 })
  })

  return (token) => grants.get(token)
}
