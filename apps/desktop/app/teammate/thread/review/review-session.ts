// How a person goes through the files that were offered for one ask, card by card: where they are, what they said to each, and
// how long they looked. Cards are known by an id that stays the file's own when the offer changes.
import type { ReviewAnswer, ReviewCard, ReviewEnd, ReviewLog } from '#shared/teammate/learning/review-log.ts';
import { STACK_MAX } from './review-stack.ts';

export interface CardRecord {
  /** "back": a yes that was taken back, or followed by another one. */
  answer: 'yes' | 'no' | 'back';
  /** On the screen, all times together. */
  ms: number;
  /** The file was opened meanwhile. */
  viewed: boolean;
  /** A yes took the second step. */
  guarded: boolean;
}

/** By card, its place in the computer's whole list. */
export type BaseOrder = ReadonlyMap<string, number>;

/** Looked at for less than so many seconds. */
const DWELL_S = [1, 4, 15];

/** What is gone through. */
export interface Cards {
  /** The offer's revision. */
  rev: number;
  stack: readonly string[];
  base: BaseOrder;
}

export class ReviewSession {
  readonly target: string;
  rev: number;
  stack: readonly string[];
  base: BaseOrder;
  /** The stack's length when there is no card left. */
  at = 0;
  readonly recs = new Map<string, CardRecord>();
  /** The person went on to the full list, and answers there. */
  reviewed = false;
  /** Its log was taken: nothing more is logged. */
  closed = false;
  /** The answer to a look again that was taken in last. */
  answered: string | null = null;
  private readonly pending = new Map<string, number>();
  private readonly viewedNow = new Set<string>();
  private shown: { card: string; at: number } | null = null;

  constructor(target: string, { rev, stack, base }: Cards) {
    this.target = target;
    this.rev = rev;
    this.stack = stack;
    this.base = base;
  }

  get current(): string | null {
    return this.stack[this.at] ?? null;
  }

  /** The current card is on the screen from now on. */
  show(now: number): void {
    const card = this.current;
    if (card === (this.shown?.card ?? null)) return;
    this.pause(now);
    this.viewedNow.clear();
    this.shown = card === null ? null : { card, at: now };
  }

  age(now: number): number {
    return this.shown ? now - this.shown.at : 0;
  }

  view(): void {
    if (this.shown) this.viewedNow.add(this.shown.card);
  }

  /** The card leaves the screen. */
  pause(now: number): void {
    if (!this.shown) return;
    const { card, at } = this.shown;
    const ms = Math.max(0, now - at);
    const record = this.recs.get(card);
    if (record) record.ms += ms;
    else this.pending.set(card, (this.pending.get(card) ?? 0) + ms);
    this.shown = null;
  }

  /** Gives the answered card; null when there is none. A yes stays on its card until the file has gone. */
  answer(answer: 'yes' | 'no', now: number, guarded = false): string | null {
    const card = this.current;
    if (card === null) return null;
    this.pause(now);
    const before = this.recs.get(card);
    const ms = (before?.ms ?? 0) + (this.pending.get(card) ?? 0);
    this.pending.delete(card);
    if (answer === 'yes') this.takeBackYes();
    this.recs.set(card, {
      answer,
      ms,
      viewed: this.viewedNow.has(card) || (before?.viewed ?? false),
      guarded: guarded || (before?.guarded ?? false),
    });
    if (answer === 'no') this.at += 1;
    return card;
  }

  /** To the card before; false on the first one. */
  back(now: number): boolean {
    if (this.at === 0) return false;
    this.pause(now);
    this.at -= 1;
    return true;
  }

  /** Shows that card next, also one that had no place in the stack. */
  goTo(card: string, now: number): void {
    this.pause(now);
    if (!this.stack.includes(card)) this.stack = this.stack.toSpliced(this.at, 0, card);
    this.at = this.stack.indexOf(card);
  }

  /** The file of that card didn't go. */
  undoYes(card: string): void {
    const record = this.recs.get(card);
    if (record?.answer === 'yes') record.answer = 'back';
  }

  /** The computer has looked again: another review begins. */
  restart(cards: Cards): void {
    Object.assign(this, { ...cards, at: 0, reviewed: false, closed: false, shown: null });
    for (const kept of [this.recs, this.pending, this.viewedNow]) kept.clear();
  }

  /** The offer is another one: what was answered and the card on the screen stay as long as they are offered, new ones come last. */
  follow({ rev, stack, base }: Cards): void {
    const isThere = (card: string): boolean => base.has(card);
    const done = this.stack.slice(0, this.at).filter(isThere);
    const left = this.stack.slice(this.at).filter(isThere);
    const fresh = stack.filter((card) => !this.stack.includes(card));
    Object.assign(this, {
      rev,
      base,
      stack: [...done, ...left, ...fresh].slice(0, Math.max(STACK_MAX, done.length)),
      at: done.length,
    });
  }

  /** `yes`: the card whose file went; it may have been picked in the list. */
  toLog(end: ReviewEnd, yes: string | null, now: number): ReviewLog {
    this.pause(now);
    const cards = this.stack.flatMap((card, pos): ReviewCard[] => {
      const { answer, ms, ...more } = this.recs.get(card) ?? this.lookedAt(card);
      const told = card === yes ? 'yes' : answer === 'yes' ? 'back' : answer;
      return told ? [{ ...this.placed(card, pos), answer: told, dwell: dwellOf(ms), ...more }] : [];
    });
    if (yes !== null && !this.stack.includes(yes)) {
      cards.push({ ...this.placed(yes, -1), answer: 'yes', dwell: 0, viewed: false, guarded: false });
    }
    return { targetId: this.target, rev: this.rev, mode: this.reviewed ? 'list' : 'review', end, cards };
  }

  private lookedAt(card: string): {
    answer: ReviewAnswer | null;
    ms: number;
    viewed: boolean;
    guarded: boolean;
  } {
    const ms = this.pending.get(card);
    return {
      answer: ms === undefined ? null : 'seen',
      ms: ms ?? 0,
      viewed: this.viewedNow.has(card),
      guarded: false,
    };
  }

  private placed(ref: string, pos: number): Pick<ReviewCard, 'ref' | 'pos' | 'basePos'> {
    return { ref, pos, basePos: this.base.get(ref) ?? 0 };
  }

  /** One yes stands at a time. */
  private takeBackYes(): void {
    for (const record of this.recs.values()) if (record.answer === 'yes') record.answer = 'back';
  }
}

/** By target, for as long as the page lives. */
const sessions = new Map<string, ReviewSession>();

export function peekReviewSession(target: string): ReviewSession | null {
  return sessions.get(target) ?? null;
}

/** Begins one with what `first` gives, unless there is one. */
export function reviewSession(target: string, first: () => Cards): ReviewSession {
  const session = sessions.get(target) ?? new ReviewSession(target, first());
  sessions.set(target, session);
  return session;
}

/** Computers learn how long something was looked at, not the time itself. */
function dwellOf(ms: number): number {
  const at = DWELL_S.findIndex((seconds) => ms < seconds * 1000);
  return at < 0 ? DWELL_S.length : at;
}
