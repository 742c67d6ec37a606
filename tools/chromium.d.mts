/**
 * Types for chromium.mjs, whose finders answer null where nothing can be run, and whose `stop`
 * must not return.
 */
export function findChromium(): string | null
export function findProgram(...names: string[]): string | null
export function findXvfb(): string | null
export function ensureChromium(stop: (sentence: string) => never): void
