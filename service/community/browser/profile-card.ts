// What a member shows of themselves beside their posts.

import { button } from '../../../ground/browser/button.ts'
import { fill, make } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import { said, say } from '../../../ground/browser/say.ts'
import {
  AVATAR_BYTES,
  BANNER_BYTES,
  type ForumLimits,
  type Myself,
} from '../../../protocol/forum.ts'
import { avatar } from './author.ts'
import { bannerFor } from './banner.ts'
import { showError } from './forms.ts'
import { pictureButton } from './picture-button.ts'

const KB = 1024
const MB = 1024 * KB

export function profileCard(me: Myself, limits: ForumLimits): HTMLElement {
  const line = said()
  return make(
    'details',
    { class: 'profile' },
    make('summary', {}, 'Your forum profile'),
    make(
      'div',
      { class: 'profile-body' },
      ...picturePart(me, line, statusForm(me, limits, line)),
      ...bannerPart(me, line),
    ),
    line,
  )
}

function picturePart(me: Myself, line: HTMLElement, status: HTMLElement): HTMLElement[] {
  let face = avatar({ name: me.username, avatar: me.avatar }, true)
  const change = pictureButton({
    address: '/api/community/avatar',
    maxBytes: AVATAR_BYTES,
    line,
    tooLarge: (size) =>
      `That picture is ${size} KB. The limit is ${AVATAR_BYTES / KB} KB — try a smaller one.`,
    done(answer) {
      if ('error' in answer) return showError(line, answer)
      me.avatar = answer.avatar
      const before = face
      face = avatar({ name: me.username, avatar: me.avatar }, true)
      before.replaceWith(face)
      label()
      say(line, 'Picture updated.', 'good')
    },
  })
  const remove = button('quiet', 'Remove', async () => {
    const answer = await post('/api/community/avatar/remove', {})
    // Without a line there would be no page to load.
    if ('error' in answer && answer.status === undefined) showError(line, answer)
    else location.reload()
  })
  function label(): void {
    change.textContent = me.avatar ? 'Change picture' : 'Add a picture'
    remove.hidden = !me.avatar
  }
  label()
  const words = `Your picture and status show beside your posts. Pictures up to ${AVATAR_BYTES / KB} KB.`
  return [
    face,
    make(
      'div',
      { class: 'profile-part' },
      make('b', {}, me.username),
      make('div', { class: 'buttons' }, change, remove),
      status,
      make('p', { class: 'small' }, words),
    ),
  ]
}

function statusForm(me: Myself, { status: maxLength }: ForumLimits, line: HTMLElement) {
  const status = make('input', {
    class: 'input',
    maxlength: maxLength,
    value: me.status,
    placeholder: 'A short status, like “GM on Fridays” or “New to D&D”',
    'aria-label': 'Your status',
  })
  async function submit(event: Event): Promise<void> {
    event.preventDefault()
    const answer = await post('/api/community/profile', { status: status.value })
    if ('error' in answer) return showError(line, answer)
    me.status = answer.status
    say(line, 'Status saved.', 'good')
  }
  return make(
    'form',
    { class: 'status-form', submit },
    status,
    make('button', { class: 'button' }, 'Save status'),
  )
}

function bannerPart(me: Myself, line: HTMLElement): HTMLElement[] {
  const preview = make('div', { class: 'preview' })
  const change = pictureButton({
    address: '/api/community/banner',
    maxBytes: BANNER_BYTES,
    line,
    tooLarge: (size) =>
      `That banner is ${size} KB. The limit is ${BANNER_BYTES / MB} MB — try fewer frames or a smaller size.`,
    done(answer) {
      if ('error' in answer) return showError(line, answer)
      show(answer.banner, answer.moves)
      say(line, 'Banner updated.', 'good')
    },
  })
  const remove = button('quiet', 'Remove banner', async () => {
    const answer = await post('/api/community/banner/remove', {})
    if ('error' in answer) return showError(line, answer)
    show(null, false)
    say(line, 'Banner removed.', 'good')
  })
  function show(banner: string | null, bannerMoves: boolean): void {
    Object.assign(me, { banner, bannerMoves })
    fill(preview, bannerFor(me) ?? make('p', { class: 'muted' }, 'No banner yet.'))
    change.textContent = banner ? 'Change banner' : 'Add a banner'
    remove.hidden = !banner
  }
  show(me.banner, me.bannerMoves)
  const words = `A strip across the top of your column, beside everything you post. A GIF moves; up to ${BANNER_BYTES / MB} MB. Anybody reading can pause it.`
  return [
    make(
      'div',
      { class: 'profile-part' },
      make('b', {}, 'Your banner'),
      preview,
      make('div', { class: 'buttons' }, change, remove),
      make('p', { class: 'small' }, words),
    ),
  ]
}
