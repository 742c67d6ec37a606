import { type Html, html } from '../../../ground/pages/html.ts'

const line = (name: string, paths: Html) =>
  html`<g id="${name}" fill="none" stroke="currentColor" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round">${paths}</g>`

/** Once on the page, before the first that uses them: two arrows and the dice of the table. */
export const DRAWINGS: Html = html`<svg width="0" height="0" class="drawings" aria-hidden="true"><defs>
${line('down', html`<path d="M12 4v11M7.5 10.8 12 15.3l4.5-4.5M5 20h14"/>`)}
${line('go', html`<path d="M5 12h14M13 6l6 6-6 6"/>`)}
${line('d4', html`<path d="M12 3 21.5 20h-19z"/><path d="M12 3v17" opacity=".5"/>`)}
${line('d8', html`<path d="M12 2 21 12l-9 10L3 12z"/><path d="M3 12h18" opacity=".5"/>`)}
${line('d12', html`<path d="M12 2 21.8 9.2 18 21H6L2.2 9.2z"/><path d="m12 7.2 4.8 3.5-1.8 5.6H9l-1.8-5.6z" opacity=".5"/>`)}
${line('d20', html`<path d="M12 1.8 21 7v10l-9 5.2L3 17V7z"/><path d="M12 6.6 17 15.4H7zM12 1.8v4.8M21 17l-4-1.6M3 17l4-1.6" opacity=".5"/>`)}
</defs></svg>`

export function drawing(name: 'down' | 'go' | 'd4' | 'd8' | 'd12' | 'd20'): Html {
  return html`<svg viewBox="0 0 24 24" aria-hidden="true"><use href="#${name}"/></svg>`
}
