import { Component, type ReactNode } from 'react'
import { Button } from '../ui/Button.tsx'
import './LatePanel.css'

/** Holds the place of what is `late`, and says so when it doesn't come. */
export class LatePanel extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override render() {
    // Browsers remember a script that was missing, and after an update it has another name.
    if (this.state.failed) {
      return (
        <div className="late-panel" role="alert">
          <p>This part can’t be shown. Load the page again; you keep your seat.</p>
          <Button onClick={() => location.reload()}>Load the page again</Button>
        </div>
      )
    }
    return this.props.children
  }
}
