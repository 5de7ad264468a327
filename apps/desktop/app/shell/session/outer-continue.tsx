// The phone's own browser goes on with what a guest began in another app's. Whoever has been here before keeps their account,
// and finds the guest's pages in it.
import type { ReactNode } from 'react';
import { ContinueInBrowser } from '../../accounts/elsewhere/continue-in-browser.tsx';
import { goOnWithPages } from './guests/pages-moved.ts';

export function OuterContinue(): ReactNode {
  return <ContinueInBrowser onMoved={goOnWithPages} />;
}
