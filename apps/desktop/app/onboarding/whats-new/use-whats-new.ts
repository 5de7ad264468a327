// Brings the news up when the person rests, and leads them to what "Try it" promises.
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { track } from '../../core/analytics/track.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { isAtWork, midThought } from '../mid-thought.ts';
import { isAnythingOver, type QuietMomentProps } from '../moment-host.ts';
import { beginToSpeak, endSpeaking, hasJustSpoken, setPending } from '../session-marks.ts';
import { type Announcement, cardsFor, type Features, type NewsCard } from './announcements.ts';
import { type WhatsNewEvent, whatsNewEventProps } from './news-event.ts';
import { markNewsSeen, seenHere, seenNewsOf } from './news-seen.ts';
import { stampOpened } from './opening-stamps.ts';
import { followUpFor } from './try-it/follow-up.ts';
import { leadThere } from './try-it/lead-there.ts';
import { useFollowUp } from './try-it/use-follow-up.ts';

/** The screen has stood still for so long. */
export const SETTLE_MS = 2500;
const PREVIEW_SETTLE_MS = 600;

const log = createLogger('whats-new');

export interface WhatsNewWish extends QuietMomentProps {
  /** What should come up, as soon as it can. */
  wanted: Announcement | null;
  features: Features;
  /** For a look only: nothing is remembered or counted. */
  isPreview: boolean;
}

export interface WhatsNew {
  /** What is shown, with the cards that are for this person. */
  shown: Announcement | null;
  /** `method` says how, such as "escape"; `reached` is the last card that was looked at. */
  close(method: string, reached: number): void;
  /** `index` is the card's place among those that are shown. */
  tryIt(card: NewsCard, index: number): void;
}

export function useWhatsNew({ wanted, features, isPreview, facts, doors }: WhatsNewWish): WhatsNew {
  const { t } = useTranslation();
  const [shown, setShown] = useState<Announcement | null>(null);
  const [retries, setRetries] = useState(0);
  const hasShown = useRef(false);

  const report = useCallback(
    (event: WhatsNewEvent) => {
      if (!isPreview) track('whats_new', { surface: 'app', properties: whatsNewEventProps(event) });
    },
    [isPreview],
  );

  const open = useEffectEvent(() => {
    if (!wanted || hasShown.current) return;
    const announcement = cardsFor(wanted, seenNewsOf(facts.user), features);
    if (announcement.cards.length === 0) return;
    // In another window, a moment ago: nobody needs to wait for them here.
    if (!isPreview && seenHere(facts.user).includes(wanted.id)) {
      setPending('whats-new', false);
      return;
    }
    // They may be writing, or about to as soon as the page is there; and somebody else may speak by now.
    const isPageComing = editorFrame()?.isReady === false;
    const isEarly =
      isPageComing ||
      isAnythingOver() ||
      midThought() ||
      isAtWork(facts.openedAt) ||
      (!isPreview && hasJustSpoken(Date.now()));
    if (isEarly || !(isPreview || beginToSpeak('whats-new'))) {
      setRetries((count) => count + 1);
      return;
    }
    hasShown.current = true;
    setShown(announcement);
    log.debug('[whats-new] shown', { isPreview, id: announcement.id });
    if (isPreview) return;
    stampOpened(facts.user?.id ?? '', announcement.id);
    markNewsSeen(facts.user, announcement.id);
    report({ action: 'shown', announcementId: announcement.id });
  });
  const wantedId = wanted?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try that came too early begins another wait.
  useEffect(() => {
    if (!wantedId) return;
    const timer = setTimeout(open, isPreview ? PREVIEW_SETTLE_MS : SETTLE_MS);
    return () => clearTimeout(timer);
  }, [wantedId, isPreview, retries]);

  const leave = useCallback(() => {
    setShown(null);
    endSpeaking('whats-new');
  }, []);
  // Somebody may sign out in another window while it is there.
  useEffect(() => () => endSpeaking('whats-new'), []);
  const armFollowUp = useFollowUp(facts);
  const place = useRef({ facts, doors, t });
  place.current = { facts, doors, t };
  const announcementId = shown?.id ?? '';
  return {
    shown,
    close(method, reached) {
      leave();
      report({ action: 'close', announcementId, method, reached });
    },
    tryIt(card, index) {
      leave();
      const { id, tryIt: kind } = card;
      void leadThere(
        kind,
        () => place.current,
        (plan) => {
          report({ action: 'try_it', announcementId, card: id, index, step: plan.step });
          const followUp = followUpFor(kind, plan);
          if (followUp) armFollowUp(followUp);
        },
      );
    },
  };
}
