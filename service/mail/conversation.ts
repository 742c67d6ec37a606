// One connection's talk with a mail server: a line is said, and exactly one answer is awaited before the next.
import type { Socket } from 'node:net'
import type { Milliseconds } from '../../protocol/index.ts'

/** The last line of an answer, whose earlier lines have a hyphen behind the code. Its text may be missing. */
const COMPLETE = /(?:^|\n)\d{3}(?: [^\n]*)?\r?\n$/

/** More than any answer needs, in characters. */
const MAX_ANSWER = 64 * 1024

interface Reader {
  answer(reply: string): void
  fail(fault: Error): void
}

export class Conversation {
  private readonly connection: Socket
  private heard = ''
  private reader: Reader | null = null
  private fault: Error | null = null

  constructor(connection: Socket, silence: Milliseconds) {
    this.connection = connection
    connection.setEncoding('utf8')
    connection.on('data', (text) => {
      // Who never comes to an end would fill the memory.
      if (this.heard.length + text.length > MAX_ANSWER) {
        connection.destroy(new Error('the mail server said too much'))
        return
      }
      this.heard += text
      this.handOver()
    })
    connection.setTimeout(silence, () => this.end(new Error('the mail server stopped answering')))
    connection.on('error', (fault) => this.end(fault))
    connection.on('close', () => this.end(new Error('the mail server closed the connection')))
  }

  /** Says a line and awaits one of these codes. */
  async say(line: string, ...codes: string[]): Promise<void> {
    this.connection.write(`${line}\r\n`)
    await this.expect(...codes)
  }

  async expect(...codes: string[]): Promise<void> {
    const reply = await this.reply()
    if (!codes.some((code) => reply.startsWith(code))) {
      throw new Error(`the mail server said: ${reply}`)
    }
  }

  private reply(): Promise<string> {
    return new Promise((answer, fail) => {
      this.reader = { answer, fail }
      this.handOver()
    })
  }

  private handOver(): void {
    if (!this.reader) return
    if (COMPLETE.test(this.heard)) {
      this.reader.answer(this.heard.trim())
      this.heard = ''
    } else if (this.fault) this.reader.fail(this.fault)
    else return
    this.reader = null
  }

  /** Only the first reason counts: a broken connection also closes. */
  private end(fault: Error): void {
    this.fault ??= fault
    this.handOver()
  }
}
