export function writePageTypes(): void
export function doubted(types: string): string
