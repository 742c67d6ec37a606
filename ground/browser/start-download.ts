import { make } from './elements.ts'

/** Starts a download as if its link had been pressed, and stays on the page. */
export function startDownload(address: string): void {
  const link = make('a', { href: address, download: true, rel: 'noopener', hidden: true })
  document.body.append(link)
  link.click()
  link.remove()
}
