// What a computer has learned of how its person answers asks, as the area "learn" tells it. Words of asks aren't kept there.
import type { ReviewLog } from './review-log.ts';

export interface LearnVerbs {
  summary(): LearnSummary | null;
  /** All is forgotten. */
  reset(): boolean;
  /** Of a paused scope. */
  resume(of: { scope: string }): boolean;
  /** What had been learned was wrong for this ask. */
  wrong(of: { targetId: string; how?: string }): boolean;
  review(of: { review: ReviewLog }): boolean;
}

export interface LearnSummary {
  /** Whose asks nothing is learned for now: "person:ID", "firm:ID" or "self". */
  paused: { scope: string; since: string }[];
  reviews: number;
  /** How often the first file was the right one, */
  firstRight: Share;
  /** and would have been if nothing had been learned. */
  firstRightBase: Share;
  /** What was learned from last, the newest first. Each of them can be said to have been wrong. */
  choices: LearnedChoice[];
}

export interface LearnedChoice {
  targetId: string;
  /** The file that went. */
  name: string;
  scope: string;
  at: string;
}

/** Whose asks they are. Null for whatever is no scope. */
export function scopeWho(scope: string): { kind: 'person' | 'firm' | 'self'; id: string | null } | null {
  const [, kind, id] = /^(person|firm):([\w-]{1,64})$/.exec(scope) ?? [];
  if (kind && id) return { kind: kind as 'person' | 'firm', id };
  return scope === 'self' ? { kind: 'self', id: null } : null;
}

export interface Share {
  right: number;
  of: number;
}
