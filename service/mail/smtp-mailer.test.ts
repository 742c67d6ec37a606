import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { afterEach, expect, test } from 'vitest'
import { CERTIFICATE, type Script, startMailServer } from '../../tools/stand-ins/mail-server.ts'
import { SmtpMailer } from './smtp-mailer.ts'

const servers: Awaited<ReturnType<typeof startMailServer>>[] = []
afterEach(() => {
  for (const server of servers.splice(0)) server.close()
})

async function provider(options: { secure?: boolean; script?: Script } = {}) {
  const server = await startMailServer(options)
  servers.push(server)
  const login = { user: 'service@example.org', pass: 'open sesame' }
  return { ...server, settings: { host: '127.0.0.1', port: server.port, secure: false, ...login } }
}

const mail = { to: 'ann@example.com', subject: 'Hello', text: 'Hi Ann,' }

test('a letter arrives as it was written, whatever stands in it', async () => {
  const { settings, mails, lines } = await provider()
  const text = [
    '.',
    '.hidden = “quoted” \t',
    '',
    'x'.repeat(200),
    `${'y'.repeat(75)}.z`,
    '🎲é'.repeat(60),
    'https://play.example/?verify=AB_-12 ',
  ].join('\n')
  const senders = { account: 'Jörg’s "Inn" <accounts@inn.example>' }
  const mailer = new SmtpMailer({ ...settings, replyTo: '"Hélène" <help@inn.example>', senders })
  const subject = 'Don’t\r\nBcc: everybody@example.net'
  await mailer.send({ ...mail, subject, text, kind: 'account' })
  await mailer.send({ ...mail, kind: 'news' })

  expect(mails).toMatchObject([
    { from: 'accounts@inn.example', to: 'ann@example.com', text },
    { from: 'service@example.org', text: 'Hi Ann,' },
  ])
  expect(lines[0]).toBe('EHLO inn.example')
  const [head = '', body = ''] = mails[0]?.raw.split('\r\n\r\n') ?? []
  const encoded = (word: string) => `=?UTF-8?B?${Buffer.from(word).toString('base64')}?=`
  expect(head.split('\r\n')).toEqual([
    `From: ${encoded('Jörg’s "Inn"')} <accounts@inn.example>`,
    `Reply-To: ${encoded('Hélène')} <help@inn.example>`,
    'To: ann@example.com',
    `Subject: ${encoded('Don’t Bcc: everybody@example.net')}`,
    expect.stringMatching(/^Date: \w{3}, \d\d \w{3} \d{4} [\d:]{8} GMT$/),
    expect.stringMatching(/^Message-ID: <[\w-]{36}@[\w.]+>$/),
    'MIME-Version: 1.0',
    'Content-Type: text/plain; charset=utf-8',
    'Content-Transfer-Encoding: quoted-printable',
  ])
  for (const line of body.split('\r\n')) {
    expect(line).toMatch(/^(?!\.)[\t -~]{0,76}$/)
    expect(line).not.toMatch(/[ \t]$|=[0-9A-F]=$/)
  }
})

test.each<[what: string, command: string, answer: string | null, fault: string | null]>([
  ['a recipient who moved on', 'RCPT', '251 Forwarding', null],
  ['a code without a text', 'MAIL', '250', null],
  ['a rude goodbye', 'QUIT', '500 Stay', null],
  [
    'a wrong password',
    'b3B',
    '535-No\r\n535 Not with b3BlbiBzZXNhbWU=',
    '535-No\r\n535 Not with •••',
  ],
  ['a refused letter', '.', '554 Spam', 'the mail server said: 554 Spam'],
  ['a server that falls silent', 'DATA', null, 'the mail server stopped answering'],
  ['an answer without end', 'EHLO', '250-And\r\n'.repeat(20_000), 'the mail server said too much'],
])('%s', async (_what, command, answer, fault) => {
  const script: Script = (line) => (line.startsWith(command) ? answer : undefined)
  const { settings } = await provider({ script })
  const sent = new SmtpMailer(settings, { silence: 300 }).send(mail)
  if (fault === null) await sent
  else await expect(sent).rejects.toThrow(fault)
})

test('a server that hangs up fails the mail at once', async () => {
  const server = await provider({
    script: (line) => {
      if (line === 'DATA') server.close()
      return undefined
    },
  })
  const { user: _, ...settings } = server.settings
  await expect(new SmtpMailer(settings).send(mail)).rejects.toThrow('closed the connection')
})

test('the password goes only to a server that can prove its name', async () => {
  const { settings, mails, lines } = await provider({ secure: true })
  const secure = { ...settings, secure: true }
  await expect(new SmtpMailer(secure).send(mail)).rejects.toThrow('self-signed')
  expect(lines).toEqual([])

  // Node reads whom else to trust when it starts.
  const send = `import { SmtpMailer } from './service/mail/smtp-mailer.ts'
    await new SmtpMailer(${JSON.stringify(secure)}).send(${JSON.stringify(mail)})`
  const trusting = { env: { ...process.env, NODE_EXTRA_CA_CERTS: CERTIFICATE } }
  const node = ['--import', 'tsx', '--input-type=module', '--eval', send]
  await promisify(execFile)(process.execPath, node, trusting)
  expect(mails).toMatchObject([{ to: 'ann@example.com', text: 'Hi Ann,' }])
})
