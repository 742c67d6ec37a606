export function canMakeSetup(): boolean
export function canRunSetup(): boolean
