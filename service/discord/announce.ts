// What the team announces on the forum stands on the Discord server too, with the way back to the thread.
import { cutText } from '../../engine/character/text.ts'
import { GOLD } from './layout/messages.ts'
import type { Bot } from './role-sync.ts'
import type { DiscordState } from './state.ts'

export interface Announced {
  id: string
  title: string
  body: string
  author: string
}

const MAX_TITLE = 250
const MAX_BODY = 700

/** False where there is nowhere to post it. `home` is the forum's own origin. */
export async function announce(
  bot: Bot | null,
  { channels }: DiscordState,
  home: string,
  { id, title, body, author }: Announced,
): Promise<boolean> {
  const channel = channels.announcements
  if (!bot || !channel) return false
  const url = `${home}/community/t/${encodeURIComponent(id)}`
  const beginning = body.length > MAX_BODY ? `${cutText(body, MAX_BODY).trimEnd()}…` : body
  await bot.rest.post(`/channels/${channel}/messages`, {
    allowed_mentions: { parse: [] },
    embeds: [
      {
        title: cutText(title || 'Announcement', MAX_TITLE),
        url,
        description: beginning,
        color: GOLD,
        footer: { text: `Posted by ${author || 'the team'} on the Quorvell forums` },
      },
    ],
    components: [
      {
        type: 1,
        components: [{ type: 2, style: 5, label: 'Read and reply on the forums', url }],
      },
    ],
  })
  return true
}
