// What the person sees of the invitation with which they have come.
import type { ReactNode } from 'react';
import { sayInScreen } from '../../../thread/screen/use-thread-env.ts';
import { ThreadStep } from '../../steps/invited/thread-step.tsx';
import { OnboardingSheet } from '../onboarding-sheet.tsx';
import type { SeamEnv } from '../seam-env.ts';
import './invited.css';
import { useInvite } from './use-invite.ts';

/**
 * `landing` is set only for somebody who waits or was refused. Whoever is let in gets a spoken
 * line and their thread, and no sheet.
 */
export function Invited({ env }: { env: SeamEnv }): ReactNode {
  const { t } = env;
  const { isRedeeming, landing, close } = useInvite(env, (into) => sayInScreen(t('tmo.landing.joined', into)));
  if (landing) {
    return (
      <OnboardingSheet t={t} step="thread" onBack={null} onLater={close}>
        <ThreadStep t={t} landing={landing} onDone={close} />
      </OnboardingSheet>
    );
  }
  // The paragraph stays even when empty: screen readers announce a change inside a status region
  // more reliably than a region that arrives already filled.
  return (
    <p className="tmo-redeeming" role="status">
      {isRedeeming && t('tmo.landing.redeeming')}
    </p>
  );
}
