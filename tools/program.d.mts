import type { Plugin } from 'esbuild'

export function assemble(folder: string, version: string): Promise<void>
export function bundle(
  folder: string,
  entryPoints: string[],
  options?: { first?: string; plugins?: Plugin[] },
): Promise<void>
export function manifest(): Record<string, unknown>
