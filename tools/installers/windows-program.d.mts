export function windowsProgram(
  nodes: { windows: string; here: string },
  work: string,
  looks?: { icon: Buffer; version: string; description: string },
  script?: string,
): Buffer
