// The places of the drive that have something to show in this window.

import type { DriveDest } from '../../core/address/workspace-view.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';

const ON_THIS_COMPUTER: readonly DriveDest[] = ['files', 'recent', 'starred'];
const ON_THE_SERVICE: readonly DriveDest[] = [...ON_THIS_COMPUTER, 'shared', 'trash'];

export function offeredPlaces(): readonly DriveDest[] {
  if (isLocalContext()) return ON_THIS_COMPUTER;
  return hasScreen('publish') ? [...ON_THE_SERVICE, 'published'] : ON_THE_SERVICE;
}
