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
