// What opens the panel is there with the teammate's screen. The panel's own code follows at once, so that it opens within a
// frame.
import { type ReactNode, useEffect } from 'react';
import { lazyNamed, loadScreen } from '../../../core/host/lazy-named.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { useInWindowSummon } from './use-in-window-summon.ts';

const Panel = lazyNamed(() => import('./in-window-summon.tsx'), 'InWindowSummon');

export function SummonLayer({ host }: { host: TeammateHost }): ReactNode {
  const { open, setOpen, seed } = useInWindowSummon();
  useEffect(() => {
    loadScreen(Panel).catch(() => {});
  }, []);
  return <Panel host={host} open={open} seed={seed} onClose={() => setOpen(false)} />;
}
