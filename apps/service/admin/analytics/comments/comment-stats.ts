// Who comments, where, and by which door.
import {
  COMMENT_SCOPES,
  type CommentStats,
  type CommentUse,
  isToolbarVia,
} from '#shared/service/admin/analytics/comments.ts';
import type { CommentBox } from '../../history/product-events.ts';
import { countriesOf, inRange, median, peopleOf, tally } from '../measures/counted.ts';
import type { Question } from '../measures/question.ts';
import { commentReturns, isPosted, isThere } from './comment-returns.ts';

/**
 * Counts the comment boxes of the range as comments, deletions, uses of each door and widget
 * events. Surfaces, totals and reply times take only what is posted and not deleted by `until`,
 * while the usage part gets all the opened boxes, to set those that became comments against the
 * rest. Countries come from the separate `anywhere` question. Retention doesn't use these boxes at
 * all: `commentReturns` reads its own, longer history.
 */
export function commentStats(question: Question): CommentStats {
  const { history, anywhere, until } = question;
  const boxes = inRange(question, question.history.comments, question.isVisitor);
  const there = boxes.filter((box) => isThere(box, until));
  // A box that was opened but not posted by `until` is in neither list, so `there` and `deleted`
  // needn't add up to `boxes`.
  const deleted = boxes.filter((box) => isPosted(box, until) && !isThere(box, until));
  return {
    window: question.window,
    countries: countriesOf(
      inRange(anywhere, history.comments, anywhere.isVisitor).filter((box) => isThere(box, until)),
    ),
    ui: usageOf(question, boxes),
    deletes: tally(deleted, ({ isReply }) => String(isReply)).map(([isReply, count]) => ({
      isReply: isReply === 'true',
      count,
    })),
    surfaces: COMMENT_SCOPES.map((surface) => ({
      surface,
      ...figuresOf(there.filter(({ scope }) => scope === surface)),
    })),
    totals: figuresOf(there),
    medianReplyMs: median(replyTimes(there)),
    retention: commentReturns(question),
  };
}

/**
 * Someone who comments on two surfaces counts once in each but only once in the totals, so
 * `people` can't be summed over surfaces; the same goes for workspaces.
 */
function figuresOf(comments: readonly CommentBox[]): CommentStats['totals'] {
  return {
    comments: comments.length,
    threads: new Set(comments.map(({ thread }) => thread)).size,
    people: peopleOf(comments).size,
    workspaces: new Set(comments.map(({ workspace }) => workspace)).size,
  };
}

/** From the beginning of a thread to its first answer. */
function replyTimes(comments: readonly CommentBox[]): number[] {
  // Keyed by comment id, because a thread is looked up by the id of the comment that opened it.
  // The callers' filter has ensured that `postedAt` is set.
  const began = new Map(comments.map(({ id, postedAt }) => [id, postedAt!]));
  const first = new Map<string, number>();
  // Starting from infinity lets the first reply found win, and the minimum makes the order of
  // comments irrelevant.
  for (const { thread, isReply, postedAt } of comments)
    if (isReply) first.set(thread, Math.min(postedAt!, first.get(thread) ?? Number.POSITIVE_INFINITY));
  // A thread opened at 1000 with replies at 4000 and 2500 gives 1500. If its opening comment isn't
  // in the list, it gives no time rather than a wrong one.
  return [...first].flatMap(([thread, at]) => (began.has(thread) ? at - began.get(thread)! : []));
}

function usageOf(question: Question, boxes: readonly CommentBox[]): CommentUse {
  const { history, until, isVisitor } = question;
  const inEditor = boxes.filter(({ scope }) => scope === 'EDITOR');
  const byToolbar = inEditor.filter(({ via }) => isToolbarVia(via));
  // A comment deleted by `until` no longer counts as converted, though its box still counts as an
  // open.
  const converted = (those: readonly CommentBox[]): number => those.filter((box) => isThere(box, until)).length;
  const editing = inRange(question, history.sessions, isVisitor).filter(({ editedMs }) => editedMs > 0);
  return {
    doors: {
      rows: [...Map.groupBy(inEditor, ({ via }) => via)].map(([via, those]) => ({
        via,
        opens: those.length,
        people: peopleOf(those).size,
        converted: converted(those),
      })),
      opens: inEditor.length,
      people: peopleOf(inEditor).size,
      converted: converted(inEditor),
      toolbarOpens: byToolbar.length,
      toolbarPeople: peopleOf(byToolbar).size,
      toolbarConverted: converted(byToolbar),
    },
    reach: { toolbarPeople: peopleOf(byToolbar).size, active: peopleOf(editing).size },
    widget: widgetOf(boxes),
    since: question.window.since,
  };
}

function widgetOf(boxes: readonly CommentBox[]): CommentUse['widget'] {
  // All who aren't guests share one group, so a scope has at most two. The key is a string because
  // a Map would tell equal arrays apart.
  const groups = Map.groupBy(boxes, ({ scope, by }) => `${scope} ${by !== 'guest'}`);
  return [...groups.values()].flatMap((those) => {
    const { scope, by } = those[0]!;
    const about = { scope, signedIn: by !== 'guest' };
    // Each box adds one more look below: two boxes with 3 and 1 looks give 6 `open` events and 2
    // `composer_open` events.
    const looks = those.reduce((sum, one) => sum + one.looks, 0);
    // A box can hold several abandoned drafts, and each counts, so these events may outnumber the
    // boxes.
    const abandoned = those.flatMap((one) => one.abandoned ?? []);
    return [
      // Who opens the box has opened the list of comments before.
      { ...about, action: 'open', events: looks + those.length },
      { ...about, action: 'composer_open', events: those.length },
      ...tally(abandoned, (via) => via).map(([via, events]) => {
        return { ...about, action: 'draft_abandoned', via, events };
      }),
    ];
  });
}
