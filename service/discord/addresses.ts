// Where Discord is. One variable puts the stand-in of `tools/stand-ins/discord.ts` in its place.
import { env } from 'node:process'
import { VERSION } from '../../ground/files/program-version.ts'
import { CANONICAL } from '../../ground/hosts/hosts.ts'

export interface DiscordAddresses {
  /** Of its web interface, with the version. */
  api: string
  gateway: string
  /** Where people let an application in. */
  authorise: string
  /** Followed by a server's id, that server in a browser. */
  channels: string
}

const PUBLISHED: DiscordAddresses = {
  api: 'https://discord.com/api/v10',
  gateway: 'wss://gateway.discord.gg',
  authorise: 'https://discord.com/oauth2/authorize',
  channels: 'https://discord.com/channels',
}

export function discordAddresses(): DiscordAddresses {
  const origin = env.QUORVELL_DISCORD_ORIGIN?.trim().replace(/\/+$/, '')
  if (!origin) return PUBLISHED
  return {
    api: `${origin}/api/v10`,
    gateway: `${origin.replace(/^http/, 'ws')}/gateway`,
    authorise: `${origin}/oauth2/authorize`,
    channels: `${origin}/channels`,
  }
}

export const { api: API, gateway: GATEWAY } = PUBLISHED

/** Discord turns away programs that don't say who they are in this form. */
export const USER_AGENT = `DiscordBot (${CANONICAL || 'http://localhost'}, ${VERSION})`
