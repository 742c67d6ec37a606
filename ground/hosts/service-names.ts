// Where the public service is to be found. A host's own machine knows none of these names: they are null
// there, so that no request is ever taken for one of the service's, and sentences get words instead.

function setting(variable: string): string | null {
  return process.env[variable]?.trim().toLowerCase() || null
}

/** The domain that every host name of the service lies under. */
export const SERVICE_DOMAIN = setting('QUORVELL_SERVICE_DOMAIN')
export const PLAY_HOST = setting('QUORVELL_PLAY_HOST')
export const SHOP_HOST = setting('QUORVELL_SHOP_HOST')

/** For a sentence such as "You can upgrade at …". */
export function shopName(): string {
  return SHOP_HOST ?? 'the Quorvell shop'
}

/** The page with the memberships, for a sentence. */
export function shopAddress(): string {
  return PLAY_HOST ? `${PLAY_HOST}/shop` : shopName()
}
