import { expect, test } from 'vitest';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { admit, ask, doorsOf, joinByDomain } from './workspace-doors.ts';

test('whoever comes in by an invitation no longer waits for an admin', () => {
  const workspace = { roles: {}, store: { root: '/nowhere' } } as Workspace;
  const [emil, dana] = ['emil', 'dana'].map((id) => ({ id, displayName: id, email: null })) as [never, never];
  ask(workspace, emil);
  ask(workspace, dana);
  admit(workspace, emil, 'EDITOR');
  expect(workspace.roles).toEqual({ emil: 'EDITOR' });
  expect(doorsOf(workspace).requests.map(({ person }) => person.id)).toEqual(['dana']);
});

test.each([
  ['a sample person’s', {}, true],
  ['a confirmed one', { emailVerified: true }, true],
  ['one that was only typed', { emailVerified: false }, false],
])('an address of the workspace’s domain lets people in: %s', (_which, more, isIn) => {
  const workspace = { roles: {}, store: { root: '/nowhere' } } as Workspace;
  Object.assign(doorsOf(workspace), { allowedDomains: ['harbour.test'], domainJoinEnabled: true });
  const person = { id: 'mia', displayName: 'Mia', email: 'mia@harbour.test', ...more };
  expect([joinByDomain(workspace, person), workspace.roles]).toEqual([isIn, isIn ? { mia: 'VIEWER' } : {}]);
});
