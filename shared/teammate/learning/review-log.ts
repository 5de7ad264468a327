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
