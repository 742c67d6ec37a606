import { join } from 'node:path'
import { record } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Place } from '../../ground/secrets/sealed-file.ts'
import { SealedRecords } from '../../ground/secrets/sealed-records.ts'
import { changesTo } from './changes.ts'
import { readProfiles, readThreads } from './records.ts'

const FILE = 'community.json'

export type OpenForum = ReturnType<typeof openForum>

/** A file that can't be read stays as it is, and the forum lives in memory until the next start. */
export function openForum(place: Place) {
  const file = new SealedRecords(place, FILE, {
    sections: [
      { name: 'threads', form: 'list' },
      { name: 'profiles', form: 'map' },
    ],
    whenUnreadable: 'refuse',
    suffix: '.part',
    whole: () => ({
      threads: [...threads.strange.values(), ...threads.known.values()],
      profiles: Object.fromEntries([...profiles.strange, ...profiles.known]),
    }),
  })
  const held = record(read(file, place))
  const threads = readThreads(held.threads)
  const profiles = readProfiles(held.profiles)
  const strange = threads.strange.size + profiles.strange.size
  if (strange > 0) {
    console.error(
      `  Community: ${strange} entries of ${FILE} aren’t complete. They stay in it, unseen.`,
    )
  }
  file.startFrom('threads', new Map([...threads.strange, ...threads.known]))
  file.startFrom('profiles', new Map([...profiles.strange, ...profiles.known]))
  return {
    threads: threads.known,
    profiles: profiles.known,
    file,
    changeThread: changesTo(file, 'threads', threads.known),
    changeProfile: changesTo(file, 'profiles', profiles.known),
  }
}

function read(file: SealedRecords, { dir }: Place): unknown {
  try {
    return file.read()
  } catch (fault) {
    const left = file.leftOf(fault)
    if (file.broken) {
      console.error(
        `  Community: could not read ${join(dir ?? '', FILE)} — ${reasonOf(fault)}. Nothing will be saved over it.`,
      )
    }
    return left
  }
}
