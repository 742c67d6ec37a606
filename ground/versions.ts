/** Whether a version such as "0.4.10" is newer than another. What isn't there, or is no number, counts as 0. */
export function isNewer(version: string, than: string): boolean {
  const [ours, theirs] = [version.split('.'), than.split('.')]
  for (let at = 0; at < Math.max(ours.length, theirs.length); at++) {
    const ahead = partOf(ours[at]) - partOf(theirs[at])
    if (ahead !== 0) return ahead > 0
  }
  return false
}

const partOf = (part = '') => Number.parseInt(part, 10) || 0
