// The app's own sign-in to the public service. No page ever holds the session: the launcher is told what it shows, and
// the game window shows other people's pages. Hosting needs no internet, so nothing here rejects.
import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { inAMoment, whenFree } from '../../ground/files/held.ts'
import { replaceFile } from '../../ground/files/replace-file.ts'
import { record, text, type Untrusted } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { isText, membersFitting } from '../../ground/input/shape.ts'
import type {
  Answered,
  Milliseconds,
  PostAddress,
  PublicAccount,
  ReadAddress,
  Sent,
  ServiceReads,
} from '../../protocol/index.ts'
import type { Refused, ServiceAnswer } from '../bridge-contract.ts'
import { nameOf, SERVICE } from '../service.ts'

export const TIMEOUT_MS: Milliseconds = 12_000

const SESSION = 'qv_session'

type Finished = { ok: true; account: PublicAccount | null } | (Refused & { cancelled?: true })

interface Waiting {
  onState?: (state: 'waiting') => void
  isCancelled?: () => boolean
  everyMs?: Milliseconds
}

export class LauncherAccount {
  /** Every cookie of the service, such as the one by which it knows this computer, in the order they first came. */
  readonly #jar: Map<string, string>
  readonly #folder: string
  readonly #service: string
  /** What only this app can collect its browser sign-in with; null when none is under way. */
  #pending: string | null = null
  /** As it was last answered. */
  #tier = ''

  constructor(folder: string, service = SERVICE) {
    this.#folder = folder
    this.#service = service
    this.#jar = readJar(join(folder, 'session.json'))
  }

  /** What proves the account to the relay; empty when nobody is signed in. */
  get cookie(): string {
    const session = this.#jar.get(SESSION)
    return session === undefined ? '' : `${SESSION}=${session}`
  }

  cookieHeader(): string {
    return Array.from(this.#jar, ([name, value]) => `${name}=${value}`).join('; ')
  }

  save(): void {
    whenFree(() => this.#write()).catch((fault) => {
      console.error(`  Couldn't save the session: ${reasonOf(fault)}`)
    })
  }

  /** As it is by then. */
  #write(): void {
    const file = join(this.#folder, 'session.json')
    // Uninstalling removes it, and the service's goodbye comes later.
    if (this.#jar.size === 0 && !existsSync(file)) return
    const held = JSON.stringify({ jar: Object.fromEntries(this.#jar) })
    mkdirSync(this.#folder, { recursive: true })
    replaceFile(file, held, { mode: 0o600 })
  }

  call<Address extends ReadAddress>(address: Address): Promise<ServiceAnswer<ServiceReads[Address]>>
  call<Address extends PostAddress>(
    address: Address,
    body: Sent<Address>,
  ): Promise<ServiceAnswer<Answered<Address>>>
  async call(address: string, body?: object): Promise<unknown> {
    const cookies = this.cookieHeader()
    try {
      const response = await fetch(this.#service + address, {
        method: body ? 'POST' : 'GET',
        headers: {
          Origin: this.#service,
          ...(cookies && { Cookie: cookies }),
          ...(body && { 'Content-Type': 'application/json' }),
        },
        signal: AbortSignal.timeout(TIMEOUT_MS),
        ...(body && { body: JSON.stringify(body) }),
      })
      this.#keep(response.headers.getSetCookie())
      const { ok, status } = response
      return { ok, status, ...readAnswer(await response.text()) }
    } catch (fault) {
      const isLate = fault instanceof Error && fault.name === 'TimeoutError'
      const error = isLate ? 'The service didn’t answer.' : `Can’t reach ${nameOf(this.#service)}.`
      return { ok: false, offline: true, error }
    }
  }

  async me() {
    const asked = this.cookie
    const nobody = { ok: true, account: null } as const
    if (!asked) return nobody
    const answer = await this.call('/api/auth/me')
    if (answer.ok) this.#tier = answer.account?.tier ?? ''
    if (answer.status !== 401) return answer
    // Somebody may have signed in anew while this was asked.
    if (this.cookie === asked) this.#endSession()
    return nobody
  }

  /** The membership of whoever hosts now. A slow service keeps no game waiting: then the last answer counts. */
  async tier(patience: Milliseconds = 1500): Promise<string> {
    await Promise.race([this.me(), wait(patience)])
    return this.cookie ? this.#tier : ''
  }

  signIn(login: string, password: string) {
    return this.call('/api/auth/login', { login, password, remember: true })
  }

  finishCode(challenge: string, code: string, trustDevice: boolean) {
    return this.call('/api/auth/login/code', { challenge, code, trustDevice })
  }

  sendLink(email: string) {
    return this.call('/api/auth/magic', { email })
  }

  resendConfirmation() {
    return this.call('/api/auth/resend-verification', {})
  }

  config() {
    return this.call('/api/auth/config')
  }

  /** Answers the page at which somebody lets this app in. It takes the place of an earlier one. */
  async startBrowserSignIn(
    page: 'sign-up' | 'sign-in' = 'sign-in',
  ): Promise<{ ok: true; url: string } | Refused> {
    const answer = await this.call('/api/auth/app/start', { page })
    if (answer.ok && answer.pollToken && answer.url) {
      this.#pending = answer.pollToken
      return { ok: true, url: answer.url }
    }
    const otherwise = `Couldn’t reach ${nameOf(this.#service)} to start signing in.`
    return { ok: false, error: (!answer.ok && answer.error) || otherwise }
  }

  /** The service ends it after some minutes; until then, whatever it answers is worth another try. */
  async waitForSignIn({
    onState = () => {},
    isCancelled = () => false,
    everyMs = 2000,
  }: Waiting = {}): Promise<Finished> {
    const pollToken = this.#pending
    if (!pollToken) return { ok: false, error: 'Nothing was waiting to be signed in.' }
    const finish = (result: Finished) => {
      if (this.#pending === pollToken) this.#pending = null
      return result
    }
    for (;;) {
      if (isCancelled() || this.#pending !== pollToken) {
        return finish({ ok: false, error: 'You cancelled signing in.', cancelled: true })
      }
      const answer = await this.call('/api/auth/app/poll', { pollToken })
      if (answer.ok && answer.state === 'ready') {
        return finish({ ok: true, account: answer.account ?? null })
      }
      if (answer.status === 410 || record(answer).state === 'expired') {
        return finish({ ok: false, error: 'That sign-in took too long. Press Sign in again.' })
      }
      onState('waiting')
      await wait(everyMs)
    }
  }

  cancelBrowserSignIn(): void {
    this.#pending = null
  }

  /** Signs out here, also when the service can't be told. It goes on knowing this computer. */
  async signOut(): Promise<{ ok: true }> {
    await this.call('/api/auth/logout', {})
    this.#endSession()
    return { ok: true }
  }

  /** Signs out here at once, and forgets by what the service knows this computer. */
  forget(): void {
    if (this.cookie) void this.call('/api/auth/logout', {})
    this.#jar.clear()
    this.save()
  }

  #endSession(): void {
    this.#jar.delete(SESSION)
    this.save()
  }

  #keep(lines: string[]): void {
    if (lines.length === 0) return
    const cookies = lines.flatMap((line) => readCookie(line) ?? [])
    const set = new Map(cookies.flatMap(({ name, value }) => (value ? [[name, value]] : [])))
    // A sign-in also clears an older cookie of the same name, on a narrower address.
    for (const { name } of cookies) if (!set.has(name)) this.#jar.delete(name)
    for (const [name, value] of set) this.#jar.set(name, value)
    this.save()
  }
}

/** Without a value where the service takes a cookie back. */
function readCookie(line: string): { name: string; value: string } | null {
  const [pair = '', ...attributes] = line.split(';')
  const at = pair.indexOf('=')
  const name = pair.slice(0, at).trim()
  if (at === -1 || !name) return null
  const isCleared = attributes.some((each) => /^\s*max-age\s*=\s*0+\s*$/i.test(each))
  return { name, value: isCleared ? '' : pair.slice(at + 1).trim() }
}

function readAnswer(body: string): Untrusted {
  try {
    return record(JSON.parse(body))
  } catch {
    // Such as the page of a hotel’s network.
    return {}
  }
}

function readJar(file: string): Map<string, string> {
  let held: Untrusted
  try {
    held = record(JSON.parse(inAMoment(() => readFileSync(file, 'utf8'))))
  } catch {
    return new Map()
  }
  // Older copies of the app kept one cookie, as it is sent.
  const [, name, value] = /^([^=]*)=(.*)$/s.exec(text(held.cookie)) ?? []
  if (!held.jar && name && value !== undefined) return new Map([[name, value]])
  return new Map(Object.entries(membersFitting(held.jar, isText)))
}
