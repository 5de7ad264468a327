// How somebody went through the files that were offered to them. Their computer learns from it, and takes nothing that it doesn't
// know.
import { isId } from '../patterns.ts';

/** How somebody went through the files that were offered to them: positions and answers, no names. */
export interface ReviewLog {
  targetId: string;
  /** Of the offer that was reviewed. */
  rev: number;
  /** Card by card, or in a list. */
  mode: 'review' | 'list';
  end: ReviewEnd;
  cards: ReviewCard[];
}

/** "yes": a file went; "list": the person went on in the list; "closed": nothing was answered. */
export type ReviewEnd = 'yes' | 'decline' | 'list' | 'closed';

/** "back": a yes that was taken back; "seen": it was looked at without an answer. */
export type ReviewAnswer = 'yes' | 'no' | 'back' | 'seen';

export interface ReviewCard {
  ref: string;
  /** -1 for a file that was picked in the list and had no card. */
  pos: number;
  /** Where the computer had put it. */
  basePos: number;
  answer: ReviewAnswer;
  /** How long it was looked at, from 0 to 3. */
  dwell: number;
  viewed: boolean;
  /** The answer took a second step. */
  guarded: boolean;
}

/** Nobody goes through more of them. */
export const REVIEW_CARDS_MAX = 60;

const MODES: readonly unknown[] = ['review', 'list'] satisfies ReviewLog['mode'][];
const ENDS: readonly unknown[] = ['yes', 'decline', 'list', 'closed'] satisfies ReviewEnd[];
const ANSWERS: readonly unknown[] = ['yes', 'no', 'back', 'seen'] satisfies ReviewAnswer[];

/** A copy that holds nothing else. Null when anything in it is wrong: half a review says something that nobody has said. */
export function cleanReviewLog(given: unknown): ReviewLog | null {
  const { targetId, rev, mode, end, cards } = Object(given) as ReviewLog;
  const isWhole = isId(targetId) && isWithin(rev, 0, 1_000_000) && MODES.includes(mode) && ENDS.includes(end);
  if (!isWhole || !Array.isArray(cards) || cards.length > REVIEW_CARDS_MAX) return null;
  const clean = cards.flatMap((card) => cleanCard(card) ?? []);
  const isOnce = new Set(clean.map(({ ref }) => ref)).size === cards.length;
  if (!isOnce || clean.filter(({ answer }) => answer === 'yes').length > 1) return null;
  return { targetId, rev, mode, end, cards: clean };
}

function cleanCard(given: unknown): ReviewCard | null {
  const { ref, pos, basePos, answer, dwell, viewed, guarded } = Object(given) as ReviewCard;
  const isPlaced = isWithin(pos, -1, 999) && isWithin(basePos, 0, 999) && isWithin(dwell, 0, 3);
  const isSaid = ANSWERS.includes(answer) && typeof viewed === 'boolean' && typeof guarded === 'boolean';
  return isId(ref) && isPlaced && isSaid ? { ref, pos, basePos, answer, dwell, viewed, guarded } : null;
}

function isWithin(value: unknown, least: number, most: number): boolean {
  return Number.isInteger(value) && Number(value) >= least && Number(value) <= most;
}
