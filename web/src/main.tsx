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

const page = document.getElementById('root')
if (page) {
  followScheme()
  sitDownAgain()
  createRoot(page).render(
    <StrictMode>
      {isAccountPath(location.pathname) ? (
        <LatePanel seated={false}>
          <AccountPage />
        </LatePanel>
      ) : (
        <AppRoot />
      )}
    </StrictMode>,
  )
}
