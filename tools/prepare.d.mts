export function run(title: string, command: string, args: string[]): void
