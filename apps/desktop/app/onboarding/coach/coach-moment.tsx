// Shows a newcomer the way once: the tour among their files, then, over a page, that it can be changed and published. Each
// counts as seen the moment it shows.
import { type ReactNode, useCallback, useEffect, useEffectEvent, useRef } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { lastTypedAt, lastUserEditAt } from '../../editor/reports/last-typing.ts';
import { findAnchor } from '../find-anchor.ts';
import { isAnythingOver, type MomentFacts, type QuietMomentProps } from '../moment-host.ts';
import { recordSeen } from '../record-seen.ts';
import { beginToSpeak, endSpeaking, isOthersTurn, setPending } from '../session-marks.ts';
import { COACH_IDS, type CoachKey } from './coach-ids.ts';
import { coachSeen, nextEditorCoach, type Seen, tourDecision } from './decisions.ts';
import { DEVICE_SEEN_KEY, parseDeviceSeen, writeDeviceSeen } from './device-seen.ts';
import { GuideCard } from './guide-card.tsx';
import { PUBLISH_COACH, TOUR, useGuideState } from './guides.ts';

const CHECKS_MS = 1000;
/** So long does the screen stand before anything is said of it. */
const SETTLES_MS = 1500;
const WRITING_QUIET_MS = 4000;
/** A visit; whoever has signed up in it isn't shown around. */
const VISIT_MS = 30 * 60_000;
/** The page may not be ready for the first. It shows one of them. */
const SPOTLIGHT_TRIES_MS = [0, 700, 2500];
const SPOTLIGHT_STAYS_MS = 12_000;
/** The create button lies in a drawer on anything narrower. */
const ROOMY = '(min-width: 900px)';

const log = createLogger('coach');

export function CoachMoment({ facts, doors }: QuietMomentProps): ReactNode {
  const { activeGuide, activeGuideRef, setActiveGuide, closeGuide } = useGuideState();
  const visit = useRef({ openedAt: 0, firstEditAt: null as number | null, lastEditAt: null as number | null });
  const homeSince = useRef<number | null>(null);
  const spotlight = useRef<ReturnType<typeof setTimeout>[]>([]);

  const checkTour = (now: number): void => {
    homeSince.current = facts.homeVisible ? (homeSince.current ?? now) : null;
    const { user } = facts;
    const decision = tourDecision({
      signedIn: user !== null,
      isGuest: user?.isGuest === true,
      seen: seenBy(facts, 'tour'),
      deviceAllows: matchMedia(ROOMY).matches,
      createdThisSession: user?.createdAt ? now - Date.parse(user.createdAt) < VISIT_MS : false,
      inEditor: facts.filePath !== null,
      blocked: !facts.homeVisible,
    });
    // Where there is nothing to begin with, others needn't wait.
    const canBegin = decision === 'show' && findAnchor(TOUR.steps[0]!.anchor) !== null;
    setPending('tour', canBegin);
    const isSettled = homeSince.current !== null && now - homeSince.current >= SETTLES_MS;
    if (!canBegin || !isSettled || isBusy(facts) || activeGuideRef.current) return;
    if (!beginToSpeak('tour')) return;
    markSeen(facts, 'tour');
    setActiveGuide(TOUR);
  };

  const checkEditor = (now: number): void => {
    const { openedAt } = facts;
    if (openedAt === null) {
      setPending('coach', false);
      return;
    }
    if (visit.current.openedAt !== openedAt) visit.current = { openedAt, firstEditAt: null, lastEditAt: null };
    const edited = lastUserEditAt();
    if (edited > openedAt) {
      visit.current.firstEditAt ??= edited;
      visit.current.lastEditAt = edited;
    }
    const { firstEditAt, lastEditAt } = visit.current;
    // Documents and sheets are written in without picking anything first: the page has nothing to point at.
    const hasHint = facts.editor === 'page' || facts.editor === 'deck';
    const seenEdit = hasHint ? seenBy(facts, 'edit') : true;
    setPending('coach', facts.editor !== null && seenEdit === false);
    const next = nextEditorCoach({
      editablePageOpen: facts.editor !== null,
      busy: facts.busy || facts.generating || facts.presenting || activeGuideRef.current !== null,
      makeItYoursOpen: false,
      seenEdit,
      seenPublish: seenBy(facts, 'publish'),
      canPublish: facts.canPublish,
      sinceFirstEditMs: firstEditAt && now - firstEditAt,
      sinceLastEditMs: lastEditAt && now - lastEditAt,
      openForMs: now - openedAt,
    });
    if (!next || now - openedAt < SETTLES_MS || isOthersTurn('coach') || isBusy(facts)) return;
    if (next === 'publish' && !findAnchor('publish')) return;
    if (!beginToSpeak('coach')) return;
    markSeen(facts, next);
    log.debug(`[coach] ${next} hint`);
    if (next === 'publish') setActiveGuide(PUBLISH_COACH);
    else pointInPage();
  };

  const pointInPage = (): void => {
    spotlight.current = [
      ...SPOTLIGHT_TRIES_MS.map((wait) => setTimeout(() => doors.spotlight('', 'coach-edit'), wait)),
      setTimeout(() => endSpeaking('coach'), SPOTLIGHT_STAYS_MS),
    ];
  };

  const check = useEffectEvent(() => {
    const now = Date.now();
    checkTour(now);
    checkEditor(now);
  });
  useEffect(() => {
    const timer = setInterval(check, CHECKS_MS);
    return () => clearInterval(timer);
  }, []);

  const close = useCallback(() => {
    endSpeaking(activeGuideRef.current?.isTour ? 'tour' : 'coach');
    closeGuide();
  }, [activeGuideRef, closeGuide]);
  // What was said of one place isn't true of the next.
  const { filePath } = facts;
  useEffect(() => {
    const place = filePath;
    return () => {
      for (const timer of spotlight.current) clearTimeout(timer);
      spotlight.current = [];
      if (activeGuideRef.current || place) close();
    };
  }, [filePath, close, activeGuideRef]);

  return activeGuide && <GuideCard guide={activeGuide} onClose={close} />;
}

function isBusy({ busy }: MomentFacts): boolean {
  const isWriting = Date.now() - lastTypedAt() < WRITING_QUIET_MS;
  return busy || isWriting || isAnythingOver() || document.querySelector('[data-chat-busy]') !== null;
}

function seenBy({ user }: MomentFacts, key: CoachKey): Seen {
  return coachSeen(key, {
    deviceSeen: parseDeviceSeen(kept(), user?.id),
    // Accounts don't tell these.
    hasCompletedGeneration: false,
    hasPublished: false,
    legacyTourDone: false,
    legacyEditHintSeen: false,
    seenAnnouncements: user?.seenAnnouncements,
  });
}

function markSeen({ user }: MomentFacts, key: CoachKey): void {
  if (!user) return;
  try {
    localStorage.setItem(DEVICE_SEEN_KEY, writeDeviceSeen(kept(), user.id, key));
  } catch {
    // The account still knows.
  }
  void recordSeen(COACH_IDS[key]);
}

function kept(): string | null {
  try {
    return localStorage.getItem(DEVICE_SEEN_KEY);
  } catch {
    return null;
  }
}
