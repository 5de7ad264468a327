// Where an invitation has led: into the team, before its door, or nowhere any more.
import type { ReactNode } from 'react';
import { InvitePicture, TogetherPicture } from '../../pictures/scenes.tsx';
import type { Ot } from '../../words.ts';
import { StepFoot, StepPage } from '../step-page.tsx';

export interface Landing {
  status: 'pending' | 'joined' | 'gone' | 'offline' | 'refused' | 'busy';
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
  const isIn = status === 'joined';
  const words = { name, team };
  return (
    <>
      <StepPage
        picture={isIn ? <TogetherPicture /> : <InvitePicture />}
        title={ot(`tmo.landing.${status}`, words)}
        line={ot(`tmo.landing.${status}.line`, words)}
      />
      <StepFoot go={ot(isIn ? 'tmo.landing.write' : 'tmo.landing.close', words)} onGo={onDone} />
    </>
  );
}
