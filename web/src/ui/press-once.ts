/** Browsers press a button again and again while Enter is held on it, and a slow hand would roll twenty dice. */
export function pressOnce(): void {
  addEventListener('keydown', (event) => {
    const { key, repeat, target } = event
    if (key === 'Enter' && repeat && target instanceof HTMLButtonElement) event.preventDefault()
  })
}
