// The rules of the share dialog: whose role counts, what is changed and not applied, who is suggested, and what is said of
// a failure.
import { expect, test } from 'vitest';
import type { ItemAccess, ItemMember, ItemRole } from '#shared/service/sharing.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { matchContacts, mergeContacts } from './contacts.ts';
import { safeErrorMessage } from './error-text.ts';
import {
  changeRole,
  entriesOf,
  type PendingChange,
  queueAddition,
  removeEntry,
  withoutAdditionOf,
  withoutChangesOf,
} from './pending-changes.ts';
import { inheritedEntries } from './roles.ts';
import { pageInFolder } from './shared-item.ts';

const person = (userId: string, role: ItemRole): ItemMember => ({
  userId,
  role,
  displayName: userId,
  email: `${userId}@x.test`,
  avatarUrl: null,
});

test.each([
  ['EDITOR', 'VIEWER', 'EDITOR', false],
  ['VIEWER', 'EDITOR', 'EDITOR', true],
  ['EDITOR', 'EDITOR', 'EDITOR', false],
  ['ODD' as ItemRole, 'VIEWER', 'VIEWER', true],
] as const)('%s of the folder above and %s here is %s', (above, here, role, isUpgraded) => {
  const section = { folderId: 'f', name: 'F', members: [person('ada', above), person('ben', above)] };
  const [ada, ben] = inheritedEntries(section, [person('ada', here)]);
  expect([ada, ben]).toMatchObject([
    { key: 'f:ada', role, isUpgraded },
    { key: 'f:ben', role: above, isUpgraded: false },
  ]);
});

test('changes show at once, can be taken back, and what is new is never asked of the service', () => {
  const access: ItemAccess = {
    folderId: 'f',
    inherited: [],
    members: [person('ada', 'EDITOR')],
    invited: [{ email: 'new@x.test', role: 'VIEWER' }],
  };
  const shown = (changes: readonly PendingChange[]) =>
    entriesOf(access, changes).map(({ userId, role, isRemoved }) => `${userId} ${isRemoved ? 'gone' : role}`);
  let changes = queueAddition([], 'Ben@x.test', 'VIEWER');
  changes = queueAddition(changes, 'ben@x.test', 'EDITOR');
  expect(shown(changes)).toEqual(['ben@x.test EDITOR', 'ada EDITOR', 'new@x.test VIEWER']);
  const [ben, ada, invited] = entriesOf(access, changes);
  changes = changeRole(removeEntry(changeRole(changes, ada!, 'VIEWER'), invited!), ben!, 'VIEWER');
  expect(shown(changes)).toEqual(['ben@x.test VIEWER', 'ada VIEWER', 'new@x.test gone']);
  expect(changes.map(({ kind }) => kind)).toEqual(['add', 'role', 'remove']);
  changes = removeEntry(withoutChangesOf(changes, invited!), ben!);
  expect([shown(changes), changes]).toEqual([
    ['ada VIEWER', 'new@x.test VIEWER'],
    [{ kind: 'role', userId: 'ada', role: 'VIEWER' }],
  ]);
  expect(withoutAdditionOf(queueAddition([], 'A@x.test', 'VIEWER'), 'a@X.test')).toEqual([]);
});

test('people who were shared with before come first, and nobody twice', () => {
  const recent = [{ email: 'Ada@x.test', displayName: 'Ada' }, { displayName: 'Nobody' }, { userId: 'ben' }];
  expect(matchContacts(recent, '  ')).toEqual(recent);
  expect(matchContacts(recent, 'AD')).toEqual([recent[0]]);
  expect(matchContacts([{ displayName: 'João Müller' }, ...recent], 'joao mu')).toHaveLength(1);
  expect(mergeContacts(recent, [{ email: 'ada@x.test' }, { userId: 'BEN' }, { email: 'c@x.test' }])).toEqual([
    recent[0],
    recent[2],
    { email: 'c@x.test' },
  ]);
});

test.each([
  ['add', 500, 'User not found', 'errInternal (error code: E7)', 'E7'],
  ['add', 0, 'Failed to fetch', 'errInternal'],
  ['add', 404, 'No such thing', 'errUserNotFound'],
  ['role', 404, 'Folder not found', 'errFolderUnavailable'],
  ['role', 0, 'network is down', 'errNetwork'],
  ['role', 403, 'You may not', 'You may not'],
  ['role', 403, 'This user may not', 'errPermissionRevoked'],
  ['role', 0, '', 'errGeneric'],
] as const)('%s refused with %i "%s" says %s', (action, status, message, said, errorCode?: string) => {
  const t = (key: string) => key.replace('shareDialog.', '');
  expect(safeErrorMessage(t, { status, message, errorCode }, action)).toBe(said);
});

test('whoever has no connection is told so, in any language', () => {
  const failure = Object.assign(new ApiError(0, 'Der Dienst ist nicht erreichbar.'), { code: 'NETWORK' });
  expect(safeErrorMessage(String, failure, 'add')).toBe('shareDialog.errNetwork');
});

test('the open page is named from the shared folder', () => {
  const item = { shareType: 'folder', itemId: 'x', itemName: 'F', canonicalPath: '/ws/F/' } as const;
  expect(pageInFolder({ ...item, projectFilePath: 'ws/F/a/p.html' })).toBe('a/p.html');
  expect([pageInFolder({ ...item, projectFilePath: 'ws/F' }), pageInFolder(item)]).toEqual([null, null]);
});
