import { choice } from '../../../ground/browser/choice.ts'
import { dateAndTimeOf } from '../../../ground/browser/dates.ts'
import { make } from '../../../ground/browser/elements.ts'
import { field } from '../../../ground/browser/field.ts'
import { post } from '../../../ground/browser/requests.ts'
import type { Board, ForumFront } from '../../../protocol/forum.ts'
import { editor } from './editor.ts'
import { form } from './forms.ts'
import { PLAY, places } from './page.ts'

export function newThread({ key, requests }: Board, info: ForumFront): HTMLElement {
  const { title: maxTitle, body: maxBody } = info.limits
  const title = make('input', { class: 'input', maxlength: maxTitle, required: true })
  const body = make('textarea', { id: 'new-thread', maxlength: maxBody })
  const request = requests ? requestFields(info) : null
  const note = limitNote(info)
  const about = requests
    ? 'Tell us about it — what it is, and why your table wants it'
    : 'What’s on your mind?'

  async function send() {
    const answer = await post('/api/community/thread', {
      board: key,
      title: title.value,
      body: body.value,
      ...(request && { request: request.typed() }),
    })
    if ('error' in answer) return answer
    // Whoever presses again while the thread opens starts no second one.
    thread.reset()
    location.assign(places.thread(answer.id))
  }

  const thread = form(
    { words: requests ? 'Post the request' : 'Post', disabled: note !== null, send },
    make('h2', {}, requests ? 'Ask for something' : 'New thread'),
    note,
    field(requests ? 'What should we add?' : 'Title', title),
    ...(request?.fields ?? []),
    make(
      'div',
      { class: 'field' },
      make('label', { for: body.id }, make('span', {}, about)),
      editor(body),
    ),
  )
  return thread
}

function requestFields({ kinds, licences }: ForumFront) {
  const kind = choice(kinds)
  const licence = choice(licences, { nothing: 'Choose one…' })
  const link = make('input', { class: 'input', type: 'url', placeholder: 'https://… (optional)' })
  return {
    fields: [
      field('What kind of thing is it?', kind.select),
      field('Who holds the rights to it?', licence.select),
      field('A link to it, if there is one', link),
    ],
    typed: () => ({ kind: kind.chosen(), licence: licence.chosen(), link: link.value }),
  }
}

/** Who has started their thread for today reads it before they write another. */
function limitNote({ me }: ForumFront): HTMLElement | null {
  if (!me || me.unlimited || me.startedToday === 0) return null
  const next = me.nextThreadAt && ` — you can start another ${dateAndTimeOf(me.nextThreadAt)}`
  const link = make('a', { href: `${PLAY}/shop` }, 'Pro and up start as many as they like.')
  return make(
    'p',
    { class: 'notice inline' },
    `Free Members can start one thread a day${next ?? ''}. Replying is unlimited. `,
    link,
  )
}
