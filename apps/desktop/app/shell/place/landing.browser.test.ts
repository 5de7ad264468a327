/*
 * Checks what becomes of a press made before the workspace is known. workspaceFor keeps it,
 * showAddressedPlace runs it once a workspace is active, and leavePageFor drops it. Workspace,
 * place and address are shared by both tests, so the hooks put them back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pushAddress } from '../../core/address/address-bar.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { leavePageFor, showAddressedPlace, workspaceFor } from './landing.ts';
import { NOWHERE, place } from './place.ts';

vi.mock('../../core/session/auth-token.ts', async (original) => ({
  ...(await original<object>()),
  // workspaceFor keeps a press only while the person may be signed in; with false here it would
  // drop the press and the first test would fail.
  mayBeSignedIn: () => true,
}));

const START = location.href;
const WORKSPACE = { id: 'w', slug: 'ws', name: 'ws', kind: 'STANDARD' } as WorkspaceSummary;

beforeEach(() => activeWorkspace.set(null));
afterEach(() => {
  activeWorkspace.set(null);
  place.set(NOWHERE);
  history.replaceState(null, '', START);
});

test('a place that is pressed early comes from the teammate’s screen, too, and once', async () => {
  pushAddress('/teammate');
  const press = vi.fn(async () => {});
  expect(workspaceFor(press)).toBeNull();
  activeWorkspace.set(WORKSPACE);
  await showAddressedPlace();
  await showAddressedPlace();
  expect(press).toHaveBeenCalledOnce();
});

test('whoever has gone elsewhere since an early press stays there', async () => {
  const press = vi.fn(async () => {});
  workspaceFor(press);
  // Going elsewhere clears the kept press, so the workspace that arrives below finds nothing to
  // run.
  await leavePageFor({ teammateOpen: true });
  pushAddress('/teammate');
  activeWorkspace.set(WORKSPACE);
  await showAddressedPlace();
  expect(place.get().teammateOpen).toBe(true);
  pushAddress('/app/ws/?view=starred');
  await showAddressedPlace();
  expect(press).not.toHaveBeenCalled();
  expect(place.get().driveDest).toBe('starred');
});
