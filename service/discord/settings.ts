// What the operator wrote into "discord.json" beside the accounts. What is missing turns off only what needs it.
import { basename } from 'node:path'
import { readSettings } from '../../ground/files/settings-file.ts'
import { typedText, type Untrusted } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'

/** Discord's ids. They pass what a number can hold, and so stay text. */
export const SNOWFLAKE = /^\d{15,22}$/

export interface DiscordSettings {
  applicationId: string
  /** Proves that a pressed button comes from Discord. */
  publicKey: string
  botToken: string
  clientSecret: string
  guildId: string
  /** Whether the bot can do anything on the server. */
  bot: boolean
  /** Whether people can connect their accounts. */
  linking: boolean
  /** Whether the bot's buttons are answered. */
  buttons: boolean
}

export function settingsFrom(file: string | null): DiscordSettings {
  const written = read(file)
  const [applicationId, guildId] = [typedText(written.applicationId), typedText(written.guildId)]
  const [publicKey, botToken] = [typedText(written.publicKey), typedText(written.botToken)]
  const clientSecret = typedText(written.clientSecret)
  const bot = botToken !== '' && SNOWFLAKE.test(guildId)
  return {
    applicationId,
    publicKey,
    botToken,
    clientSecret,
    guildId,
    bot,
    linking: bot && clientSecret !== '' && SNOWFLAKE.test(applicationId),
    buttons: publicKey !== '',
  }
}

/** One that can't be read is told of, and counts as none. */
function read(file: string | null): Untrusted {
  try {
    return (file && readSettings(file)) || {}
  } catch (fault) {
    console.error(`  Discord: couldn't read ${basename(file ?? '')} — ${reasonOf(fault)}`)
    return {}
  }
}
