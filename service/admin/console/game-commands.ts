import { pad, when } from './columns.ts'
import { type Command, dim, err, head, out } from './command.ts'

export const gameCommands: Command[] = [
  {
    name: 'games',
    usage: 'games [name]',
    what: 'The tables being hosted right now.',
    needs: 'games.view',
    run({ core }, [word = '']) {
      const sought = word.toLowerCase()
      const tables = Array.from(core.rooms.values()).filter(({ id, name }) =>
        `${name} ${id}`.toLowerCase().includes(sought),
      )
      if (tables.length === 0) {
        return [dim(word ? 'No table by that name.' : 'Nobody is hosting anything.')]
      }
      return [
        head(`${pad('id', 22)} ${pad('name', 26)} ${pad('GM', 16)} seats  live`),
        ...tables.map(({ id, name, seats }) => {
          const people = [...seats.values()]
          const gm = people.find(({ isGM }) => isGM)?.name ?? '—'
          const live = people.filter(({ socketId }) => socketId).length
          return out(
            `${pad(id, 22)} ${pad(name, 26)} ${pad(gm, 16)} ${pad(people.length, 6)} ${live}`,
          )
        }),
      ]
    },
  },
  {
    name: 'game',
    usage: 'game <id>',
    what: 'One table: who is at it, what they are playing, who is banned.',
    needs: 'games.view',
    run({ core }, [id = '']) {
      const room = core.rooms.get(id)
      if (!room) return [err('No table with that id. Try `games`.')]
      const door = room.password ? 'password set' : 'no password'
      const shelf = room.listed ? 'listed' : 'unlisted'
      const seats = Array.from(room.seats.values(), ({ name, isGM, tier, socketId }) => {
        const here = socketId ? 'here' : 'away'
        return out(`    ${pad(name, 20)} ${pad(isGM ? 'GM' : '', 4)} ${pad(tier, 9)} ${here}`)
      })
      const keptOut = Array.from(room.banned.values(), ({ name, until }) => {
        const why = until ? 'timed out' : 'banned'
        return dim(`    ${name ? pad(name, 20) : '(before names were kept)'} ${why}`)
      })
      return [
        head(room.name),
        out(`  id ${room.id}   system ${room.systemId ?? '—'}   ${door}   ${shelf}`),
        out(`  started ${when(room.createdAt)}`),
        out(''),
        head('  At the table'),
        ...seats,
        ...(keptOut.length > 0 ? [out(''), head('  Kept out by the GM'), ...keptOut] : []),
      ]
    },
  },
]
