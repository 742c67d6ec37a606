import { useState } from 'react'
import { serviceUrl } from '../service/address.ts'
import { Button } from '../ui/Button.tsx'
import { NewTabLink } from '../ui/NewTabLink.tsx'
import { communityCardDismissed, dismissCommunityCard } from './dismissed.ts'
import './CommunityCard.css'

export function CommunityCard() {
  const [hidden, setHidden] = useState(communityCardDismissed)
  if (hidden) return null
  return (
    <section className="community-card" aria-label="Join the Quorvell Discord">
      <i aria-hidden="true">💬</i>
      <p>
        <b>Come hang out on our Discord.</b> Find a group, get help fast, and vote on what we add
        next.
      </p>
      <div>
        <NewTabLink className="button" data-size="small" href={serviceUrl('/discord')}>
          Join the Discord
        </NewTabLink>
        <Button
          size="small"
          look="quiet"
          onClick={() => {
            dismissCommunityCard()
            setHidden(true)
          }}
        >
          Not now
        </Button>
      </div>
    </section>
  )
}
