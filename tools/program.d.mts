import type { Plugin } from 'esbuild'

export function assemble(folder: string, version: string, installerVersion?: string): Promise<void>
export function bundleApp(folder: string): Promise<void>
export function bundle(
  folder: string,
  entryPoints: string[],
  options?: { first?: string; plugins?: Plugin[] },
): Promise<void>
export function manifest(): Record<string, unknown>
