import { Component, type ReactNode } from 'react'
import { Button } from './Button.tsx'
import './LatePanel.css'

interface Props {
  children: ReactNode
  /** Whether it is seen at a table, to which a new load leads back. */
  seated?: boolean
}

/** Holds the place of what is `late`, and says so when it doesn't come. What fails in it takes nothing else along. */
export class LatePanel extends Component<Props, { failed: boolean }> {
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  /** Also when its panel is closed; opened again, it may work. */
  override componentWillUnmount() {
    this.setState({ failed: false })
  }

  override render() {
    // Browsers remember a script that was missing, and after an update it has another name.
    if (this.state.failed) {
      return (
        <div className="late-panel" role="alert">
          <p>
            This part can’t be shown. Load the page again
            {this.props.seated !== false && '; you keep your seat'}.
          </p>
          <Button onClick={() => location.reload()}>Load the page again</Button>
        </div>
      )
    }
    return this.props.children
  }
}
