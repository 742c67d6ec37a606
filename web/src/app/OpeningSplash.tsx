import { late, spare } from '../ui/late.tsx'
import './OpeningSplash.css'

/** Nobody waits longer for it. */
const WANTED_WITHIN_MS = 1500

/** Covers the gate from its first picture on, while the script of the splash is on its way. */
export const OpeningSplash = late(
  spare(async () => {
    const tooLate = new Promise<never>((_, give) => setTimeout(give, WANTED_WITHIN_MS))
    return (await Promise.race([import('../splash/SplashScreen.tsx'), tooLate])).SplashScreen
  }),
  <div className="splash-cover" aria-hidden="true" />,
)
