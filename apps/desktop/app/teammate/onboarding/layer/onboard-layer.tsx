// The first run over the teammate's threads. What it draws comes with its first step.
import { type ReactNode, useEffect, useState } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { installFirstRunMemory } from '../../summon/hints/slow-caps.ts';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { startInstallWatch } from '../install/install-watch.ts';
import { InviteLayer } from '../invites/views/rail-invite.tsx';
import { unfinishedRun } from './remembered.ts';
import { type SeamEnv, useSeamEnv } from './seam-env.ts';
import { hasInvite, useOnboardRun } from './use-onboard-run.ts';

const Invited = lazyNamed(() => import('./invite/invited.tsx'), 'Invited');
const KeyNotes = lazyNamed(() => import('./summon-key/key-notes.tsx'), 'KeyNotes');
const OnboardingFlow = lazyNamed(() => import('./onboarding-flow.tsx'), 'OnboardingFlow');

/**
 * Both effects stand above the check of the phase, so they start with the mount, while the run and
 * the invitation wait until the threads are ready.
 */
export function OnboardLayer(given: LayerProps): ReactNode {
  const env = useSeamEnv(given);
  useEffect(() => installFirstRunMemory(unfinishedRun), []);
  useEffect(() => startInstallWatch(), []);
  return env?.tm.state.phase === 'ready' ? <FirstRun env={env} /> : null;
}

function FirstRun({ env }: { env: SeamEnv }): ReactNode {
  // `held` carries the context and the actions of the run on to the flow, which is drawn only
  // while there is a run.
  const { run, ...held } = useOnboardRun(env);
  // Looked at once, before the invitation is used.
  const [isInvited] = useState(hasInvite);
  // `Invited` must stay mounted after the code is cleared, since it still has to say where it led.
  // The notes about the key wait until no run is open, so the two don't compete for attention.
  return (
    <>
      {isInvited && <Invited env={env} />}
      <InviteLayer env={env} />
      {window.lxTeammateSummon && !run && <KeyNotes env={env} />}
      {run && <OnboardingFlow env={env} run={run} {...held} />}
    </>
  );
}
