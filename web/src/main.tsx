import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { AppRoot } from './app/AppRoot.tsx'
import './styles/base.css'

const page = document.getElementById('root')
if (page) {
  createRoot(page).render(
    <StrictMode>
      <AppRoot />
    </StrictMode>,
  )
}
