// The pages for signing up, signing in and a forgotten password have addresses of their own, so that a mail or the
// desktop app can lead there, and so that the bot check needs to be let in nowhere else.

export type AccountPath = '/sign-up' | '/sign-in' | '/forgotten-password'

const PATHS: ReadonlySet<string> = new Set<AccountPath>([
  '/sign-up',
  '/sign-in',
  '/forgotten-password',
])

export const isAccountPath = (path: string): path is AccountPath => PATHS.has(path)

/** The code of a desktop app that waits for somebody to sign in here. */
export const appCode = (search = location.search) => new URLSearchParams(search).get('app') || null

/** A page's address. The app goes on waiting while its person looks for the right page. */
export function accountPage(path: AccountPath, search = location.search): string {
  const code = appCode(search)
  return code ? `${path}?${new URLSearchParams({ app: code })}` : path
}

/** So that a reload doesn't use a token twice, and the history doesn't keep it. */
export function dropQuery(): void {
  history.replaceState(null, '', location.pathname)
}
