// The place that a window opens on. It shows as soon as its workspace is known from the last time on this device, and
// once more when the service knows better.

import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { openProblem } from '../open-page/problem/open-problem.ts';
import { showAddressedPlace } from './landing.ts';

/** `entered` settles when the service has let the person in. */
export async function showFirstPlace(entered: Promise<void>): Promise<void> {
  const resumed = activeWorkspace.get()?.id;
  await showAddressedPlace();
  await entered;
  if (activeWorkspace.get()?.id !== resumed || openProblem.get()) await showAddressedPlace();
}
