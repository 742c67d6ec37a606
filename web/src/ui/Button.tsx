import type { ComponentProps } from 'react'
import './Button.css'

export interface ButtonProps extends ComponentProps<'button'> {
  /**
   * "main" is the one gold button of a screen; "link" reads as part of a sentence. "remove" ends or takes away one of
   * many, and "danger" is the answer that confirms it.
   */
  look?: 'plain' | 'main' | 'quiet' | 'danger' | 'remove' | 'link'
  size?: 'normal' | 'small' | 'icon'
}

export function Button({ look = 'plain', size = 'normal', className, ...rest }: ButtonProps) {
  return (
    <button
      type="button"
      {...rest}
      className={className ? `button ${className}` : 'button'}
      data-look={look}
      data-size={size}
    />
  )
}
