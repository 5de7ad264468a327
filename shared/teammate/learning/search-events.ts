// What a search of one's own files tells the computer's own program, so that the same words find the right file sooner.
import type { Share } from './learned.ts';

export type SearchLearnEvent =
  | { type: 'act'; act: string; seq: number; ref: string; rank: number }
  | { type: 'act-set'; act: string; seq: number; items: RankedRef[] }
  /** The file was looked at for so long; 0 when nothing of it came up. */
  | { type: 'preview-end'; seq: number; ref: string; dwellMs: number }
  | { type: 'end'; how: SearchEnd };

/** The line was emptied, or the panel went away. */
export type SearchEnd = 'cleared' | 'closed';

export interface RankedRef {
  ref: string;
  /** Its place in the answer, from 0. */
  rank: number;
}

export interface SearchLearnSummary {
  /** Searches after which a file was chosen. */
  labelled: number;
  remembered: number;
  /** How often the first file was the right one. */
  firstRight: Share;
  /** How often it would have been if nothing had been learned. */
  firstRightBase: Share;
  contribute: { on: boolean; sentThisYear: number; perYear: number };
}
