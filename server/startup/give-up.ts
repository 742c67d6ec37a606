/**
 * Ends a start that can't go on. Whoever started this process hears why, and so does whoever reads its lines:
 * `hint` says to a person what to do.
 */
export function giveUp(message: string, hint?: string): Promise<never> {
  console.error(`  Server error: ${message}`)
  if (hint) console.error(`  ${hint}`)
  return new Promise(() => {
    // A message may still be on its way when the process ends.
    if (process.send) process.send({ type: 'error', message }, () => process.exit(1))
    else process.exit(1)
  })
}

export function portTaken(port: number): Promise<never> {
  return giveUp(
    `Port ${port} is already in use. Another copy of the server may be running.`,
    'Use the one that is running, or stop it, or choose another port with PORT.',
  )
}

/** A part that refuses to start with a sentence for a person ends the start with it, and without a trace. */
export function orStop<T>(build: () => T): T {
  try {
    return build()
  } catch (fault) {
    if (!(fault instanceof Error && 'plain' in fault && fault.plain === true)) throw fault
    console.error(`\n  ${fault.message}\n`)
    process.exit(1)
  }
}
