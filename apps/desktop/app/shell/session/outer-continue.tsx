// The phone's own browser goes on with what a guest began in another app's. Whoever has been here before keeps their account,
// and finds the guest's pages in it.
import type { ReactNode } from 'react';
import { ContinueInBrowser } from '../../accounts/elsewhere/continue-in-browser.tsx';
import { noteMovedWork } from '../workspaces/former-addresses.ts';
import { notePagesMoved } from './guests/pages-moved.ts';
import { addressAfterMove } from './outer-oauth-return.tsx';

export function OuterContinue(): ReactNode {
  return (
    <ContinueInBrowser
      onMoved={(work, next) => {
        noteMovedWork(work);
        notePagesMoved();
        return addressAfterMove(next, work.renames);
      }}
    />
  );
}
