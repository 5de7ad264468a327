// What goes on around every screen: Vyr's runs, uploads, what others do to files, and what reaches the window from the
// computer. Its code comes once the first screen is drawn.
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { recall } from '../chat/video/job-memory.ts';
import { inLocalWorkspaceView, isLocalContext } from '../core/host/host.ts';
import { lazyNamed } from '../core/host/lazy-named.ts';
import { type CurrentUser, session } from '../core/session/session.ts';
import { useStore } from '../core/store.ts';
import { analysedPages } from '../generation/notifications/analysis-watch.ts';
import { motionDoors } from '../motion/flags.ts';
import { hasMomentsLeft } from '../onboarding/moments-left.ts';
import { isPreviewTab, isQuietTab } from '../onboarding/session-marks.ts';
import { useSignupFromLink } from '../publishing/share-link/use-signup-from-link.ts';
import { reopenLiveAnswers } from '../responses/live/open-live-answers.ts';
import { noticesWantedBy } from '../teammate/companion/status/menubar-prefs.ts';
import { AiRuns } from './ai-runs/ai-runs.tsx';
import { ChatEvents } from './chat/hear-events.tsx';
import { installCreateSteps } from './creating/create-steps.ts';
import { hasArrivals, installCreating } from './creating/install-creating.ts';
import { tellEarlyEvents } from './desktop/first-moments.ts';
import { installWindow } from './desktop/install-window.ts';
import { placesMedia } from './explainers/explainer-doors.ts';
import { installFiles } from './files/install-files.ts';
import { followUploads } from './files/uploads/follow-uploads.ts';
import { Uploads } from './files/uploads/uploads.tsx';
import { followAddressedResponses } from './responses/reopen-responses.ts';
import { askToSignUp } from './session/guests/sign-up-ask.ts';
import { useLanguageOfWindows } from './session/language-of-windows.ts';
import { followPublishing } from './sharing/follow-publishing.ts';
import { hearGiveToClass } from './sharing/hear-give-to-class.ts';
import { followPrivateCopies } from './sharing/private-copies.tsx';

/** What the service makes of films and explainers. */
const MotionSwitches = lazyNamed(() => import('../motion/motion-switches.tsx'), 'MotionSwitches');
const ExplainerScreens = lazyNamed(() => import('./explainers/explainer-screens.tsx'), 'ExplainerScreens');
const AnalyzeRunNotifier = lazyNamed(
  () => import('../generation/notifications/analyze-run-notifier.tsx'),
  'AnalyzeRunNotifier',
);
const CookieConsent = lazyNamed(() => import('../marketing/consent/cookie-consent.tsx'), 'CookieConsent');
const QuietMoments = lazyNamed(() => import('./guides/quiet-moments.tsx'), 'QuietMoments');
/** Beside the computer's own program. */
const TeammateNotices = lazyNamed(() => import('./teammate/teammate-notices.tsx'), 'TeammateNotices');
/** For whoever comes by a link, or from the feed. */
const Arrivals = lazyNamed(() => import('./creating/arrivals.tsx'), 'Arrivals');

export function AroundScreens(): ReactNode {
  const isAnalysing = useStore(analysedPages, ({ size }) => size > 0);
  const hasExplainers = useStore(motionDoors, ({ explainers }) => explainers);
  const isPlacing = useStore(placesMedia);
  const [isArriving] = useState(hasArrivals);
  const { user, authChecked } = useStore(session);
  const isTold = useStore(noticesWantedBy, (ids) => user !== null && ids.includes(user.id));
  const hasMoments = useHasMoments(authChecked ? user : null);
  useSignupFromLink(user, () => askToSignUp('save'));
  useLanguageOfWindows();
  useEffect(installWindow, []);
  useEffect(installFiles, []);
  useEffect(followUploads, []);
  useEffect(installCreateSteps, []);
  useEffect(installCreating, []);
  useEffect(hearGiveToClass, []);
  useEffect(followPublishing, []);
  useEffect(followPrivateCopies, []);
  useEffect(reopenLiveAnswers, []);
  useEffect(followAddressedResponses, []);
  // The last of them: all others listen by now.
  useEffect(tellEarlyEvents, []);
  useEffect(() => {
    if (recall('')) void import('./creating/video-from-files-screen.tsx').then((film) => film.followFilm());
  }, []);
  return (
    <>
      <Uploads />
      <AiRuns />
      {isArriving && <Arrivals />}
      <ChatEvents />
      {isTold && window.teammateW3 && !isLocalContext() && <TeammateNotices />}
      <MotionSwitches />
      {(hasExplainers || isPlacing) && <ExplainerScreens />}
      {!inLocalWorkspaceView() && <CookieConsent />}
      {isAnalysing && <AnalyzeRunNotifier />}
      {hasMoments && <QuietMoments />}
    </>
  );
}

/** Before they are checked, what they have seen is what this device knew the last time. Asked once: the last may be speaking. */
function useHasMoments(user: CurrentUser | null): boolean {
  const [isQuiet] = useState(isQuietTab);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each person.
  return useMemo(
    () => !isQuiet && user !== null && (isPreviewTab() || hasMomentsLeft(user)),
    [isQuiet, user?.id],
  );
}
