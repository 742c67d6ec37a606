/** Says what went wrong in the box that is kept for it; without a message there is no box. */
export function showError(box: HTMLElement, message: string | null = ''): void {
  box.textContent = message
  box.hidden = !message
}
