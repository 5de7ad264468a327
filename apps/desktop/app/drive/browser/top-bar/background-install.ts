// How far the AI for this computer has come, while it is being fetched in the background.

import { useEffect, useState } from 'react';
import type { PrivateSetupStatus } from '#shared/device-ai/device-states.ts';
import { privateSetupBridge } from '../../../core/ai/ai-fetch.ts';

export interface BackgroundInstall {
  /** A whole number from 0 to 100. */
  percentage: number;
  failed: boolean;
}

/** Null while nothing is fetched, and where there is no such AI. */
export function useBackgroundInstall(): BackgroundInstall | null {
  const [install, setInstall] = useState<BackgroundInstall | null>(null);
  useEffect(() => {
    const setup = privateSetupBridge();
    if (!setup) return;
    let isShown = true;
    const hear = (status: PrivateSetupStatus): void => {
      if (isShown) setInstall(installOf(status));
    };
    const stop = setup.onChange(hear);
    setup.status().then(hear, () => {});
    return () => {
      isShown = false;
      stop();
    };
  }, []);
  return install;
}

export function installOf({ run, packs }: PrivateSetupStatus): BackgroundInstall | null {
  if (run.phase === 'idle' || run.phase === 'done') return null;
  let done = 0;
  let total = 0;
  for (const { id, state } of packs) {
    if (!run.chosen.includes(id)) continue;
    const size = state.bytes ?? 0;
    total += size;
    done += state.state === 'installed' ? size : Math.min(size, state.received ?? 0);
  }
  const percentage = total > 0 ? Math.round((done / total) * 100) : 0;
  return { percentage: Math.min(100, Math.max(0, percentage)), failed: run.phase === 'failed' };
}
