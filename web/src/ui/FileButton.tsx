import { useRef } from 'react'
import { Button, type ButtonProps } from './Button.tsx'

/** Lets somebody choose a file from their device. */
export function FileButton({
  accept,
  onFile,
  ...rest
}: Omit<ButtonProps, 'onClick'> & { accept: string; onFile: (file: File) => void }) {
  const chooser = useRef<HTMLInputElement>(null)
  return (
    <>
      <Button {...rest} onClick={() => chooser.current?.click()} />
      <input
        ref={chooser}
        type="file"
        hidden
        accept={accept}
        onChange={({ target }) => {
          const [file] = target.files ?? []
          // The same file may be chosen again.
          target.value = ''
          if (file) onFile(file)
        }}
      />
    </>
  )
}
