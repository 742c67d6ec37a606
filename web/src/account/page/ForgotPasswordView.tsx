import { useState } from 'react'
import { Button } from '../../ui/Button.tsx'
import { AskForLinkForm } from '../forms/AskForLinkForm.tsx'
import { MagicLinkForm } from '../forms/MagicLinkForm.tsx'

export function ForgotPasswordView({
  notice,
  siteKey,
  onBack,
}: {
  notice: string
  siteKey: string | null
  onBack: () => void
}) {
  const [result, setResult] = useState('')
  const back = (
    <Button look="quiet" onClick={onBack}>
      Back to signing in
    </Button>
  )
  return (
    <div className="account-face">
      <h2 className="name">Forgot your password?</h2>
      {(result || notice) && (
        <p className="account-notice" role="status">
          {result || notice}
        </p>
      )}
      {result ? (
        <>
          <p className="hint">
            The link works once and stops working in an hour. Check your spam folder if it hasn’t
            arrived in a few minutes.
          </p>
          {back}
        </>
      ) : (
        <>
          <p>Give us the address the account is on and we’ll send a link to set a new password.</p>
          <AskForLinkForm kind="forgot" siteKey={siteKey} autoFocus onAnswer={setResult}>
            {back}
          </AskForLinkForm>
          <hr />
          <p>Or skip the password altogether:</p>
          <MagicLinkForm siteKey={siteKey} />
        </>
      )}
    </div>
  )
}
