// Over a page that somebody has opened: that it can be changed, and later that it can be published. Each once.
import { useEffect, useRef } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { lastUserEditAt } from '../../editor/reports/last-typing.ts';
import { findAnchor } from '../find-anchor.ts';
import { isPersonBusy, type MomentDoors, type MomentFacts } from '../moment-host.ts';
import { beginToSpeak, endSpeaking, hasJustSpoken, isOthersTurn, setPending } from '../session-marks.ts';
import { useChecks } from '../use-checks.ts';
import { wasToldAsNews } from '../whats-new/news-seen.ts';
import { COACH_IDS } from './coach-ids.ts';
import { nextEditorCoach } from './decisions.ts';
import { PUBLISH_COACH, startGuide, useGuideState } from './guides.ts';
import { isCoachSeen, markSeen } from './seen.ts';

/** So long does the page stand before anything is said of it. */
const SETTLES_MS = 1500;
/** The page may not be ready for the first. It shows one of them. */
const SPOTLIGHT_TRIES_MS = [0, 700, 2500];
const SPOTLIGHT_STAYS_MS = 12_000;

const log = createLogger('coach');

export function usePageHints(facts: MomentFacts, doors: MomentDoors): void {
  const { user, editor, openedAt, filePath, canPublish, hasPublished } = facts;
  const { activeGuideRef } = useGuideState();
  const visit = useRef({ openedAt: 0, firstEditAt: null as number | null, lastEditAt: null as number | null });
  const point = usePointer(doors, filePath);
  // Documents and sheets are written in without picking anything first: the page has nothing to point at.
  const hasHint = editor === 'page' || editor === 'deck';
  const seenEdit = !hasHint || wasToldAsNews(user, COACH_IDS.edit) || isCoachSeen(user, 'edit');
  const seenPublish = isCoachSeen(user, 'publish', hasPublished === true);
  const mayTellToPublish = canPublish && hasPublished === false;
  const isWaiting =
    user !== null && editor !== null && (seenEdit !== true || (mayTellToPublish && seenPublish !== true));
  useEffect(() => {
    setPending('coach', editor !== null && seenEdit === false);
    return () => setPending('coach', false);
  }, [editor, seenEdit]);

  useChecks((now) => {
    if (openedAt === null) return;
    if (visit.current.openedAt !== openedAt) visit.current = { openedAt, firstEditAt: null, lastEditAt: null };
    const edited = lastUserEditAt();
    if (edited > openedAt) {
      visit.current.firstEditAt ??= edited;
      visit.current.lastEditAt = edited;
    }
    const { firstEditAt, lastEditAt } = visit.current;
    // The hint invites to a first change: whoever has made one needs it no more.
    if (firstEditAt !== null && seenEdit === false) {
      markSeen(user, 'edit');
      return;
    }
    const next = nextEditorCoach({
      editablePageOpen: editor !== null,
      busy: facts.busy || facts.generating || facts.presenting || activeGuideRef.current !== null,
      makeItYoursOpen: false,
      seenEdit,
      seenPublish,
      canPublish: mayTellToPublish,
      sinceFirstEditMs: firstEditAt && now - firstEditAt,
      sinceLastEditMs: lastEditAt && now - lastEditAt,
      openForMs: now - openedAt,
    });
    if (!next || now - openedAt < SETTLES_MS || isOthersTurn('coach') || hasJustSpoken(now)) return;
    // A page that comes late would miss its only hint.
    if (isPersonBusy(facts) || !editorFrame()?.isReady) return;
    // In another window, a moment ago.
    if (isCoachSeen(user, next) === true) return;
    if (next === 'publish') {
      if (!findAnchor('publish') || !startGuide(PUBLISH_COACH)) return;
    } else if (beginToSpeak('coach')) point();
    else return;
    markSeen(user, next);
    log.debug(`[coach] ${next} hint`);
  }, isWaiting);
}

/** The page points at something in itself. On another page, it's over. */
function usePointer(doors: MomentDoors, filePath: string | null): () => void {
  const timers = useRef<ReturnType<typeof setTimeout>[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was said of one page isn't true of the next.
  useEffect(
    () => () => {
      if (timers.current.length === 0) return;
      for (const timer of timers.current) clearTimeout(timer);
      timers.current = [];
      endSpeaking('coach');
    },
    [filePath],
  );
  return () => {
    const end = (): void => {
      timers.current = [];
      endSpeaking('coach');
    };
    timers.current = [
      ...SPOTLIGHT_TRIES_MS.map((wait) => setTimeout(() => doors.spotlight('', 'coach-edit'), wait)),
      setTimeout(end, SPOTLIGHT_STAYS_MS),
    ];
  };
}
