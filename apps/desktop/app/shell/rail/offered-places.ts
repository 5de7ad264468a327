// The places of the drive that have something to show in this window.

import type { DriveDest } from '../../core/address/workspace-view.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { hasScreen } from '../../overlay-screens.ts';

const ON_THIS_COMPUTER: readonly DriveDest[] = ['files', 'recent', 'starred'];
const ON_THE_SERVICE: readonly DriveDest[] = [
  ...ON_THIS_COMPUTER,
  'shared',
  'trash',
  ...(hasScreen('publish') ? (['published'] as const) : []),
];

export function offeredPlaces(): readonly DriveDest[] {
  return isLocalContext() ? ON_THIS_COMPUTER : ON_THE_SERVICE;
}
