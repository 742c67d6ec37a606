import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { loadTurnstile, turnstileOnPage } from './load-turnstile.ts'

const PATIENCE_MS = 12_000
const BLOCKED = 'The check could not load. An ad blocker or a strict privacy setting can stop it.'
const SLOW = 'The check didn’t finish loading. You can still try — if it’s needed, we’ll say so.'
const NOT_STARTED = 'The check could not start. Try reloading the page.'
const WRONG_ADDRESS = 'The check is not set up for this address. We are on it — you can still try.'

/** Proves that a person is there, where the service asks for it. Whatever goes wrong, the form can still be sent. */
export function CaptchaWidget({
  siteKey,
  action,
  onToken,
  resetKey = 0,
}: {
  siteKey: string | null
  /** The service takes a token for this alone. */
  action: 'signin' | 'signup' | 'forgot' | 'reset'
  /** An empty one takes the last back. */
  onToken: (token: string) => void
  resetKey?: number
}) {
  const place = useRef<HTMLDivElement>(null)
  const drawn = useRef<string | null>(null)
  const [message, setMessage] = useState('')
  const tell = useEffectEvent(onToken)

  useEffect(() => {
    if (!siteKey) return tell('')
    let wanted = true
    const slow = setTimeout(() => setMessage((before) => before || SLOW), PATIENCE_MS)
    const report = (token: string, sentence: string) => {
      if (!wanted) return
      clearTimeout(slow)
      setMessage(sentence)
      tell(token)
    }
    loadTurnstile().then(
      (turnstile) => {
        if (!wanted || !place.current) return
        try {
          drawn.current = turnstile.render(place.current, {
            sitekey: siteKey,
            action,
            theme: document.documentElement.dataset.theme === 'light' ? 'light' : 'dark',
            callback: (token) => report(token, ''),
            'expired-callback': () => wanted && tell(''),
            'error-callback'(code) {
              report('', String(code ?? '').startsWith('300') ? WRONG_ADDRESS : BLOCKED)
              return false
            },
          })
        } catch {
          report('', NOT_STARTED)
        }
      },
      () => report('', BLOCKED),
    )
    return () => {
      wanted = false
      clearTimeout(slow)
      onWidget(drawn.current, 'remove')
      drawn.current = null
    }
  }, [siteKey, action])

  useEffect(() => {
    if (resetKey === 0 || drawn.current === null) return
    tell('')
    onWidget(drawn.current, 'reset')
  }, [resetKey])

  if (!siteKey) return null
  return (
    <div className="bot-check">
      <div ref={place} />
      {message && (
        <p className="hint" role="alert">
          {message}
        </p>
      )}
    </div>
  )
}

/** It is somebody else's script: what it can't do must not stop the form. */
function onWidget(id: string | null, act: 'remove' | 'reset'): void {
  if (id === null) return
  try {
    turnstileOnPage()?.[act](id)
  } catch {
    // The next token comes, or the service says that it misses one.
  }
}
