// What a membership includes, in sentences. They come from its figures, so that no card promises what no tier gives.
import { allowanceFor } from '../../ground/tiers.ts'
import type { Tier } from '../../protocol/index.ts'

const SPANS = ['', 'A week', 'Two weeks', 'Three weeks', 'Four weeks']

export function benefitsOf(tier: Tier): string[] {
  const { maxGames, maxPlayers, maxGMs, cloudMB, featuredWeeks } = allowanceFor(tier)
  const weeks = featuredWeeks ?? 0
  return [
    `Host up to ${counted(maxGames, 'saved game')}`,
    `${maxPlayers} players and ${counted(maxGMs, 'GM')} at each table`,
    cloudMB
      ? `${sizeOf(cloudMB)} of cloud storage for your saved games`
      : 'Your games saved on your own computer',
    ...(weeks > 0
      ? [
          `${SPANS[weeks] ?? `${weeks} weeks`} with the community’s pick of the month (a Book, Set or Module)`,
        ]
      : []),
    'Every free game system and free media, and anything you get in the marketplace',
  ]
}

const counted = (count: number | null, thing: string) =>
  `${count} ${thing}${count === 1 ? '' : 's'}`

/** Cloud storage, as people know it. */
export const sizeOf = (megabytes: number) =>
  megabytes < 1024 ? `${megabytes} MB` : `${megabytes / 1024} GB`
