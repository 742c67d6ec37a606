// The sum or roll that had the focus last. A press on a name puts it there.
import type { RefObject } from 'react'

export type LastFormula = RefObject<HTMLInputElement | null>

export const FORMULA_BOX = 'editor-formula'

export const isFormulaBox = (target: EventTarget): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.classList.contains(FORMULA_BOX)

/** Where the caret stands, in place of what is selected. */
export function typeInto(box: HTMLInputElement, text: string): void {
  box.focus()
  // Old and frowned upon, and the only way that whoever presses Ctrl+Z gets back what they had.
  document.execCommand('insertText', false, text)
}

/** When a row goes, each row below it moves up into the boxes of the one before, and its sum with it. */
export function followSum(last: LastFormula, removed: Element | null): void {
  const row = last.current?.closest('.editor-entry')
  if (!row || row.parentElement !== removed?.parentElement) return
  const isBelow = removed.compareDocumentPosition(row) & Node.DOCUMENT_POSITION_FOLLOWING
  if (isBelow) last.current = row.previousElementSibling?.querySelector(`.${FORMULA_BOX}`) ?? null
  else if (row === removed) last.current = null
}
