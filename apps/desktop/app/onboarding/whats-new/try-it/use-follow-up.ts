// Shows where it goes on from what "Try it" has made: once that is there, and the person rests.
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import {
  PRESENT_BAR_GUIDE,
  PRESENT_GUIDE,
  startGuide,
  useGuideState,
  VIEW_RESPONSES_GUIDE,
  VIEW_RESPONSES_PREVIEW_GUIDE,
} from '../../coach/guides.ts';
import { midThought } from '../../mid-thought.ts';
import { isAnythingOver, type MomentFacts } from '../../moment-host.ts';
import { type FollowUpHint, type FollowUpKind, followUpHintDue, guideInSight } from './follow-up.ts';

/**
 * Keeps one follow-up hint and shows it as a guide, or as a toast when no guide is in sight. The
 * returned function arms the hint; an effect then weighs it against the current facts and, once it
 * is due, starts a timer of this length. When the timer fires, the screen is checked again, and a
 * try that came too early raises a counter that starts the wait anew.
 */
export const FOLLOW_UP_SETTLE_MS = 1800;

/**
 * The guides that guideInSight may choose from, by kind of follow-up.
 */
const GUIDES = {
  present: [PRESENT_BAR_GUIDE, PRESENT_GUIDE],
  responses: [VIEW_RESPONSES_PREVIEW_GUIDE, VIEW_RESPONSES_GUIDE],
};

const log = createLogger('whats-new');

/** A later one takes the place of the one before. */
export function useFollowUp(facts: MomentFacts): (kind: FollowUpKind) => void {
  const { t } = useTranslation();
  const { activeGuide } = useGuideState();
  const [hint, setHint] = useState<FollowUpHint | null>(null);
  const [retries, setRetries] = useState(0);
  const { generating, busy, presenting, previewOpen, editor } = facts;

  // Runs from the timer, yet sees the values of the latest render, so t needn't restart the wait.
  const show = useEffectEvent(({ kind }: FollowUpHint) => {
    if (isAnythingOver() || midThought()) {
      // The hint is kept; the new count runs the effect again, which checks whether it is still
      // due before another 1800 ms.
      setRetries((count) => count + 1);
      return;
    }
    const guide = guideInSight(GUIDES[kind]);
    // Somebody else speaks, or comes first.
    if (guide && !startGuide(guide)) {
      setRetries((count) => count + 1);
      return;
    }
    // Cleared before either way of showing it, so one arming shows at most one guide or toast.
    setHint(null);
    log.debug('[whats-new] follow-up', { kind, guide: guide?.id ?? 'toast' });
    if (guide) return;
    if (kind === 'present') showToast(t('whatsNew.present.hintToast'));
    else showToast(t('whatsNew.collect.hintToast', { view: t('drive.responses') }));
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each try that came too early begins another wait.
  useEffect(() => {
    if (!hint) return;
    // Records that generation has begun. The new hint runs the effect again, and this branch is
    // then passed over.
    if (generating && !hint.sawGeneration) {
      setHint({ ...hint, sawGeneration: true });
      return;
    }
    const due = followUpHintDue(hint, {
      now: Date.now(),
      generating,
      busy,
      presenting,
      guideActive: activeGuide !== null,
      pageOpen: editor !== null || previewOpen,
    });
    if (due === 'drop') setHint(null);
    // "wait" keeps the hint but sets no timer; the next change among the dependencies weighs it
    // again.
    if (due !== 'show') return;
    const timer = setTimeout(() => show(hint), FOLLOW_UP_SETTLE_MS);
    // A change during the wait cancels it, so the 1800 ms count from the last change.
    return () => clearTimeout(timer);
  }, [hint, generating, busy, presenting, previewOpen, editor, activeGuide, retries]);

  return useCallback((kind) => setHint({ kind, armedAt: Date.now(), sawGeneration: false }), []);
}
