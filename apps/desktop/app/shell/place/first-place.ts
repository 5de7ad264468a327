// The place that a window opens on. It shows as soon as its workspace is known from the last time on this device, and
// once more when the service knows better.

import { createStore } from '../../core/store.ts';
import { activeWorkspace, allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { openProblem } from '../open-page/problem/open-problem.ts';
import { bringFormerDrafts } from '../workspaces/former-addresses.ts';
import { showAddressedPlace } from './landing.ts';

/** Whatever else opens by itself waits for it, or is closed by it. */
export const isFirstPlaceShown = createStore(false);

/** `entered` settles when the service has let the person in. */
export async function showFirstPlace(entered: Promise<void>): Promise<void> {
  const resumed = activeWorkspace.get()?.id;
  const address = workspaceInAddress();
  await bringFormerDrafts(allWorkspaces.get());
  await showAddressedPlace();
  await entered;
  await bringFormerDrafts(allWorkspaces.get());
  const hasMoved = address !== undefined && workspaceInAddress() !== address;
  if (activeWorkspace.get()?.id !== resumed || hasMoved || openProblem.get()) await showAddressedPlace();
  isFirstPlaceShown.set(true);
}

function workspaceInAddress(): string | undefined {
  return /^\/app\/([^/]+)/.exec(location.pathname)?.[1];
}
