// The splash greets once in each session of the browser.
const KEY = 'quorvell:splash-seen'

export function shouldShowSplash(): boolean {
  try {
    return sessionStorage.getItem(KEY) !== '1'
  } catch {
    return true
  }
}

export function splashSeen(): void {
  try {
    sessionStorage.setItem(KEY, '1')
  } catch {
    // Then it greets again.
  }
}
