import type { Response } from 'express'

/** Sends what somebody uploaded so that a browser takes it for nothing but what it is. */
export function sandboxed(response: Response, type: string, cache: string): Response {
  return response.set({
    'Content-Type': type,
    'Cache-Control': cache,
    'X-Content-Type-Options': 'nosniff',
    'Content-Security-Policy': "default-src 'none'; sandbox",
  })
}
