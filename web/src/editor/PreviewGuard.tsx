import { Component, type ReactNode } from 'react'

interface Props {
  /** Another one is worth another try. */
  resetKey: unknown
  children: ReactNode
}

/** A sheet that can't be drawn takes nothing else of the page with it. */
export class PreviewGuard extends Component<Props, { failed: boolean }> {
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override componentDidUpdate({ resetKey }: Props) {
    if (this.state.failed && resetKey !== this.props.resetKey) this.setState({ failed: false })
  }

  override render() {
    if (!this.state.failed) return this.props.children
    return (
      <p className="hint">
        The preview couldn’t draw this version. Your edits are safe — keep going, or save and try it
        at a table.
      </p>
    )
  }
}
