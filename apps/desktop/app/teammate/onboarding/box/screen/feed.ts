// What the search engine of this computer tells the first box: which files it has understood, how far it is, and what
// matches the typed words.
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { CardKind, DeckNews, FirstBoxHit } from '../deck.ts';

export interface UnderstoodFeed {
  /** What is new after that cursor, at most 40 cards at a time. */
  since(cursor: number): Promise<FeedAnswer>;
  match(text: string, seq: number): Promise<FeedMatch>;
}

export interface FeedAnswer extends DeckNews {
  /** Another one than before: the engine has begun anew. */
  epoch?: string | number;
  cursor: number;
  /** How many cards it has now. */
  total: number;
  reading?: BoxReading;
  /** When the box was opened, in ms since 1970. */
  openedAt?: number | null;
}

export interface FeedMatch {
  seq: number;
  /** The matching cards of the deck. */
  ids: readonly string[];
  found: number;
  /** There are more than those. */
  more: boolean;
  ms: number;
  top: FirstBoxHit | null;
}

export interface BoxReading extends Record<CardKind, { read: number; total: number }> {
  /** How many files are to be read. */
  named: number;
  /** What is being read now; null once all is read. */
  phase: CardKind | null;
  paused?: PauseReason | null;
  access?: {
    /** The system asks the person about this place. */
    asking: ReadPlace | null;
    denied: readonly ReadPlace[];
  };
}

export type PauseReason = 'battery' | 'busy';

export interface ReadPlace {
  state: string;
  place: string;
  name: string;
}

export interface BoxMine extends Pick<MineHost, 'thumbnail' | 'picture' | 'frameTimes'> {
  understood: UnderstoodFeed;
}

/** Null where this computer's search tells no first box anything: then there is none to offer. */
export function boxMine(mine: MineHost | null | undefined): BoxMine | null {
  const feed = mine?.understood as Partial<UnderstoodFeed> | undefined;
  return typeof feed?.since === 'function' && typeof feed.match === 'function' ? (mine as BoxMine) : null;
}
