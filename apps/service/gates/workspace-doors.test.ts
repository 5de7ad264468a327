/*
 * Checks the ways into a workspace against bare objects that have only roles and a store root,
 * cast to Workspace. Tests that need files on disk make a temporary folder and remove it when they
 * finish; the others name a root that they don't write to themselves. Doors are set up by changing
 * what doorsOf hands out, and the outcome is read from the roles, the waiting requests or the
 * returned value.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { noteRemoved } from './removed-people.ts';
import { addJoinCode, admit, ask, doorsOf, joinByDomain, keepDoors } from './workspace-doors.ts';

test('whoever comes in by an invitation no longer waits for an admin', () => {
  const workspace = { roles: {}, store: { root: '/nowhere' } } as Workspace;
  const [emil, dana] = ['emil', 'dana'].map((id) => ({ id, displayName: id, email: null })) as [never, never];
  ask(workspace, emil);
  ask(workspace, dana);
  admit(workspace, emil, 'EDITOR');
  expect(workspace.roles).toEqual({ emil: 'EDITOR' });
  expect(doorsOf(workspace).requests.map(({ person }) => person)).toEqual(['dana']);
});

test('a join code outlives the service', () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-doors-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  // Each call makes a new object over the same folder, so the last expectation can find the code
  // only by way of what was written there.
  const opened = (): Workspace => ({ roles: {}, store: { root } }) as Workspace;
  const workspace = opened();
  keepDoors([workspace]);
  // Nobody has asked for the doors yet, so keepDoors skips this workspace and writes no file.
  // Adding a code marks it as touched, and the second call writes.
  expect(readdirSync(root)).toEqual([]);
  const { code } = addJoinCode(workspace, { role: 'VIEWER', label: '', maxUses: null, autoAccept: true });
  keepDoors([workspace]);
  expect(doorsOf(opened()).codes.map((one) => one.code)).toEqual([code]);
});

test.each([
  ['a sample person’s', {}, true],
  ['a confirmed one', { emailVerified: true }, true],
  ['one that was only typed', { emailVerified: false }, false],
])('an address of the workspace’s domain lets people in: %s', (_which, more, isIn) => {
  const workspace = { roles: {}, store: { root: '/nowhere' } } as Workspace;
  Object.assign(doorsOf(workspace), { allowedDomains: ['harbour.test'], domainJoinEnabled: true });
  const person = { id: 'mia', displayName: 'Mia', email: 'mia@harbour.test', ...more };
  // Both are compared, so a refusal must also leave the roles empty.
  expect([joinByDomain(workspace, person), workspace.roles]).toEqual([isIn, isIn ? { mia: 'VIEWER' } : {}]);
});

test('whoever was removed and signs up anew with the same address has to ask, until somebody lets them in', () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-doors-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const workspace = { roles: {}, store: { root } } as Workspace;
  Object.assign(doorsOf(workspace), { allowedDomains: ['harbour.test'], domainJoinEnabled: true });
  // Two accounts with different ids and one address: the new one can be recognised only by its
  // address.
  const [former, anew] = ['mia', 'guest1'].map((id) => ({ id, displayName: 'Mia', email: 'mia@harbour.test' }));
  noteRemoved(workspace, former!);
  expect([former!, anew!].map((person) => joinByDomain(workspace, person))).toEqual([false, false]);
  admit(workspace, anew!, 'VIEWER');
  // Emptied without noteRemoved, so she is out but not noted as removed again; the admission
  // before has lifted the earlier note.
  workspace.roles = {};
  expect(joinByDomain(workspace, anew!)).toBe(true);
});
