// What people do with others: they invite them, and write comments.
import { chanceOf, chancesOf, pick } from '../chance-of.ts';
import { DAY_MS, eventDays, inOrder } from '../event-days.ts';
import type { CommentBox, Session, Share } from '../product-events.ts';
import { doerOf } from './doer.ts';
import { sessions } from './sessions.ts';

/**
 * Makes invitations and comment boxes from the sessions that use sharing or comments. Invitations
 * are finished as they are drawn. Comments take two passes: each box is first made as if it began
 * a thread of its own, then all are gone through in order of time, and some are turned into
 * replies to an earlier thread of the same day. That second pass changes the boxes in place.
 */
const SECOND_MS = 1000;
const KEPT_OPEN_MS = 150 * SECOND_MS;
/** So many answer a thread of the same day. */
const REPLIES = 0.41;

export const shares = eventDays<Share>((day) =>
  inOrder(
    sessions.on(day).flatMap((session) => {
      if (!session.features.includes('sharing')) return [];
      const next = chancesOf('shares', session.id);
      // One to three. Squaring makes one the usual number: two need a draw of about 0.58, three
      // one of about 0.82.
      return Array.from({ length: 1 + Math.floor(next() ** 2 * 3) }, (_, index) => {
        const at = within(session, next());
        const answeredAt = next() < 0.46 ? Math.floor(at + next() ** 2 * 10 * DAY_MS) : null;
        return { id: `share-${session.id}-${index}`, at, ...doerOf(session.person), answeredAt };
      });
    }),
  ),
);

export const comments = eventDays<CommentBox>((day) => {
  // They must be in order before the loop below, as a box can join just those threads that the
  // loop has already passed.
  const boxes = inOrder(
    sessions.on(day).flatMap((session) => {
      if (!session.features.includes('comments')) return [];
      const next = chancesOf('comments', session.id);
      return Array.from({ length: 1 + Math.floor(next() * 5) }, (_, index) =>
        commentBox(session, `comment-${session.id}-${index}`, next),
      );
    }),
  );
  // Posted boxes that began a thread, by scope, so that an answer stays in the scope of its
  // question. Replies aren't put here, and therefore nobody answers a reply.
  const begun: Record<CommentBox['scope'], CommentBox[]> = { EDITOR: [], PUBLISHED: [], PREVIEW: [] };
  for (const box of boxes) {
    // The thread must be somebody else's, posted before this box was opened and not yet deleted
    // then. All boxes in begun were posted, so postedAt is set.
    const canAnswer = ({ person, postedAt, deletedAt }: CommentBox) =>
      person !== box.person && postedAt! < box.at && (deletedAt ?? Infinity) > box.at;
    const asked = begun[box.scope].findLast(canAnswer);
    // Drawn by the id of the box, apart from the session's series. A reply goes when its thread
    // does, but not before it was posted: if the thread is deleted at 10:04 and the reply posted
    // at 10:05, the reply goes at 10:05.
    if (asked && chanceOf('replies', box.id) < REPLIES) {
      box.thread = asked.thread;
      box.workspace = asked.workspace;
      box.isReply = true;
      // With a thread, its answers go.
      if (box.postedAt && asked.deletedAt)
        box.deletedAt = Math.max(box.postedAt, Math.min(asked.deletedAt, box.deletedAt ?? Infinity));
    } else if (box.postedAt) begun[box.scope].push(box);
  }
  return boxes;
});

/**
 * The box is its own thread until the second pass says otherwise. It can be deleted just if it was
 * posted, and then within a day.
 */
function commentBox(session: Session, id: string, next: () => number): CommentBox {
  const at = within(session, next());
  const scope = pick(SCOPES, next());
  const becomes = pick(BECOMES, next());
  const postedAt = becomes === 'posted' ? Math.floor(at + next() * KEPT_OPEN_MS) : null;
  return {
    id,
    at,
    ...doerOf(session.person),
    scope,
    via: scope === 'EDITOR' ? pick(DOORS, next()) : 'widget',
    workspace: `ws-${session.person}`,
    looks: scope === 'PUBLISHED' ? Math.floor(next() * 4) : 0,
    postedAt,
    abandoned: becomes === 'abandoned' ? pick(WAYS, next()) : null,
    thread: id,
    isReply: false,
    deletedAt: postedAt && next() < 0.04 ? Math.floor(postedAt + next() * DAY_MS) : null,
  };
}

/**
 * With a part from 0 up to 1, the moment stays within the session.
 */
function within({ at, endedAt }: Session, part: number): number {
  return Math.floor(at + part * (endedAt - at));
}

const SCOPES = [
  ['EDITOR', 68],
  ['PUBLISHED', 21],
  ['PREVIEW', 11],
] as const;
/**
 * With 'nothing', both postedAt and abandoned stay null.
 */
const BECOMES = [
  ['posted', 57],
  ['abandoned', 16],
  ['nothing', 27],
] as const;
const WAYS = [
  ['left_page', 43],
  ['cancel', 38],
  ['closed', 19],
] as const;
const DOORS = [
  ['toolbar_button', 31],
  ['selection', 27],
  ['element_menu', 16],
  ['thread', 14],
  ['toolbar_menu', 7],
  ['shortcut', 5],
] as const;
