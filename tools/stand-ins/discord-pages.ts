// The stand-in's server as somebody sees it in a browser: they read what is open to them, sit down and press buttons.
import { ChannelType, PermissionFlagsBits as P } from 'discord-api-types/v10'
import type { Express } from 'express'
import { list, record, text } from '../../ground/input/read.ts'
import { type Html, html } from '../../ground/pages/html.ts'
import type { Channel, Guild, Message, Person, Sent } from './discord-guild.ts'

/**
 * Draws the in-memory server as one HTML page and turns its forms into calls on the object it is
 * given. A GET renders the page as it stands; a POST carries out what the form's fields ask for,
 * waits for it, and renders the page again with the answer above the channels. No state is kept
 * here: visitor and guild are read anew at each rendering, so what a press changed shows in the
 * same response.
 */
const STYLE = `body { margin: 2rem auto; max-width: 60rem; background: #313338; color: #dbdee1; font: 16px/1.5 system-ui }
a { color: #00a8fc } h2 { font-size: .8rem } h3 { margin: 1rem 0 0; font-size: 1rem } form { display: inline }
article, [role=status] { margin: .5rem 0; padding: .5rem 1rem; border-left: 4px solid #d4a932; background: #2b2d31; white-space: pre-line }`

interface Actions {
  guild: Guild
  visitor: Person | null
  join(name: string): Person
  seated(where: string): string[]
  sit(who: string, where: string | null): void
  press(who: string, where: string, id: string, values?: string[]): Promise<Sent>
  fill(who: string, where: string, id: string, value: string): Promise<Sent>
}

export function mountPages(app: Express, discord: Actions): void {
  const { guild } = discord
  const address = `/channels/${guild.id}`

  // The form has no action, so it posts to the page's own address, where the names of the hidden
  // fields select what happens.
  const button = (label: string, fields: Record<string, string>) => html`<form method="post">
${Object.entries(fields).map(([name, value]) => html`<input type="hidden" name="${name}" value="${value}">`)}
<button>${label}</button></form> `

  /** Buttons, a menu or a form, as they may stand under a message or in an answer. */
  const pieces = (where: string, rows: unknown): Html[] =>
    list(rows).flatMap((row) =>
      list(record(row).components).map((component) => {
        // The fields that are present decide the kind, not the component's type. Options are
        // tested before the placeholder, so a menu that has both still becomes buttons.
        const { custom_id, label, url, options, placeholder } = record(component)
        const id = text(custom_id)
        if (url) return html`<a href="${text(url)}">${text(label)}</a> `
        if (options) {
          const choices = list(options).map(record)
          return html`${choices.map((each) => button(text(each.label), { where, id, chosen: text(each.value) }))}`
        }
        // This form carries no id: the POST handler sends whatever is typed under the fixed id
        // "table:rename:form".
        if (!placeholder) return button(text(label), { where, id })
        return html`<form method="post"><input type="hidden" name="where" value="${where}">
<label>${text(label)} <input name="typed" placeholder="${text(placeholder)}"></label> <button>Send</button></form>`
      }),
    )

  const message = ({
    channel_id: where,
    content,
    embeds,
    components,
  }: Message) => html`<article>${content}
${embeds.map(
  ({ title, description, fields = [] }) => html`<b>${title}</b>
${description}${fields.map(({ name, value }) => html`<b>${name}</b>\n${value}\n`)}`,
)}
${pieces(where, components)}</article>`

  const channel = (who: string, { id, name, type, topic }: Channel) => html`<h3>${name}</h3>${topic}
${type === ChannelType.GuildVoice && html`${discord.seated(id).map((each) => guild.members.get(each)?.user.global_name)} ${button('Sit down', { sit: id })}`}
${[...guild.messages.values()].filter(({ channel_id }) => channel_id === id && guild.may(who, guild.channels.get(id))).map(message)}`

  function page(said: Html | null): Html {
    const who = discord.visitor?.id ?? ''
    // The permissions are a bigint mask, and 0n is falsy. ViewChannel is 1024n: a mask of 3072n
    // leaves 1024n and keeps the channel, while 2048n leaves 0n and drops it.
    const open = [...guild.channels.values()].filter((each) => guild.may(who, each) & P.ViewChannel)
    const under = (parent: string) => open.filter(({ parent_id }) => parent_id === parent)
    const roles = guild.members.get(who)?.roles.map((role) => guild.roles.get(role)?.name)
    return html`<!doctype html><html lang="en"><title>Pretend Discord</title><style>${STYLE}</style>
<p>You are ${discord.visitor?.global_name ?? 'nobody yet'}. ${roles?.join(', ')}
<form method="post"><label>Come as <input name="name"></label> <button>Join the server</button></form>
${button('Leave voice', { sit: '' })}</p>
${said && html`<div role="status">${said}</div>`}
${open
  .filter(({ type }) => type === ChannelType.GuildCategory)
  .map((each) => html`<h2>${each.name}</h2>${under(each.id).map((one) => channel(who, one))}`)}`
  }

  app.get(address, (_, response) => void response.send(page(null).html))

  app.post(address, async ({ body }, response) => {
    const who = discord.visitor?.id ?? ''
    const [where, id] = [text(body.where), text(body.id)]
    let answer: Record<string, unknown> = {}
    if (body.name) discord.visitor = discord.join(text(body.name))
    // Tested by type, not by truth, because "Leave voice" sends an empty string, which has to
    // arrive as null.
    if (typeof body.sit === 'string') discord.sit(who, body.sit || null)
    // A plain button passes undefined and a menu choice an array of one; press picks the component
    // type by that difference.
    if (id) answer = await discord.press(who, where, id, body.chosen && [body.chosen])
    if (body.typed) answer = await discord.fill(who, where, 'table:rename:form', text(body.typed))
    const { content, components } = record(answer.data)
    // The answer's own buttons get the same channel as the press that led to them.
    response.send(page(html`${text(content)} ${pieces(where, components)}`).html)
  })
}
