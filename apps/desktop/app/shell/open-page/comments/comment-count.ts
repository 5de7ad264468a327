// How many threads of the open page are still open, and where they are.
import { createLogger } from '../../../core/log/logger.ts';
import { inOrder } from '../../../core/service/in-order.ts';
import { createStore } from '../../../core/store.ts';
import { pageIdentity } from '../changes/page-identity.ts';
import { openThreadsOf, type PageDiscussion, readComments } from './comment-threads.ts';
import { commentingSwitches } from './commenting-switch.ts';

export interface CommentCount {
  count: number;
  /** The page that the count belongs to; null until it was read. */
  pageId: string | null;
  /** The elements that open threads are about. */
  anchors: readonly string[];
  /** Reads the count again; null while no page is known. */
  refresh: (() => Promise<void>) | null;
}

const NO_COMMENTS: CommentCount = { count: 0, pageId: null, anchors: [], refresh: null };
const REFRESHES_EVERY_MS = 30_000;
/** The page's frame starts no later than that after the page is known. */
const STARTS_WITHIN_MS = 3000;

export const commentCount = createStore<CommentCount>(NO_COMMENTS);

const log = createLogger('comments');
const beginReading = inOrder();

let first: { pageId: string; at: number; answer: Promise<PageDiscussion | null> } | null = null;

/** For the page's frame, which starts while the count is first read: both need one answer. Null when there is none. */
export function commentsAtStart(pageId: string): Promise<PageDiscussion | null> {
  const reading = first;
  // A frame that is loaded anew asks anew.
  first = null;
  const isNew = reading?.pageId === pageId && performance.now() - reading.at < STARTS_WITHIN_MS;
  return isNew ? reading.answer : readComments(pageId).catch(() => null);
}

/** Follows the open page until the function that it answers is called. */
export function installCommentCount(): () => void {
  let known: string | null = null;
  const follow = () => {
    const { pageId } = pageIdentity.get();
    if (pageId === known) return;
    known = pageId;
    commentCount.set(NO_COMMENTS);
    if (!pageId) return;
    const isStillOpen = () => known === pageId;
    commentCount.set({ ...NO_COMMENTS, refresh: () => readCount(pageId, isStillOpen) });
    const reading = readComments(pageId);
    first = { pageId, at: performance.now(), answer: reading.catch(() => null) };
    void readCount(pageId, isStillOpen, reading);
  };
  const again = () => {
    if (document.visibilityState === 'visible') void commentCount.get().refresh?.();
  };
  const endIdentity = pageIdentity.subscribe(follow);
  // Also when the person comes back from writing in the page. Their keys come only after this event.
  const comeBack = () => setTimeout(again);
  window.addEventListener('focus', comeBack);
  const timer = setInterval(again, REFRESHES_EVERY_MS);
  follow();
  return () => {
    endIdentity();
    window.removeEventListener('focus', comeBack);
    clearInterval(timer);
  };
}

async function readCount(
  pageId: string,
  isStillOpen: () => boolean,
  reading = readComments(pageId),
): Promise<void> {
  const before = commentingSwitches.get();
  const isNews = beginReading();
  try {
    const { comments, isOpen } = await reading;
    if (!isStillOpen() || !isNews()) return;
    // Somebody may have pressed the switch meanwhile.
    if (commentingSwitches.get() === before && before.commentsWorkspaceEnabled !== isOpen) {
      commentingSwitches.set({ ...before, commentsWorkspaceEnabled: isOpen });
    }
    const threads = openThreadsOf(comments);
    const anchors = threads.map(({ anchorElementId }) => String(anchorElementId ?? '')).filter(Boolean);
    commentCount.update((now) => ({ ...now, count: threads.length, pageId, anchors }));
  } catch (error) {
    log.warn('[comment-count] refresh failed', String(error).slice(0, 120));
  }
}
