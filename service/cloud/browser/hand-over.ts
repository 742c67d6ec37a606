// A game that opened this page hands over a copy of itself. Any page anywhere could do that, so the copy is only
// shown, until somebody who is signed in says that it should be kept.
import { isRecord } from '../../../engine/records.ts'
import { fill, make } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import { say } from '../../../ground/browser/say.ts'
import { sizeOf } from './sizes.ts'

export interface HandOver {
  listen(): void
  /** Somebody has signed in, and may save. */
  welcome(): void
}

export function handOver(
  place: HTMLElement,
  isSignedIn: () => boolean,
  onSaved: () => void,
): HandOver {
  let welcome = () => {}

  function show(backup: string, name: string): void {
    const said = make('p', { class: 'said', role: 'status' })
    const save = async () => {
      button.disabled = true
      say(said, '')
      const answer = await post('/api/cloud/save', { backup })
      if ('error' in answer) {
        say(said, answer.error, 'bad')
        button.disabled = false
        return
      }
      say(
        said,
        `${answer.replaced ? 'Updated your cloud copy.' : 'Saved.'} You can close this window.`,
        'good',
      )
      onSaved()
    }
    const button = make(
      'button',
      { type: 'button', class: 'button', 'data-look': 'main', click: save },
      'Save to my cloud',
    )
    const size = sizeOf(new Blob([backup]).size)
    const question = make('p', {}, `Save “${name}” (${size}) to your cloud?`)
    fill(place, make('section', { class: 'card handed' }, question, button, said))
    if (!isSignedIn()) {
      button.disabled = true
      say(said, 'Sign in first, then press Save.')
    }
    welcome = () => {
      if (said.dataset.look === 'good') return
      button.disabled = false
      say(said, '')
    }
  }

  return {
    welcome: () => welcome(),
    listen() {
      const opener: Window | null = window.opener
      if (!opener) return
      window.addEventListener('message', ({ source, data }: MessageEvent<unknown>) => {
        // The game can live at any address: only the window counts.
        const backup = source === opener ? backupIn(data) : null
        const name = backup === null ? null : nameIn(backup)
        if (backup !== null && name !== null) show(backup, name)
      })
      // One word, which may go to anybody.
      opener.postMessage({ type: 'quorvell-cloud-ready' }, '*')
    },
  }
}

function backupIn(data: unknown): string | null {
  if (!isRecord(data) || data.type !== 'quorvell-backup') return null
  return typeof data.backup === 'string' ? data.backup : null
}

/** Null when the text holds no table. */
function nameIn(backup: string): string | null {
  try {
    const held: unknown = JSON.parse(backup)
    if (!isRecord(held) || !held.table) return null
    const { name } = isRecord(held.table) ? held.table : {}
    return typeof name === 'string' && name ? name : 'this game'
  } catch {
    return null
  }
}
