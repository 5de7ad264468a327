// What the first box shows of a person's files: a card for each, and the best match for what they typed.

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
  card: FirstBoxCard;
  why: FirstBoxReason[];
  /** Seconds into a video. */
  atS?: number;
  snippet: string;
  /** Where the words of the ask stand in the snippet. */
  spans: [start: number, end: number][];
}

export type FirstBoxReason = 'name' | 'content' | 'image-text' | 'shows' | 'said' | 'heard';
