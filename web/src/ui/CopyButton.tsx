import { useEffect, useState } from 'react'
import { Button, type ButtonProps } from './Button.tsx'
import { copyText } from './copy-text.ts'

const COPIED_FOR_MS = 1500

/** Says "Copied" for a moment, but only when it was. */
export function CopyButton({ text, children, ...rest }: ButtonProps & { text: string }) {
  const [copied, setCopied] = useState(false)
  useEffect(() => {
    if (!copied) return
    const timer = setTimeout(() => setCopied(false), COPIED_FOR_MS)
    return () => clearTimeout(timer)
  }, [copied])
  return (
    <Button size="small" {...rest} onClick={async () => setCopied(await copyText(text))}>
      {copied ? 'Copied' : children}
    </Button>
  )
}
