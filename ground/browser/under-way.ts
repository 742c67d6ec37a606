/**
 * Has a button do something once at a time: pressed meanwhile, it answers nothing. It then looks as every button of the
 * player's page does, and isn't `disabled`, for that would take the focus from whoever works with the keyboard.
 */
export async function underWay<T>(
  button: HTMLButtonElement,
  work: () => Promise<T>,
): Promise<T | undefined> {
  if (button.dataset.off !== undefined) return undefined
  button.dataset.off = ''
  button.ariaDisabled = button.ariaBusy = 'true'
  try {
    return await work()
  } finally {
    delete button.dataset.off
    button.ariaDisabled = button.ariaBusy = null
  }
}
