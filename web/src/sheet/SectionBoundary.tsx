import { Component, type ReactNode } from 'react'
import type { SectionProps } from './types.ts'

type Props = Pick<SectionProps, 'pack' | 'sheet'> & { children: ReactNode }

/** A section that fails draws nothing, and is tried again once there is something else to draw. */
export class SectionBoundary extends Component<Props, { failed: boolean }> {
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override componentDidUpdate({ pack, sheet }: Props) {
    const isNew = pack !== this.props.pack || sheet !== this.props.sheet
    if (this.state.failed && isNew) this.setState({ failed: false })
  }

  override render() {
    return this.state.failed ? null : this.props.children
  }
}
