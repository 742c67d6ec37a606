// A line is typed, and the server answers lines. It can be typed on while an answer is on its way.

import { make, part } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import type { ConsoleLine } from '../../../protocol/admin.ts'

const output = part('output', HTMLElement)
const input = part('command', HTMLInputElement)

const history: string[] = []
/** A place in the history; its length stands for a fresh line. */
let cursor = 0

/** Whatever a command changed is drawn after it. */
export function openTerminal(refresh: () => Promise<unknown>): void {
  part('prompt', HTMLFormElement).addEventListener('submit', async (event) => {
    event.preventDefault()
    const line = input.value.trim()
    input.value = ''
    if (!line) return
    cursor = history.push(line)
    show(make('div', { class: 'echo' }, '> ', make('b', {}, line)))
    if (line === 'clear') return output.replaceChildren()
    const answer = await post('/admin/api/console', { line })
    print('error' in answer ? [{ text: answer.error, tone: 'err' }] : answer.lines)
    await refresh()
  })
  input.addEventListener('keydown', (event) => {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key]
    if (!step) return
    event.preventDefault()
    cursor = Math.max(0, Math.min(cursor + step, history.length))
    input.value = history[cursor] ?? ''
  })
  input.focus()
  print([
    {
      text: 'Type `help` to see what you can do, or `status` for the shape of the server.',
      tone: 'dim',
    },
  ])
}

function print(lines: readonly ConsoleLine[]): void {
  show(...lines.map(({ text, tone }) => make('div', { class: tone }, text || '\u00A0')))
}

function show(...lines: HTMLElement[]): void {
  output.append(...lines)
  output.scrollTop = output.scrollHeight
}
