import type { ComponentProps } from 'react'
import type { Tier } from '../../../protocol/index.ts'
import './Tag.css'

export function Tag({
  look = 'plain',
  ...rest
}: ComponentProps<'span'> & { look?: 'plain' | 'gold' | 'good' | 'bad' }) {
  return <span {...rest} className={`tag ${rest.className ?? ''}`.trim()} data-look={look} />
}

const TIERS: Record<Tier, string> = {
  guest: 'Guest',
  free: 'Free Member',
  pro: 'Pro',
  elite: 'Elite',
  mythic: 'Mythic',
  ultimate: 'Ultimate',
}

const isTier = (text: string | null | undefined): text is Tier =>
  typeof text === 'string' && Object.hasOwn(TIERS, text)

export function TierTag({ tier }: { tier: string | null | undefined }) {
  const known = isTier(tier) ? tier : 'guest'
  return <Tag className={known}>{TIERS[known]}</Tag>
}
