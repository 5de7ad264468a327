// Under an empty chat, a newcomer sees what a video made by Vyr is like: on their first visits, until they have watched one.
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { inPrivateMode } from '../../../core/ai/ai-routing.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { session } from '../../../core/session/session.ts';
import { useStore } from '../../../core/store.ts';
import { motionDoors } from '../../../motion/flags.ts';
import { midThought } from '../../mid-thought.ts';
import { recordSeen } from '../../record-seen.ts';
import { isQuietTab } from '../../session-marks.ts';
import { useVideoMadeOne } from '../../tips/made-one.ts';
import { CHAT_VIDEO_EXAMPLE_ID } from '../announcements.ts';
import {
  CHAT_EXAMPLE_KEY,
  type ChatExampleRecord,
  chatExampleDecision,
  readChatExample,
  writeChatExample,
} from './chat-example.ts';
import './chat-video-example.css';

const ExampleExplainer = lazyNamed(
  () => import('../../../motion/player/example-explainer.tsx'),
  'ExampleExplainer',
);

/** Percent; whoever has seen so much knows what it is. */
const WATCHED = 75;

/**
 * The decision is made in an effect, and once it is yes, `isShown` stays true until the component
 * unmounts. So the film doesn't vanish under its viewer when `finish` marks it as done.
 */
export function ChatVideoExample(): ReactNode {
  const user = useStore(session, (now) => now.user);
  const available = useStore(motionDoors, ({ explainers }) => explainers) && !inPrivateMode() && !isQuietTab();
  const madeOne = useVideoMadeOne(user?.id, available);
  const [isShown, setShown] = useState(false);
  const userId = user?.id;
  const seen = user?.seenAnnouncements;
  // While the account or the answer about their own films is on its way, the decision is `unknown`
  // and nothing is written. The effect runs again when one of them arrives.
  useEffect(() => {
    if (isShown) return;
    const now = Date.now();
    const rec = readChatExample(kept(), userId);
    const decision = chatExampleDecision({
      signedIn: userId !== undefined,
      guest: user?.isGuest === true,
      available,
      isNew: madeOne === 'unknown' ? null : !madeOne,
      seen,
      rec,
      now,
    });
    // The field moves up to make room: not under somebody who writes in it.
    if (!decision.show || !userId || midThought()) return;
    // A visit is counted only when the example really comes up. `lastAt` moves on within the same
    // visit, too, so the half hour starts anew: chats opened at 0, 20 and 40 minutes count as one
    // visit.
    keep(userId, { ...rec, visits: rec.visits + (decision.newVisit ? 1 : 0), lastAt: now });
    setShown(true);
  }, [isShown, userId, user?.isGuest, available, madeOne, seen]);
  // Sound and each milestone from 75 percent on can call this; the record is read afresh, so once
  // `done` is kept, later calls do nothing and the count of visits survives.
  const finish = useCallback(() => {
    const rec = readChatExample(kept(), userId);
    if (!userId || rec.done) return;
    keep(userId, { ...rec, done: true });
    void recordSeen(CHAT_VIDEO_EXAMPLE_ID);
  }, [userId]);
  // This has to stay below the hooks, which must run in the same order on every render.
  if (!isShown) return null;
  return (
    <div className="wn-chat-example">
      <ExampleExplainer onSound={finish} onMilestone={(percent) => percent >= WATCHED && finish()} />
    </div>
  );
}

/**
 * The text holds the records of several people, so it is read again right before writing. Storage
 * can throw, when it is full for example.
 */
function keep(userId: string, record: ChatExampleRecord): void {
  try {
    localStorage.setItem(CHAT_EXAMPLE_KEY, writeChatExample(kept(), userId, record));
  } catch {
    // It comes once more.
  }
}

function kept(): string | null {
  try {
    return localStorage.getItem(CHAT_EXAMPLE_KEY);
  } catch {
    return null;
  }
}
