import { Press, type PressProps } from './Press.tsx'
import './Button.css'

export interface ButtonProps extends PressProps {
  /**
   * "main" is the one gold button of a screen; "link" reads as part of a sentence. "remove" ends or takes away one of
   * many, and "danger" is the answer that confirms it.
   */
  look?: 'plain' | 'main' | 'quiet' | 'danger' | 'remove' | 'link'
  size?: 'normal' | 'small' | 'icon'
}

export function Button({ look = 'plain', size = 'normal', className, ...rest }: ButtonProps) {
  return (
    <Press
      {...rest}
      className={className ? `button ${className}` : 'button'}
      data-look={look}
      data-size={size}
    />
  )
}
