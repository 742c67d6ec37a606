import { readFileSync } from 'node:fs'

/** As its author sees it: older editors on Windows write a sign before the first that nobody sees. */
export const readText = (file: string): string => readFileSync(file, 'utf8').replace(/^\uFEFF/, '')
