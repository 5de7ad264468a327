// Whether those who comment do it again.
import type { CommentReturns } from '#shared/service/admin/analytics/comments.ts';
import { DAY_MS } from '../../history/event-days.ts';
import type { CommentBox } from '../../history/product-events.ts';
import type { Question } from '../measures/question.ts';
import { dayNumber } from '../measures/returns.ts';

/**
 * Gathers the set of days on which each person commented, reading far enough back that someone who
 * began before the range isn't taken for new. The people active in the range are then split by
 * their first day into newcomers and returning ones. As the figures rest on day numbers, several
 * comments on one day count once.
 */
const WEEK_DAYS = 7;
/** As far back as comments are kept. */
const KEPT_DAYS = 180;
const BUCKETS = [
  ['1', 1, 1],
  ['2', 2, 2],
  ['3–5', 3, 5],
  ['6 or more', 6, Number.POSITIVE_INFINITY],
] as const;

export const isPosted = ({ postedAt }: CommentBox, now: number): boolean =>
  postedAt !== null && postedAt <= now;

/** What was deleted counts nowhere but among the deletions. */
export const isThere = (box: CommentBox, now: number): boolean =>
  isPosted(box, now) && !(box.deletedAt !== null && box.deletedAt <= now);

export function commentReturns({ history, since, until, isVisitor }: Question): CommentReturns {
  const days = new Map<string, Set<number>>();
  for (const box of history.comments(until - KEPT_DAYS * DAY_MS)) {
    if (box.person === null || !isThere(box, until) || !isVisitor(box)) continue;
    days.set(box.person, (days.get(box.person) ?? new Set()).add(dayNumber(box.at)));
  }
  const first = dayNumber(since);
  // The comparator is needed: the default sort compares as text and would put day 100 before day
  // 99, and the steps below read first and last by position.
  const all = [...days.values()].map((those) => [...those].sort((a, b) => a - b));
  // With `first` at 100, days [90, 103] are current but not new, [101, 103] are new, and [90]
  // drops out.
  const current = all.filter((those) => those.at(-1)! >= first);
  const isNew = ([began]: readonly number[]): boolean => began! >= first;
  const newcomers = current.filter(isNew);
  // Their week is over.
  const eligible = newcomers.filter(([began]) => began! + WEEK_DAYS < dayNumber(until));
  // Days before the range aren't counted: [90, 101, 103] gives 2. Each current person has at least
  // one, so nobody misses the buckets.
  const inRange = current.map((those) => those.filter((day) => day >= first).length);
  return {
    newCommenters: newcomers.length,
    cameBack: newcomers.filter(({ length }) => length > 1).length,
    eligible7d: eligible.length,
    back7d: eligible.filter(([began, next]) => next !== undefined && next <= began! + WEEK_DAYS).length,
    returning: current.length - newcomers.length,
    commentDays: BUCKETS.map(([bucket, least, most]) => ({
      bucket,
      people: inRange.filter((count) => count >= least && count <= most).length,
    })),
  };
}
