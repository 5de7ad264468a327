// How far the AI for this computer has come, while it is being fetched in the background.

import { useEffect, useState } from 'react';
import type { PrivateSetupStatus } from '#shared/device-ai/device-states.ts';
import { progress } from '#shared/device-ai/setup-progress.ts';
import { privateSetupBridge } from '../../../core/ai/ai-fetch.ts';
import { openPrivateSetup } from '../../../core/private-mode/setup-request.ts';
import { isPrivateModeOn, setPrivateModeOn } from '../../../core/private-mode/switch.ts';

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

/** Opens the sheet that says more of it, and takes another try. */
export async function showInstall(): Promise<void> {
  const { packIn, readPrivateSetup } = await import('../../../core/private-mode/setup-state.ts');
  const status = await readPrivateSetup();
  const chosen = status && 'chosen' in status.run ? status.run.chosen : [];
  const hasText = packIn(status, 'text')?.state === 'installed';
  const extra = hasText && (['pictures', 'audio'] as const).find((pack) => chosen.includes(pack));
  if (extra || isPrivateModeOn()) await openPrivateSetup(extra || 'first');
  // From that sheet, the person may go on into Private Mode.
  else await setPrivateModeOn(true);
}

export function installOf(status: PrivateSetupStatus): BackgroundInstall | null {
  const { phase } = status.run;
  if (phase === 'idle' || phase === 'done') return null;
  return { percentage: Math.round(progress(status).pct), failed: phase === 'failed' };
}
