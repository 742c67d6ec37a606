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

/** The page of this server that sent somebody here, such as a board of the forum; nobody else's address. */
export function cameFrom({ search, origin }: Pick<Location, 'search' | 'origin'> = location) {
  const from = new URLSearchParams(search).get('from')
  try {
    const page = from ? new URL(from, origin) : null
    return page?.origin === origin ? page.href : null
  } catch {
    return null
  }
}

/** A page's address. Whoever waits for its person goes on waiting while they look for the right page. */
export function accountPage(path: AccountPath, search = wayHere()): string {
  const asked = new URLSearchParams(search)
  const kept = ['app', 'from'].flatMap((name) => {
    const value = asked.get(name)
    return value ? [[name, value]] : []
  })
  return kept.length > 0 ? `${path}?${new URLSearchParams(kept)}` : path
}

/** From a friend's game they find back to it, for it may be on no list. */
function wayHere({ pathname, search } = location): string {
  return /^\/(g|game)\//.test(pathname) ? `?${new URLSearchParams({ from: pathname })}` : search
}

/** So that a reload doesn't use a token twice, and the history doesn't keep it. */
export function dropQuery(): void {
  history.replaceState(null, '', location.pathname)
}
