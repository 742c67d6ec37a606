import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { isAccountPath } from './account/page-address.ts'
import { AppRoot } from './app/AppRoot.tsx'
import { sitDownAgain } from './app/seat.ts'
import { takeEditorKey } from './stored/editor-key.ts'
import { followScheme } from './stored/theme-store.ts'
import { LatePanel } from './ui/LatePanel.tsx'
import { late } from './ui/late.tsx'
import { pressOnce } from './ui/press-once.ts'
import './styles/base.css'

const AccountPage = late(async () => (await import('./account/page/AccountPage.tsx')).AccountPage)
const SystemEditor = late(async () => (await import('./editor/SystemEditor.tsx')).SystemEditor)

/** What the address asks for in place of the game. Whoever is there sits at no table. */
function otherPage() {
  if (new URLSearchParams(location.search).has('edit-system')) return <SystemEditor />
  return isAccountPath(location.pathname) ? <AccountPage /> : null
}

const page = document.getElementById('root')
if (page) {
  takeEditorKey()
  // Opened anew in a page that is there already, an address that differs in its end alone loads nothing.
  addEventListener('hashchange', () => takeEditorKey() && location.reload())
  followScheme()
  pressOnce()
  sitDownAgain()
  const other = otherPage()
  createRoot(page).render(
    <StrictMode>{other ? <LatePanel seated={false}>{other}</LatePanel> : <AppRoot />}</StrictMode>,
  )
}
