import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { AppRoot } from './app/AppRoot.tsx'
import { sitDownAgain } from './app/seat.ts'
import { followScheme } from './stored/theme-store.ts'
import { late } from './ui/late.tsx'
import './styles/base.css'

const SystemEditor = late(async () => (await import('./editor/SystemEditor.tsx')).SystemEditor)

/** Whoever makes a game system sits at no table, and no connection is opened for them. */
const editsSystem = new URLSearchParams(location.search).has('edit-system')

const page = document.getElementById('root')
if (page) {
  followScheme()
  sitDownAgain()
  createRoot(page).render(<StrictMode>{editsSystem ? <SystemEditor /> : <AppRoot />}</StrictMode>)
}
