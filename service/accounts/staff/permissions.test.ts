import { expect, test } from 'vitest'
import {
  allowed,
  isOwner,
  KEYS,
  permissionsOf,
  ROLES,
  resolve,
  roleOf,
  tagsOf,
} from './permissions.ts'

const OWNER = 'boss@example.org'
const boss = { admin: true, email: 'Boss@Example.org', emailVerified: true }
const helper = {
  admin: true,
  email: 'ann@example.org',
  permissions: ['audit.view', 'fly', 'audit.view'],
}

test.each([
  ['the owner', boss, OWNER, KEYS],
  ['the owner without the flag', { ...boss, admin: false }, OWNER, []],
  ['whoever typed in the owner’s address', { ...boss, emailVerified: false }, OWNER, []],
  ['a helper', helper, OWNER, ['audit.view', 'audit.view']],
  ['a helper where nobody is named owner', helper, '', KEYS],
  ['somebody whose flag is only nearly one', { ...helper, admin: 'true' }, '', []],
  ['nobody', null, '', []],
])('%s may do what is theirs', (_who, account, ownerEmail, keys) => {
  expect(allowed(account, ownerEmail)).toEqual(keys)
})

test('a full list of rights is handed out anew each time, so that nobody can empty it', () => {
  allowed(boss, OWNER).length = 0
  expect(allowed(boss, OWNER)).toHaveLength(17)
  expect(permissionsOf({ permissions: 'all' })).toEqual([])
  expect(isOwner(helper, OWNER)).toBe(false)
})

test('typed words become permissions, and what means nothing is told', () => {
  expect(resolve([' SUPPORT', 'Tickets.View', '', undefined, 'Tickts', 'constructor', {}])).toEqual(
    {
      keys: ROLES.support.grants,
      unknown: ['tickts', 'constructor', '?'],
    },
  )
  expect(resolve(['*']).keys).toEqual(KEYS)
})

const { support, moderator } = ROLES
test.each([
  [{ ...boss }, 'owner', []],
  [{ ...helper, permissions: [] }, null, []],
  [{ ...helper, role: 'support' }, 'support', ['Support']],
  [{ ...helper, role: 'toString' }, 'team', ['Team']],
  [
    { ...helper, permissions: [...moderator.grants].reverse() },
    'moderator',
    ['Staff', 'Moderator'],
  ],
  [{ ...helper, permissions: [...moderator.grants, 'users.email'] }, 'team', ['Team']],
  [{ ...helper, permissions: [...support.grants, 'users.admin'] }, 'admin', ['Admin']],
  [{ ...helper, admin: 1 }, null, []],
])('%j counts as %s', (account, role, tags) => {
  expect(roleOf(account, OWNER)).toBe(role)
  expect(tagsOf(account, OWNER)).toEqual(tags)
})
