// Two pictures for each member: a small one of themselves, and a banner over their column. A stranger's bytes come in
// here and go out to everybody's browser, so they are judged by nothing but themselves, and sent as pictures only.
import type { Express, Request, RequestHandler } from 'express'
import { identify } from '../../ground/files/image-types.ts'
import { refusalToShow } from '../../ground/files/unfolding.ts'
import { rawBody } from '../../ground/http/bodies.ts'
import { sendFromDisk } from '../../ground/http/from-disk.ts'
import { type JsonRoutes, refusalOfSender, refuseWith } from '../../ground/http/json-routes.ts'
import { sameSiteOnly } from '../../ground/http/same-site.ts'
import { plainText, text, trimmed } from '../../ground/input/read.ts'
import { fitting, oneOf } from '../../ground/input/shape.ts'
import {
  AVATAR_BYTES,
  BANNER_BYTES,
  FORUM_PICTURES,
  type ForumPictures,
  MAX_TAKE_DOWN_REASON,
  type Milliseconds,
  type ServiceRefusal,
} from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { takenDown } from '../accounts/letters.ts'
import { limiter } from './limits.ts'
import type { CommunityAuth, CommunityParts } from './parts.ts'
import type { Pictures } from './pictures.ts'
import { MODERATING, POSTING } from './posting.ts'
import type { Picture } from './records.ts'
import { isMoving, pictureAddress } from './views.ts'

const MINUTE: Milliseconds = 60_000

/** What may say of itself that it is a picture. Other sites' pages can send neither without their browser asking. */
const PICTURES = ['image/*', 'application/octet-stream']

const NO_PICTURE = { status: 415, error: 'Send the picture itself.' }
const TOO_MANY = { status: 429, error: 'That’s a lot of pictures. Give it a few minutes.' }
const EMPTY = { error: 'That upload arrived empty.' }
const UNKNOWN = { error: 'That isn’t a picture we can show. PNG, JPEG, GIF and WebP all work.' }
const MISSING = { status: 404, error: 'No such picture.' }
const GONE = { status: 404, error: 'That isn’t there any more.' }

type Parts = Pick<CommunityParts, 'community' | 'audit'> & {
  auth: CommunityAuth
  pictures: Pictures
}

export function mountPictures(
  app: Express,
  routes: JsonRoutes<Account>,
  { auth, community, audit, pictures }: Parts,
): void {
  const picturesPer = limiter(12, 10 * MINUTE)

  function sender(request: Request): Account | ServiceRefusal {
    const account = auth.accountFromRequest(request)
    return refusalOfSender(POSTING, account) ?? account ?? POSTING.signedOut
  }

  /** Settled from the headers alone: nobody makes the service take in a picture only to be told no. */
  const maySend: RequestHandler = (request, response, next) => {
    response.set('Cache-Control', 'no-store')
    if (!request.is(PICTURES)) return refuseWith(response, NO_PICTURE)
    const account = sender(request)
    if ('error' in account) return refuseWith(response, account)
    if (!picturesPer.take(account.id)) return refuseWith(response, TOO_MANY)
    next()
  }

  function take<Address extends keyof ForumPictures>(
    address: Address,
    maxBytes: number,
    put: (accountId: string, picture: Picture) => Promise<Picture | null>,
    answer: (picture: Picture) => ForumPictures[Address],
  ): void {
    app.post(address, sameSiteOnly, maySend, rawBody(maxBytes), async (request, response) => {
      const bytes: unknown = request.body
      if (!Buffer.isBuffer(bytes) || bytes.length === 0) return refuseWith(response, EMPTY)
      const type = identify(bytes)
      if (!type) return refuseWith(response, UNKNOWN)
      const unfolds = refusalToShow(bytes)
      if (unfolds) return refuseWith(response, unfolds)
      const picture = await pictures.keep(bytes, type)
      // Their account may have been deleted meanwhile, and its pictures with it.
      const account = sender(request)
      if ('error' in account) {
        await pictures.drop(picture)
        return refuseWith(response, account)
      }
      const before = await put(account.id, picture).catch(async (fault) => {
        await pictures.drop(picture)
        throw fault
      })
      await pictures.drop(before)
      response.json(answer(picture))
    })
  }

  take(
    '/api/community/avatar',
    AVATAR_BYTES,
    (accountId, picture) => community.setAvatar(accountId, picture),
    (picture) => ({ ok: true, avatar: pictureAddress(picture) }),
  )
  take(
    '/api/community/banner',
    BANNER_BYTES,
    (accountId, picture) => community.setBanner(accountId, picture),
    (picture) => ({ ok: true, banner: pictureAddress(picture), moves: isMoving(picture) }),
  )
  routes.post('/api/community/avatar/remove', POSTING, async (_, { account }) => {
    await pictures.drop(await community.setAvatar(account.id, null))
    return { ok: true }
  })
  routes.post('/api/community/banner/remove', POSTING, async (_, { account }) => {
    await pictures.drop(await community.setBanner(account.id, null))
    return { ok: true }
  })

  routes.post('/api/community/take-down', MODERATING, async (typed, { account }) => {
    const person = auth.accounts?.findByUsernameKey(text(typed.username).toLowerCase())
    const which = fitting(typed.which, oneOf(...FORUM_PICTURES))
    const before = person && which && community.profile(person.id)[which]
    if (!before) return GONE
    if (which === 'avatar') await community.setAvatar(person.id, null)
    else await community.setBanner(person.id, null)
    await pictures.drop(before)
    const noun = which === 'avatar' ? 'picture' : 'banner'
    const written = trimmed(typed.reason).replace(/\s+/g, ' ')
    const reason = plainText(written, MAX_TAKE_DOWN_REASON)
    auth.post(takenDown(person, noun, reason))
    audit.write(
      account.username,
      'take-down',
      person.username,
      reason ? `${noun}: ${reason}` : noun,
    )
    return { ok: true }
  })

  app.get('/api/community/avatar/:file', async (request, response) => {
    const picture = await pictures.find(request.params.file)
    if (!picture) return refuseWith(response, MISSING)
    const { type, at } = picture
    response.set({
      'Content-Type': type,
      'X-Content-Type-Options': 'nosniff',
      'Content-Security-Policy': "sandbox; default-src 'none'",
      'Cache-Control': 'public, max-age=86400, immutable',
    })
    if (typeof at === 'string') sendFromDisk(response, at, () => refuseWith(response, MISSING))
    else response.send(at)
  })
}
