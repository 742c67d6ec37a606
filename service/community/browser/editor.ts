// Writes forum text: a box to type in, with the marks as buttons over it and a preview in its place.
import { button } from '../../../ground/browser/button.ts'
import { type Child, make } from '../../../ground/browser/elements.ts'
import { said, say } from '../../../ground/browser/say.ts'
import { render } from './forum-text.ts'
import { insert } from './insert.ts'
import { openLinkBox } from './link-box.ts'
import { sign } from './sign.ts'

/** Goes where the text box would have gone. */
export function editor(area: HTMLTextAreaElement): HTMLElement {
  const marks = [
    tool('Bold', make('b', {}, 'B'), () => wrap(area, '**', 'bold')),
    tool('Italic', make('em', {}, 'I'), () => wrap(area, '*', 'italic')),
    tool('Link', sign('🔗'), () => openLinkBox(area)),
    tool('List', '•', () => markLines(area, '- ')),
    tool('Quote', '❝', () => markLines(area, '> ')),
    tool('Code', '</>', () => wrap(area, '`', 'code')),
  ]
  const preview = make('div', { class: 'preview', hidden: true })
  const toggle = button('quiet', 'Preview', () => {
    const show = !!preview.hidden
    preview.replaceChildren(render(area.value))
    preview.hidden = !show
    area.hidden = show
    for (const mark of marks) mark.disabled = show
    toggle.textContent = show ? 'Edit' : 'Preview'
  })
  // The browser cuts off a longer text without a word.
  const full = said()
  area.addEventListener('input', () => {
    const most = area.maxLength.toLocaleString()
    const isFull = area.textLength === area.maxLength
    say(full, isFull ? `Only ${most} characters fit here. The rest was left out.` : '', 'bad')
  })
  return make(
    'div',
    { class: 'editor' },
    make('div', { class: 'marks' }, ...marks, toggle),
    area,
    preview,
    full,
  )
}

function tool(title: string, face: Child, click: () => void): HTMLButtonElement {
  const attributes = { type: 'button', class: 'button', 'data-look': 'quiet', title, click }
  return make('button', { ...attributes, 'aria-label': title }, face)
}

function wrap(area: HTMLTextAreaElement, mark: string, nothing: string): void {
  const { selectionStart: start, selectionEnd: end, value } = area
  insert(area, `${mark}${value.slice(start, end) || nothing}${mark}`, start, end)
}

/** Whole lines, from the one in which the selection begins. */
function markLines(area: HTMLTextAreaElement, mark: string): void {
  const { selectionStart, selectionEnd: end, value } = area
  const start = value.slice(0, selectionStart).lastIndexOf('\n') + 1
  const lines = value.slice(start, end) || 'text'
  insert(area, lines.replace(/^/gm, mark), start, end)
}
