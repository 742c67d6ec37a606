import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { chooseMailer } from './choose-mailer.ts'
import { ConsoleMailer, OutboxMailer } from './mailer.ts'
import { SmtpMailer } from './smtp-mailer.ts'

let dir = ''
const printed: unknown[] = []
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'mail-'))
  printed.length = 0
  for (const window of ['log', 'error'] as const) {
    vi.spyOn(console, window).mockImplementation((line) => void printed.push(line))
  }
})
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(dir, { recursive: true })
})

const whole = { host: 'mail.example', user: 'us@example.org', pass: 'hunter2' }

test.each([
  [JSON.stringify(whole), SmtpMailer, 'through mail.example as us@example.org'],
  [null, OutboxMailer, 'no provider connected yet'],
  [
    JSON.stringify({ ...whole, pass: '<PASTE-THE-APP-PASSWORD here>' }),
    OutboxMailer,
    'placeholder',
  ],
  [JSON.stringify({ ...whole, host: '' }), OutboxMailer, 'needs host, user and pass'],
  ['{"pass": hunter2}', OutboxMailer, 'could not be read'],
])('with the settings %s mail goes through %o', (settings, mailer, line) => {
  if (settings !== null) writeFileSync(join(dir, 'email.json'), settings)
  expect(chooseMailer('on', dir)).toBeInstanceOf(mailer)
  expect(printed.join('\n')).toContain(line)
  expect(printed.join('\n')).not.toContain('hunter2')
  expect(chooseMailer('preview', dir)).toBeInstanceOf(ConsoleMailer)
})

test('without a provider each mail waits in a file of its own, for its owner alone', async () => {
  const mailer = chooseMailer('on', dir)
  const mail = { to: 'ann@example.com', subject: 'Hello', text: 'Hi,\n\nopen this' }
  await Promise.all([mailer.send({ ...mail, kind: 'account' }), mailer.send(mail)])
  const outbox = join(dir, 'outbox')
  const files = readdirSync(outbox).map((name) => readFileSync(join(outbox, name), 'utf8'))
  expect(files.sort()).toEqual([
    'To: ann@example.com\nSubject: Hello\n\nHi,\n\nopen this\n',
    'To: ann@example.com\nSubject: Hello\nKind: account\n\nHi,\n\nopen this\n',
  ])
})
