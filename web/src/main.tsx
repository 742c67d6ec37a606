import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { AppRoot } from './app/AppRoot.tsx'
import { sitDownAgain } from './app/seat.ts'
import { followScheme } from './stored/theme-store.ts'
import './styles/base.css'

const page = document.getElementById('root')
if (page) {
  followScheme()
  sitDownAgain()
  createRoot(page).render(
    <StrictMode>
      <AppRoot />
    </StrictMode>,
  )
}
