export function findWebKit(): string | null
export function findFirefox(): string | null
export function findOldChromium(): string | null
export function ensureOtherBrowsers(): void
