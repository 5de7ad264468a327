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
  /** How often the first file was the right one. */
  firstRight: Share;
  /** How often it would have been if nothing had been learned. */
  firstRightBase: Share;
  /** How often the person has said that it was wrong. */
  wrongs: number;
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

export interface Share {
  right: number;
  of: number;
}

/** Whose asks they are; the person's own wherever it names nobody else. */
export function scopeWho(scope: string): { kind: 'person' | 'firm'; id: string } | { kind: 'self'; id: null } {
  const [, kind, id] = /^(person|firm):([\w-]{1,64})$/.exec(scope) ?? [];
  return kind && id ? { kind: kind as 'person' | 'firm', id } : { kind: 'self', id: null };
}
