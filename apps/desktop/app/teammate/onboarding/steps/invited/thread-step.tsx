// Why an invitation hasn't led into its team, or not yet.
import type { ReactNode } from 'react';
import type { Translate } from '../../../../core/words/translate.ts';
import { InvitePicture } from '../../pictures/scenes.tsx';
import { StepFoot, StepPage } from '../step-page.tsx';

export interface Landing {
  /** "gone": it never opens again. Whatever else has failed is tried again with the next opening. */
  status: 'pending' | 'gone' | 'offline' | 'refused' | 'busy';
  /** The first name of whoever has invited them, and the team's; empty after a failure. */
  name: string;
  team: string;
}

export interface ThreadStepProps {
  t: Translate;
  landing: Landing;
  onDone(): void;
}

export function ThreadStep({ t, landing, onDone }: ThreadStepProps): ReactNode {
  const { status, name, team } = landing;
  return (
    <>
      <StepPage
        picture={<InvitePicture />}
        title={t(`tmo.landing.${status}`, { name, team })}
        line={t(`tmo.landing.${status}.line`, { name, team })}
      />
      <StepFoot go={t('tmo.landing.close')} onGo={onDone} />
    </>
  );
}
