import { toast } from '../../../ground/browser/toast.ts'

/** Puts a text where others may have stood, and selects it. What wouldn't fit would be cut off when it is sent. */
export function insert(area: HTMLTextAreaElement, text: string, start: number, end: number): void {
  const length = area.value.length - (end - start) + text.length
  if (area.maxLength >= 0 && length > area.maxLength) {
    toast('That doesn’t fit any more. Shorten your text first.')
    return
  }
  area.focus()
  area.setSelectionRange(start, end)
  // Old and frowned upon, and the only way that whoever presses Ctrl+Z gets back what they had.
  if (!document.execCommand('insertText', false, text)) area.setRangeText(text)
  area.setSelectionRange(start, start + text.length)
}
