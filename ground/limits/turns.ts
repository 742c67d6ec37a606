/**
 * A mutex for each key: its jobs follow each other, while those of others go on. A limit that is asked before a wait
 * and counted after it would let everything pass that comes at once; in turns, each sees what the one before it did.
 */
export class Turns {
  private readonly last = new Map<string, Promise<void>>()

  isFree(key: string): boolean {
    return !this.last.has(key)
  }

  take<T>(key: string, job: () => Promise<T>): Promise<T> {
    const turn = (this.last.get(key) ?? Promise.resolve()).then(job)
    const over: Promise<void> = turn.then(noted, noted).then(() => {
      if (this.last.get(key) === over) this.last.delete(key)
    })
    this.last.set(key, over)
    return turn
  }
}

/** How a job ended is its own caller's business. */
function noted(): void {}
