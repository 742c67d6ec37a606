import { useState } from 'react'
import { AskForLinkForm } from './AskForLinkForm.tsx'

/** Signing in without a password: by a link in a mail. */
export function MagicLinkForm({
  initialEmail = '',
  siteKey = null,
  autoFocus = false,
}: {
  /** What was typed elsewhere; a username is no address. */
  initialEmail?: string
  siteKey?: string | null
  autoFocus?: boolean
}) {
  const [notice, setNotice] = useState('')
  return (
    <AskForLinkForm
      kind="signin"
      initialEmail={initialEmail.includes('@') ? initialEmail : ''}
      siteKey={siteKey}
      autoFocus={autoFocus}
      onAnswer={setNotice}
    >
      {notice && <p role="status">{notice}</p>}
    </AskForLinkForm>
  )
}
