// Every mail about an account. What somebody could use lies in the text, never in the subject, which a locked
// phone shows.
import { letter } from '../mail/letter.ts'
import type { Mail } from '../mail/mailer.ts'
import type { Account, PasswordLink } from './account.ts'
import { maskEmail } from './public-account.ts'

type Person = Pick<Account, 'username' | 'email'>

function write(to: string, subject: string, ...paragraphs: string[]): Mail {
  return { to, subject, text: letter(...paragraphs), kind: 'account' }
}

const greet = ({ username }: Person) => `Hi ${username},`

export function confirmAddress(person: Person, link: string): Mail {
  return write(
    person.email,
    'Confirm your email for Quorvell',
    greet(person),
    'Thanks for signing up. Please confirm your email address by opening this link:',
    link,
    "The link works for 24 hours. If you didn't sign up, you can ignore this email and nothing will happen.",
  )
}

export function setPassword(
  { email }: Person,
  link: string,
  { greeting, why, kind = 'account' }: PasswordLink,
): Mail {
  const mail = write(
    email,
    'Set your Quorvell password',
    greeting,
    why,
    link,
    "The link works once and stops working in an hour. If you didn't ask for it, you can ignore this email. Your password hasn't changed.",
  )
  return { ...mail, kind }
}

export function signInCode(person: Person, code: string, device: string, forgot: string): Mail {
  return write(
    person.email,
    'Your Quorvell sign-in code',
    greet(person),
    `Here's the code to finish signing in on ${device}:`,
    `    ${code}`,
    'It works for 10 minutes.',
    "If this wasn't you, someone knows your password. They can't get in without this code, but please change your password:",
    forgot,
  )
}

/** A new password also stops a move to another address, which somebody else may have asked for. */
const stopped = (move: string | null) =>
  move
    ? [
        `Your account was about to move to ${move}. That was stopped, too. If you still want it, ask for it again.`,
      ]
    : []

/** `move` is the address, masked, to which the account doesn't move any more. */
export function passwordReset(person: Person, move: string | null): Mail {
  return write(
    person.email,
    'Your Quorvell password was changed',
    greet(person),
    'The password on your Quorvell account was just set from a reset link, and every other device was signed out.',
    ...stopped(move),
    "If that was you, there's nothing else to do. If it wasn't, someone may have access to this inbox. Change your email password first, then your Quorvell one.",
  )
}

export function passwordChanged(person: Person, forgot: string, move: string | null): Mail {
  return write(
    person.email,
    'Your Quorvell password was changed',
    greet(person),
    'The password on your Quorvell account was just changed, and every other device was signed out.',
    ...stopped(move),
    "If that was you, there's nothing else to do.",
    "If it wasn't, please set a new password now:",
    forgot,
    'That sends a reset link to this address.',
  )
}

export function signInLink(person: Person, link: string): Mail {
  return write(
    person.email,
    'Your Quorvell sign-in link',
    greet(person),
    "Here's your sign-in link. No password needed:",
    link,
    'It works once, for 15 minutes.',
    "If you didn't ask for it, you can ignore this email.",
  )
}

/** To the owner of an address that somebody else wanted. */
export function addressTaken(to: string): Mail {
  return write(
    to,
    'Someone tried to use this address on Quorvell',
    'Someone tried to move a different Quorvell account to this email address.',
    'This address already has an account, so nothing was changed. If it was you, you can sign in with this address instead.',
  )
}

export function confirmNewAddress(person: Person, to: string, link: string): Mail {
  return write(
    to,
    'Confirm your new Quorvell address',
    greet(person),
    'Confirm that this is the address you want your Quorvell account on:',
    link,
    'The link works once, for 24 hours. Nothing changes until you open it.',
  )
}

export function aboutToMove(person: Person, to: string, cancel: string): Mail {
  return write(
    person.email,
    'Your Quorvell address is about to change',
    greet(person),
    `Someone signed in to your account asked to move it to ${maskEmail(to)}.`,
    'If that was you, confirm it from the email we sent to the new address.',
    "If it wasn't you, cancel it with this link, then change your password:",
    cancel,
  )
}

/** To the address that the account had until now. */
export function moved(before: Person, to: string, undo: string): Mail {
  return write(
    before.email,
    'Your Quorvell address was changed',
    greet(before),
    `Your Quorvell account is now on ${maskEmail(to)}, and this address no longer signs in to it.`,
    'If that was you, there is nothing to do.',
    "If it wasn't, this link puts your old address back, signs everyone out and asks you for a new password. It works for 7 days:",
    undo,
  )
}

/** To somebody whose picture or banner the team took out of the forum. */
export function takenDown(person: Person, noun: 'picture' | 'banner', reason: string): Mail {
  return write(
    person.email,
    `Your ${noun} on Quorvell was taken down`,
    greet(person),
    `Our team took down the ${noun} that stood beside your posts in the forum.`,
    ...(reason ? [`This is why: ${reason}`] : []),
    'You can choose another one in your forum profile. If you think that this was a mistake, reply to this email and tell us.',
  )
}

export function deleted(person: Person): Mail {
  return write(
    person.email,
    'Your Quorvell account was deleted',
    greet(person),
    "Your Quorvell account has been deleted, as you asked. You've been signed out everywhere.",
    "If you didn't do this, reply to this email and tell us.",
  )
}
