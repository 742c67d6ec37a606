import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { writePageTypes } from './page-types.mjs'

test('the compiler doubts what one of the oldest browsers lacks, and nothing else', () => {
  writePageTypes()
  const types = readFileSync('node_modules/@typescript/lib-dom/index.d.ts', 'utf8')
  for (const line of [
    '    canParse?(url: ',
    '    showPopover?(',
    '    readonly size?: number;',
    'declare var requestIdleCallback: ((callback: IdleRequestCallback, options?: IdleRequestOptions) => number) | undefined;',
    '    new(options?: CloseWatcherOptions): CloseWatcher;\n} | undefined;',
    '    closest<K extends ',
    '    readonly searchParams: URLSearchParams;',
    'declare function structuredClone<',
  ]) {
    expect(types).toContain(line)
  }
})
