// Pages that the server writes. What stands in the template is markup; whatever is put into it is text, unless it
// was made by a template itself.

export interface Html {
  readonly html: string
}

type Piece = Html | string | number | null | undefined | false | readonly Piece[]

const ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (sign) => ESCAPES[sign] ?? sign)
}

/** html`<p title="${title}">${body}</p>` — lists are joined, and null or false leave nothing. */
export function html(markup: TemplateStringsArray, ...pieces: Piece[]): Html {
  return {
    html: markup.reduce((before, after, index) => before + written(pieces[index - 1]) + after),
  }
}

/** Markup from a file of ours. Never anything that somebody typed. */
export function trusted(markup: string): Html {
  return { html: markup }
}

function written(piece: Piece): string {
  if (piece === null || piece === undefined || piece === false) return ''
  if (typeof piece === 'string' || typeof piece === 'number') return escapeHtml(String(piece))
  return 'html' in piece ? piece.html : piece.map(written).join('')
}

/** Data for a script element: no text in it can end the element. */
export function jsonForScript(value: unknown): Html {
  return trusted(JSON.stringify(value).replaceAll('<', '\\u003c'))
}
