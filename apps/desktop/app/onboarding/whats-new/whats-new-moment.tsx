// Tells people what the program has learned since they were here last: once, and when they rest.
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { isAutomated, isLocalContext } from '../../core/host/host.ts';
import { lazyNamed, loadScreen } from '../../core/host/lazy-named.ts';
import type { CurrentUser } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useGuideState } from '../coach/guides.ts';
import type { MomentFacts, QuietMomentProps } from '../moment-host.ts';
import { usePageVisible } from '../scenes/flags.ts';
import { ranThisSession, setPending, turns } from '../session-marks.ts';
import {
  ANNOUNCEMENTS,
  type Announcement,
  cardsFor,
  type Features,
  isAnnouncementFor,
} from './announcements.ts';
import { type GateAnswer, whatsNewGate } from './gate.ts';
import { seenHere, seenNewsOf } from './news-seen.ts';
import { useWhatsNew } from './use-whats-new.ts';

const WhatsNewDialog = lazyNamed(() => import('./whats-new-dialog.tsx'), 'WhatsNewDialog');

/** In the address: the announcement with that id, for a look. */
const PREVIEW_PARAM = 'whats_new';

export function WhatsNewMoment({ facts, doors }: QuietMomentProps): ReactNode {
  const { user, chat, filePath, editor, previewOpen } = facts;
  const video = facts.video && doors.canMake('video');
  const preview = useMemo(previewAsked, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page may come with another mode of the AI.
  const features = useMemo(() => featuresNow(chat, video), [chat, video, filePath]);
  // Figures are typed from paper, without a look at the screen; and whoever reads a page, or shows it, isn't interrupted.
  const isNoPlace = editor === 'sheet' || previewOpen;
  const due = useMemo(
    () => preview ?? (isNoPlace ? null : nextNews(user, features)),
    [preview, isNoPlace, user, features],
  );
  const gate = useGate(due, facts);
  const wanted = preview ?? (gate.verdict === 'show' ? due : null);
  const isLoaded = useLoaded(wanted !== null);
  const news = useWhatsNew({
    wanted: isLoaded ? wanted : null,
    features,
    isPreview: preview !== null,
    facts,
    doors,
  });
  return news.shown && <WhatsNewDialog announcement={news.shown} close={news.close} tryIt={news.tryIt} />;
}

/** The first that this person hasn't seen, and that has something for them. */
function nextNews(user: CurrentUser | null, features: Features): Announcement | null {
  const seen = seenNewsOf(user);
  const reader = user && { seen, createdAt: user.createdAt, now: Date.now() };
  const isDue = (news: Announcement): boolean =>
    !seen.includes(news.id) &&
    isAnnouncementFor(news, features, reader) &&
    cardsFor(news, seen, features).cards.length > 0;
  return ANNOUNCEMENTS.find(isDue) ?? null;
}

/** On this computer nobody sends answers, and without a model there is no Vyr. */
function featuresNow(chat: boolean, video: boolean): Features {
  const vyr = aiCallOffered(inPrivateMode() ? 'chat.assistant' : 'chat.file-create');
  return { chat, video, vyr, answers: vyr && !isLocalContext() };
}

/** The others hear whether there is something to wait for. */
function useGate(due: Announcement | null, facts: MomentFacts): GateAnswer {
  const now = useStore(turns);
  const { activeGuide } = useGuideState();
  const visible = usePageVisible();
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever speaks says so there.
  const ran = useMemo(
    () => ({
      shownThisSession: ranThisSession('whats-new'),
      tourRanThisSession: ranThisSession('tour'),
      tipShownThisSession: ranThisSession('tip'),
      introRanThisSession: ranThisSession('intro'),
    }),
    [now],
  );
  const { user, flagsKnown } = facts;
  // biome-ignore lint/correctness/useExhaustiveDependencies: they may come from another window, where they have seen it.
  const locallySeen = useMemo(() => due !== null && seenHere(user).includes(due.id), [due, visible]);
  const gate: GateAnswer = due
    ? whatsNewGate({
        ...ran,
        announcementId: due.id,
        automated: isAutomated(),
        user,
        flagsKnown,
        locallySeen,
        // Whoever is here since today finds all of it new, however they came in.
        signedInThisSession: true,
        now: Date.now(),
        tourPending: now.pending.has('tour'),
        introPending: now.pending.has('intro'),
        busy:
          facts.busy || facts.generating || facts.presenting || activeGuide !== null || now.speaking !== null,
        visible,
      })
    : { verdict: 'never', reason: 'seen' };
  const isPending = gate.verdict === 'show' || gate.reason === 'busy' || gate.reason === 'hidden';
  useEffect(() => {
    setPending('whats-new', isPending);
    return () => setPending('whats-new', false);
  }, [isPending]);
  return gate;
}

/** Its code is here before it comes up: it takes the keyboard at once, or not at all. */
function useLoaded(isWanted: boolean): boolean {
  const [isLoaded, setLoaded] = useState(false);
  useEffect(() => {
    if (isWanted)
      loadScreen(WhatsNewDialog).then(
        () => setLoaded(true),
        () => {},
      );
  }, [isWanted]);
  return isLoaded;
}

function previewAsked(): Announcement | null {
  const id = new URLSearchParams(location.search).get(PREVIEW_PARAM);
  return ANNOUNCEMENTS.find((news) => news.id === id) ?? null;
}
