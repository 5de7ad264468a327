// Shows a newcomer the way once: the tour among their files, then, over a page, that it can be changed and published. Each
// counts as seen the moment it shows. The guides of others are drawn here, too.
import { type ReactNode, useEffect } from 'react';
import type { QuietMomentProps } from '../moment-host.ts';
import { GuideCard } from './guide-card.tsx';
import { useGuideState } from './guides.ts';
import { usePageHints } from './use-page-hints.ts';
import { useTour } from './use-tour.ts';

export function CoachMoment({ facts, doors }: QuietMomentProps): ReactNode {
  const { activeGuide, closeGuide } = useGuideState();
  useTour(facts);
  usePageHints(facts, doors);
  // What was said of one place isn't true of the next.
  // biome-ignore lint/correctness/useExhaustiveDependencies: closes when another page opens.
  useEffect(() => closeGuide, [facts.filePath, closeGuide]);
  return activeGuide && <GuideCard key={activeGuide.id} guide={activeGuide} onClose={closeGuide} />;
}
