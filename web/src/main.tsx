import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { isAccountPath } from './account/page-address.ts'
import { AppRoot } from './app/AppRoot.tsx'
import { sitDownAgain } from './app/seat.ts'
import { followScheme } from './stored/theme-store.ts'
import { LatePanel } from './table/LatePanel.tsx'
import { late } from './ui/late.tsx'
import './styles/base.css'

const AccountPage = late(async () => (await import('./account/page/AccountPage.tsx')).AccountPage)
const SystemEditor = late(async () => (await import('./editor/SystemEditor.tsx')).SystemEditor)

const page = document.getElementById('root')
if (page) {
  followScheme()
  sitDownAgain()
  createRoot(page).render(<StrictMode>{screen()}</StrictMode>)
}

/** The address says what this page is for. Whoever makes a game system, or signs in, sits at no table. */
function screen() {
  if (new URLSearchParams(location.search).has('edit-system')) return <SystemEditor />
  if (!isAccountPath(location.pathname)) return <AppRoot />
  return (
    <LatePanel seated={false}>
      <AccountPage />
    </LatePanel>
  )
}
