// What a player has waved away stays away. The app banner is remembered in a cookie too, which all pages of the
// public service share.
import { serviceDomain } from '../service/address.ts'
import { readStored, store } from '../stored/storage.ts'

const DISMISSED = 'dismissed'
const APP_BANNER = 'quorvell.appBanner'
const APP_BANNER_COOKIE = 'qv_app_banner'
const COMMUNITY_CARD = 'quorvell.discordCard'
const ONE_YEAR_S = 31_536_000

export const communityCardDismissed = () => readStored(COMMUNITY_CARD) === DISMISSED
export const dismissCommunityCard = () => store(COMMUNITY_CARD, DISMISSED)

export function appBannerDismissed(): boolean {
  return readStored(APP_BANNER) === DISMISSED || cookies().includes(dismissal)
}

export function dismissAppBanner(): void {
  store(APP_BANNER, DISMISSED)
  try {
    // biome-ignore lint/suspicious/noDocumentCookie: the other way to write one needs a secure address
    document.cookie = appBannerCookie(serviceDomain(), window.location.protocol)
  } catch {
    // A page that may keep no cookies asks again next time.
  }
}

const dismissal = `${APP_BANNER_COOKIE}=${DISMISSED}`

export function appBannerCookie(domain: string | null, protocol: string): string {
  const shared = domain ? `; domain=${domain}` : ''
  const secure = protocol === 'https:' ? '; secure' : ''
  return `${dismissal}; max-age=${ONE_YEAR_S}; path=/; samesite=lax${shared}${secure}`
}

function cookies(): string[] {
  try {
    return document.cookie.split('; ')
  } catch {
    return []
  }
}
