/** How somebody went through the files that were offered to them: positions and answers, no names. */
export interface ReviewLog {
  targetId: string;
  /** Of the offer that was reviewed. */
  rev: number;
  /** Card by card, or in a list. */
  mode: 'review' | 'list';
  end: string;
  cards: ReviewCard[];
}

export interface ReviewCard {
  ref: string;
  pos: number;
  /** Where the computer had put it. */
  basePos: number;
  answer: string;
  /** How long it was looked at, from 0 to 3. */
  dwell: number;
  viewed: boolean;
  /** The answer took a second step. */
  guarded: boolean;
}
