const withoutSlash = (origin = '') => origin.trim().replace(/\/+$/, '')

/** Replaced when the app is built. */
const BUILT_FOR = withoutSlash(process.env.QUORVELL_BUILT_FOR)

/** As the environment names it, such as a developer's own, or the build; empty where neither does. */
export const NAMED_SERVICE = withoutSlash(process.env.QUORVELL_SERVICE) || BUILT_FOR

/** The public service's origin. Without a service it is a name that nobody can own. */
export const SERVICE = NAMED_SERVICE || 'https://quorvell.example'

/** An origin as people say it. */
export const nameOf = (origin: string): string =>
  URL.canParse(origin) ? new URL(origin).hostname : origin

/** The address that the game's own page opens, which was built with the app and asks no environment. */
export const CLOUD_PAGE = `${BUILT_FOR}/cloud`
