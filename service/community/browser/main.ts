// The forum is one page at many addresses. It asks for what its own address names, and draws that.
import { fill, make, part } from '../../../ground/browser/elements.ts'
import { read } from '../../../ground/browser/requests.ts'
import { toast } from '../../../ground/browser/toast.ts'
import { board } from './board.ts'
import { home } from './home.ts'
import { type Forum, places, view } from './page.ts'
import { thread } from './thread.ts'
import { discordCard, whoLine } from './top.ts'

async function start(): Promise<void> {
  part('home-link', HTMLAnchorElement).href = places.home
  const info = await read('/api/community')
  if ('error' in info) return say('The community couldn’t be reached. Try again in a moment.')
  const movedTo = places.since(location.hash, info.boards)
  if (movedTo) return location.replace(movedTo)
  const forum: Forum = {
    info,
    redraw: () => route(forum),
    async refresh() {
      const answer = await read('/api/community')
      if (!('error' in answer)) forum.info = answer
      drawTop(forum)
    },
  }
  drawTop(forum)
  await route(forum)
}

function drawTop(forum: Forum): void {
  fill(part('who', HTMLElement), ...whoLine(forum.info))
  fill(part('discord', HTMLElement), discordCard(forum))
}

let isDrawn = false

async function route(forum: Forum): Promise<void> {
  const screen = await screenAt(forum)
  if (!('error' in screen)) {
    isDrawn = true
    return fill(view, ...screen)
  }
  // Only what is gone leaves the page: somebody may be writing there while the line is down.
  if (isDrawn && screen.status !== 404) toast(screen.error)
  else say(screen.error)
}

async function screenAt(forum: Forum) {
  const place = places.at(location, forum.info.boards)
  if (!place) return home(forum)
  return 'thread' in place ? thread(forum, place.thread) : board(forum, place.board, place.sort)
}

function say(sentence: string): void {
  fill(view, make('p', { class: 'muted', role: 'alert' }, sentence))
}

start()
