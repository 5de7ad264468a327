import { expect, test } from 'vitest';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { admit, ask, doorsOf } from './workspace-doors.ts';

test('whoever comes in by an invitation no longer waits for an admin', () => {
  const workspace = { roles: {} } as Workspace;
  const [emil, dana] = ['emil', 'dana'].map((id) => ({ id, displayName: id, email: null })) as [never, never];
  ask(workspace, emil);
  ask(workspace, dana);
  admit(workspace, emil, 'EDITOR');
  expect(workspace.roles).toEqual({ emil: 'EDITOR' });
  expect(doorsOf(workspace).requests.map(({ person }) => person.id)).toEqual(['dana']);
});
