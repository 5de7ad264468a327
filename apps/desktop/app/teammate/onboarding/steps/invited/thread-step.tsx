// Why an invitation hasn't led into its team, or not yet.
import type { ReactNode } from 'react';
import { InvitePicture } from '../../pictures/scenes.tsx';
import type { Ot } from '../../words.ts';
import { StepFoot, StepPage } from '../step-page.tsx';

export interface Landing {
  /** "gone": it never opens again. Whatever else has failed is tried again with the next opening. */
  status: 'pending' | 'gone' | 'offline' | 'refused' | 'busy';
  /** The first name of whoever has invited them, and the team's; empty after a failure. */
  name: string;
  team: string;
}

export interface ThreadStepProps {
  ot: Ot;
  landing: Landing;
  onDone(): void;
}

export function ThreadStep({ ot, landing, onDone }: ThreadStepProps): ReactNode {
  const { status, name, team } = landing;
  return (
    <>
      <StepPage
        picture={<InvitePicture />}
        title={ot(`tmo.landing.${status}`, { name, team })}
        line={ot(`tmo.landing.${status}.line`, { name, team })}
      />
      <StepFoot go={ot('tmo.landing.close')} onGo={onDone} />
    </>
  );
}
