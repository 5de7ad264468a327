// What comes up by itself while somebody works: the tour, hints, tips, and what is new. Each has its line here, and says
// for itself when; `onboarding/session-marks.ts` lets one speak at a time.
import { type ComponentType, type ReactNode, useEffect } from 'react';
import { followTyping } from '../../editor/reports/last-typing.ts';
import { CoachMoment } from '../../onboarding/coach/coach-moment.tsx';
import { EditorIntroMoment } from '../../onboarding/editor-intro/editor-intro-moment.tsx';
import type { QuietMomentProps } from '../../onboarding/moment-host.ts';
import { TipsMoment } from '../../onboarding/tips/tips-moment.tsx';
import { WhatsNewMoment } from '../../onboarding/whats-new/whats-new-moment.tsx';
import { MOMENT_DOORS } from './moment-doors.ts';
import { useMomentFacts } from './moment-facts.ts';

const MOMENTS: Record<string, ComponentType<QuietMomentProps>> = {
  coach: CoachMoment,
  tips: TipsMoment,
  intro: EditorIntroMoment,
  whatsNew: WhatsNewMoment,
};

export function QuietMoments(): ReactNode {
  const facts = useMomentFacts();
  // Also of whoever has no page open.
  useEffect(followTyping, []);
  return Object.entries(MOMENTS).map(([name, Moment]) => (
    <Moment key={name} facts={facts} doors={MOMENT_DOORS} />
  ));
}
