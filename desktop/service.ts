/** Replaced when the app is built. A build for no service gets a name that nobody can own. */
const BUILT_FOR = process.env.QUORVELL_BUILT_FOR || 'https://quorvell.example'

/** The public service's origin. The environment may name another one, such as a developer's own. */
export const SERVICE = (process.env.QUORVELL_SERVICE || BUILT_FOR).trim().replace(/\/+$/, '')

/** An origin as people say it. */
export const nameOf = (origin: string): string =>
  URL.canParse(origin) ? new URL(origin).hostname : origin

/** The address that the game's own page opens, which was built with the app and asks no environment. */
export const CLOUD_PAGE = `${BUILT_FOR.trim().replace(/\/+$/, '')}/cloud`
