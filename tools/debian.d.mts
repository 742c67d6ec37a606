/**
 * Types for debian.mjs, which doesn't report whether installing worked, so callers look again
 * themselves.
 */
export function installFromDebian(packages: string[], forWhat: string): void
