import { type FormEvent, useEffect, useRef, useState } from 'react'
import { MAX_CHAT } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { sayWords } from './command.ts'
import { isEnterForChat } from './enter-to-chat.ts'
import './ChatComposer.css'

export function ChatComposer({ table }: { table: TableHandle }) {
  const online = table.use(({ status }) => status === 'online')
  const [text, setText] = useState('')
  const field = useRef<HTMLInputElement>(null)

  useEffect(() => {
    if (!online) return
    const focusField = (event: KeyboardEvent) => {
      if (!isEnterForChat(event)) return
      event.preventDefault()
      field.current?.focus()
    }
    window.addEventListener('keydown', focusField)
    return () => window.removeEventListener('keydown', focusField)
  }, [online])

  const send = (event: FormEvent) => {
    event.preventDefault()
    const words = text.trim()
    if (!words || !online) return
    sayWords(table, words)
    setText('')
    // Also after a press on the button, which is off now: on a phone the keyboard would close.
    field.current?.focus()
  }

  return (
    <form className="chat-composer" onSubmit={send}>
      <input
        ref={field}
        className="input"
        aria-label="Message"
        autoComplete="off"
        maxLength={MAX_CHAT}
        placeholder="Message the table, or /r 1d20+5 Stealth"
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <Button asks type="submit" look="main" disabled={!text.trim()}>
        Send
      </Button>
    </form>
  )
}
