/*
 * Checks that a change to the ways into a workspace survives when the doors are kept while the
 * route still waits for its body. The route runs on a stubbed call and a temporary folder, and the
 * result is read through a second workspace object.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { PEOPLE } from '../accounts/people.ts';
import { doorsOf, keepDoors } from '../gates/workspace-doors.ts';
import type { Call, World } from '../serving/area.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { waysInRoutes } from './access-routes.ts';

test.each([
  ['PATCH /workspaces/:workspace/domain-join', { enabled: true }, { domainJoinEnabled: true }],
  ['PATCH /workspaces/:workspace/join-link', { autoAccept: false }, { linkAutoAccept: false }],
] as const)('%s is kept, also when another request ends meanwhile', async (route, sent, kept) => {
  const root = mkdtempSync(join(tmpdir(), 'lx-ways-in-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const [person] = PEOPLE;
  const opened = () =>
    ({ id: 'w', kind: 'STANDARD', roles: { [person!.id]: 'OWNER' }, store: { root } }) as unknown as Workspace;
  const workspace = opened();
  // Stands for the other request: it keeps the doors in the middle of the route's `await`. A route
  // that took its doors before reading the body would fail here.
  const json = async () => {
    keepDoors([workspace]);
    return sent;
  };
  const call = { person, workspaces: [workspace], param: () => 'w', json } as unknown as Call;
  await waysInRoutes({} as World)[route].answer(call);
  keepDoors([workspace]);
  expect(doorsOf(opened())).toMatchObject(kept);
});
