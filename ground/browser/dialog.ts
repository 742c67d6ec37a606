import { type Child, make } from './elements.ts'

/** A window over the page. It holds the focus, gives it back, and is gone once it is closed. */
export function openDialog(title: string, ...children: Child[]): HTMLDialogElement {
  const dialog = make(
    'dialog',
    { class: 'dialog', 'aria-label': title, close: () => dialog.remove() },
    make('header', {}, make('h2', { class: 'name' }, title)),
    make('div', { class: 'dialog-body' }, ...children),
  )
  document.body.append(dialog)
  dialog.showModal()
  return dialog
}

export interface Question {
  title: string
  text?: string
  /** What the answer that goes ahead is called. */
  action?: string
  /** And the one that doesn't. */
  decline?: string
  /** It takes something away. */
  danger?: boolean
}

/** Whether to go ahead. Escape says no. */
export function ask({
  title,
  text,
  action = 'Yes',
  decline = 'Cancel',
  danger,
}: Question): Promise<boolean> {
  const answer = (look: string, words: string, value: string) =>
    make(
      'button',
      { type: 'button', class: 'button', 'data-look': look, click: () => dialog.close(value) },
      words,
    )
  const cancel = answer('plain', decline, '')
  const dialog = openDialog(
    title,
    text && make('p', {}, text),
    make('div', { class: 'answers' }, cancel, answer(danger ? 'danger' : 'main', action, 'yes')),
  )
  // A held Enter key must not go ahead.
  cancel.focus()
  return new Promise((resolve) => {
    dialog.addEventListener('close', () => resolve(dialog.returnValue === 'yes'))
  })
}
