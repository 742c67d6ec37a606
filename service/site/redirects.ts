// The whole service lives at one address. Whoever comes by another name of it, old links above all, is sent there for
// good, and search engines move what they know of it.
import type { RequestHandler } from 'express'
import {
  CANONICAL,
  ERROR_HOST,
  FORUM_HOSTS,
  hostName,
  isShopHost,
  SERVICE_DOMAIN,
} from '../../ground/hosts/hosts.ts'
import { BOARDS } from '../community/boards.ts'
import { notFound } from './errors/answers.ts'

const HOME = hostName(CANONICAL.replace(/^https?:\/\//, ''))
const BARE = SERVICE_DOMAIN === null ? [] : [SERVICE_DOMAIN, `www.${SERVICE_DOMAIN}`]

/** The forum and the shop had names of their own once. */
export const fromOldHosts: RequestHandler = (request, response, next) => {
  const { method, originalUrl, headers } = request
  const [, path = '', query = ''] = /^([^?]*)(.*)$/s.exec(originalUrl) ?? []
  // An open page keeps its scripts and what it asks under the name by which it came, where its cookies are.
  const ofAnOpenPage = path.startsWith('/api/') || path.endsWith('.js')
  const target = ofAnOpenPage ? null : placeOf(headers.host, path)
  if (target === null || !mayMove(method, headers.host, path)) next()
  else response.redirect(301, CANONICAL + target + query)
}

function placeOf(host: string | undefined, path: string): string | null {
  if (isShopHost(host)) return path === '/' ? '/shop' : path
  if (!FORUM_HOSTS.includes(hostName(host))) return null
  if (path === '/') return '/community'
  const ofTheForum = path.startsWith('/t/') || BOARDS.some(({ slug }) => path === `/${slug}`)
  return ofTheForum ? `/community${path}` : path
}

/** One name shows that nothing is there, whatever is asked; the bare domain has no pages of its own. */
export const fromOtherHosts: RequestHandler = (request, response, next) => {
  const { method, originalUrl, headers, path } = request
  const host = hostName(headers.host)
  if (ERROR_HOST !== null && host === ERROR_HOST) {
    if (path === '/not-found.js') next()
    else notFound(request, response)
  } else if (BARE.includes(host) && mayMove(method, headers.host, originalUrl)) {
    response.redirect(301, CANONICAL + originalUrl)
  } else next()
}

/**
 * The path is written behind our own address, so it has to begin as a path: "@example.org" would lead elsewhere. And
 * the one address never leads to itself.
 */
function mayMove(method: string, host: string | undefined, path: string): boolean {
  const isRead = method === 'GET' || method === 'HEAD'
  return isRead && CANONICAL !== '' && hostName(host) !== HOME && /^\/(?![/\\])/.test(path)
}
