import { serviceUrl } from '../service/address.ts'
import { NewTabLink } from '../ui/NewTabLink.tsx'
import './ExploreCards.css'

const CARDS: { icon: string; title: string; text: string; address: string }[] = [
  {
    icon: '🛒',
    title: 'Shop',
    text: 'Memberships, game systems and content for your table.',
    address: serviceUrl('/shop'),
  },
  {
    icon: '💬',
    title: 'Forums',
    text: 'Find a group, get help, and vote on what we add next.',
    address: serviceUrl('/community/'),
  },
  {
    icon: '🎧',
    title: 'Discord',
    text: 'Chat, voice tables, and the community’s pick of the month.',
    address: serviceUrl('/discord'),
  },
  {
    icon: '☁️',
    title: 'Cloud saves',
    text: 'Your campaigns, kept safe off your computer.',
    address: serviceUrl('/cloud'),
  },
  {
    icon: '⬇️',
    title: 'Get the app',
    text: 'Host your own games. Windows and Linux.',
    address: serviceUrl('/download'),
  },
  {
    icon: '❓',
    title: 'Help & FAQ',
    text: 'How to host, how to join, and everything in between.',
    address: '/faq',
  },
]

export function ExploreCards() {
  return (
    <nav className="explore" aria-label="More of Quorvell">
      {CARDS.map(({ icon, title, text, address }) => (
        <NewTabLink key={title} href={address}>
          <i aria-hidden="true">{icon}</i>
          <span>
            <b>{title}</b>
            {text}
          </span>
        </NewTabLink>
      ))}
    </nav>
  )
}
