// Decides when a server that keeps running picks up an update: at once when nobody plays, else after a notice,
// and early when the last person has gone. It touches no connection, file or process itself.

import type { Core, RestartScheduler } from '../../play/core.ts'
import type { RestartNotice } from '../../protocol/index.ts'

export const NOTICE_MINUTES = 30
/** Reminders, in minutes remaining. */
export const REMIND_AT = [15, 5, 1]
/** So that the last line is on its way before the connections close. */
const LAST_WORDS_MS = 250
/** A timer can't wait longer than a signed 32-bit count of milliseconds: it would fire at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1

const minutesWord = (minutes: number) => `${minutes} minute${minutes === 1 ? '' : 's'}`

export function makeRestart({
  broadcast,
  rooms,
  stateOf,
  onDue,
  onChange = () => {},
  noticeMinutes = NOTICE_MINUTES,
  minMinutes = 1,
  scale = 1,
}: Pick<Core, 'broadcast'> & {
  rooms: () => Core['rooms']
  stateOf: Core['presence']['stateOf']
  onDue: () => void
  onChange?: (notice: RestartNotice | null) => void
  noticeMinutes?: number
  minMinutes?: number
  scale?: number
}): RestartScheduler {
  const minute = 60_000 * (scale > 0 ? scale : 1)
  const timers = new Set<NodeJS.Timeout>()
  let dueAt: number | null = null
  let why = ''

  const isHere = (seat: Parameters<typeof stateOf>[0]) => stateOf(seat) !== 'away'

  function stop(): void {
    for (const timer of timers) clearTimeout(timer)
    timers.clear()
  }

  function at(time: number, act: () => void): void {
    const wait = time - Date.now()
    const timer = setTimeout(
      () => {
        timers.delete(timer)
        if (wait > LONGEST_TIMER_MS) at(time, act)
        else act()
      },
      Math.min(Math.max(wait, 0), LONGEST_TIMER_MS),
    )
    timer.unref()
    timers.add(timer)
  }

  /** Only tables where somebody is; a saved table that nobody is at gets nothing. */
  function tell(text: string): void {
    for (const room of rooms().values()) {
      if ([...room.seats.values()].some(isHere)) broadcast(room, { type: 'system', text })
    }
  }

  function callOff(): void {
    stop()
    dueAt = null
    why = ''
    onChange(null)
  }

  function fire(): void {
    callOff()
    onDue()
  }

  const peopleHere = () =>
    [...rooms().values()].reduce(
      (count, room) => count + [...room.seats.values()].filter(isHere).length,
      0,
    )

  function pending(): RestartNotice | null {
    if (dueAt === null) return null
    const inMs = Math.max(0, dueAt - Date.now())
    return { at: dueAt, inMs, reason: why, minutes: Math.max(1, Math.round(inMs / minute)) }
  }

  return {
    peopleHere,
    pending,
    stop,
    schedule({ minutes, reason = '' } = {}) {
      const people = peopleHere()
      if (people === 0) {
        fire()
        return { immediate: true, people: 0, at: Date.now() }
      }
      stop()
      const wait = Math.max(minMinutes, minutes || noticeMinutes)
      const due = Date.now() + wait * minute
      dueAt = due
      why = reason.slice(0, 80)
      onChange(pending())
      tell(
        `Quorvell is updating. The server restarts in ${minutesWord(wait)} — you will be reconnected automatically, and nothing is lost.`,
      )
      for (const mark of REMIND_AT) {
        if (mark < wait)
          at(due - mark * minute, () => tell(`The server restarts in ${minutesWord(mark)}.`))
      }
      at(due, () => {
        tell('Restarting now — back in a moment.')
        at(Date.now() + LAST_WORDS_MS, fire)
      })
      return { immediate: false, people, at: due }
    },
    maybeEarly() {
      if (dueAt === null || peopleHere() > 0) return false
      fire()
      return true
    },
    cancel() {
      if (dueAt === null) return false
      callOff()
      tell('The restart has been called off.')
      return true
    },
    noticeFor() {
      const notice = pending()
      return notice
        ? `Quorvell is updating: the server restarts in about ${minutesWord(notice.minutes)}. You will be reconnected automatically.`
        : null
    },
  }
}
