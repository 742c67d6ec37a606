import type { Milliseconds } from '../../protocol/basics.ts'

const COPIED = 'Copied'

/** Whether the text reached the clipboard. Then its button says so for a moment. */
export async function copy(
  button: HTMLButtonElement,
  text: string,
  shownFor: Milliseconds,
): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
  } catch {
    return false
  }
  const label = button.textContent
  if (label === COPIED) return true
  button.textContent = COPIED
  setTimeout(() => {
    button.textContent = label
  }, shownFor)
  return true
}
