export type BrowserName = 'chrome' | 'edge' | 'firefox' | 'safari'
export const OLDEST: Record<BrowserName, string>
export const TARGETS: string[]
