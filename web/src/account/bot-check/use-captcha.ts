import { useState } from 'react'

/** What a form holds of its bot check. A token is good for one answer, so after a refusal it asks for another. */
export function useCaptcha(siteKey: string | null) {
  const [token, setToken] = useState('')
  const [resetKey, setResetKey] = useState(0)
  return {
    token,
    ready: !siteKey || token !== '',
    /** To send along. The service says by itself whether a check was needed. */
    body: token ? { captcha: token } : {},
    again: () => setResetKey((before) => before + 1),
    /** For the `CaptchaWidget` of the form. */
    widget: { siteKey, resetKey, onToken: setToken },
  }
}
