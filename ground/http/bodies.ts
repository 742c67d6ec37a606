// What a request may bring. Nothing packed is taken: a few bytes can unpack to megabytes, and no page of ours
// packs what it sends.
import express from 'express'

type Parser = ReturnType<typeof express.json>

export const jsonBody = (limit: string | number): Parser => express.json({ limit, inflate: false })

/** The bytes as they come, whatever the sender calls them. */
export const rawBody = (limit: string | number): Parser =>
  express.raw({ type: () => true, limit, inflate: false })
