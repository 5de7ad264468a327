// What the search of a computer has understood of its person's files, as it tells the first box: a card for each, how far it
// is, and the best match for what they typed.

export type FirstBoxCard = PrivateCard | UnderstoodCard;

/** Nothing of the file is shown. */
export interface PrivateCard {
  id: string;
  kind: CardKind;
  private: true;
}

export interface UnderstoodCard {
  id: string;
  name: string;
  folder: string;
  kind: CardKind;
  /** What was understood of it; without it, its content. */
  why?: 'content' | 'image-text' | 'shows';
  /** One line of that. */
  seen: string;
  private?: undefined;
}

export type CardKind = 'doc' | 'picture' | 'video';

export interface FirstBoxHit {
  /** By which its pictures are asked for. */
  ref: string;
  card: FirstBoxCard;
  why: FirstBoxReason[];
  /** Seconds into a video. */
  atS?: number;
  snippet: string;
  /** Where the words of the ask stand in the snippet. */
  spans: [start: number, end: number][];
}

export type FirstBoxReason = 'name' | 'content' | 'image-text' | 'shows' | 'said' | 'heard';

export interface DeckNews {
  /** New ones, and those that changed. */
  cards: readonly FirstBoxCard[];
  gone: readonly string[];
}

/** The member `understood` of a computer's own search. */
export interface UnderstoodMine {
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
