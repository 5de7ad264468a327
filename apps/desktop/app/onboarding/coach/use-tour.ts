// Shows a newcomer around among their files, once.
import { useEffect, useRef } from 'react';
import { findAnchor } from '../find-anchor.ts';
import { isPersonBusy, type MomentFacts } from '../moment-host.ts';
import { setPending } from '../session-marks.ts';
import { useChecks } from '../use-checks.ts';
import { tourDecision } from './decisions.ts';
import { startGuide, TOUR } from './guides.ts';
import { isCoachSeen, markSeen } from './seen.ts';

/** So long do their files stand on the screen first. */
const SETTLES_MS = 1500;
/** An account that was so young when the window came up is of this visit: its person isn't shown around, however long they stay. */
const VISIT_MS = 30 * 60_000;
/** The create button lies in a drawer on anything narrower. */
const ROOMY = '(min-width: 900px)';

export function useTour(facts: MomentFacts): void {
  const { user, homeVisible, generating } = facts;
  const homeSince = useRef<number | null>(null);
  const decide = () =>
    tourDecision({
      signedIn: user !== null,
      isGuest: user?.isGuest === true,
      seen: isCoachSeen(user, 'tour'),
      deviceAllows: matchMedia(ROOMY).matches,
      createdThisSession: user?.createdAt
        ? performance.timeOrigin - Date.parse(user.createdAt) < VISIT_MS
        : false,
      inEditor: facts.filePath !== null,
      blocked: !homeVisible,
    });
  // Whoever has something made has found their way, on their other devices, too.
  useEffect(() => {
    if (generating && isCoachSeen(user, 'tour') === false) markSeen(user, 'tour');
  }, [generating, user]);

  const isWaiting = homeVisible && decide() !== 'never';
  useEffect(() => {
    if (isWaiting) return () => setPending('tour', false);
    homeSince.current = null;
  }, [isWaiting]);

  useChecks((now) => {
    homeSince.current ??= now;
    // Where there is nothing to begin with, others needn't wait.
    const canBegin = decide() === 'show' && findAnchor(TOUR.steps[0]!.anchor) !== null;
    setPending('tour', canBegin);
    if (!canBegin || now - homeSince.current < SETTLES_MS || isPersonBusy(facts)) return;
    if (startGuide(TOUR)) markSeen(user, 'tour');
  }, isWaiting);
}
