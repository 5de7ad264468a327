import type { AskToken } from './ask-token.ts';

// Points in time are wall-clock values: the asker's local date and time, written as milliseconds since the epoch as if
// it were UTC. Windows contain their `from` and end just before their `to`.

export type TimeKind =
  'day' | 'week' | 'month' | 'quarter' | 'season' | 'year' | 'range' | 'relative' | 'recent' | 'holiday';

/** One date that an ask or a document mentions. */
export interface TimeReading {
  kind: TimeKind;
  /** The tokens it was said with; the end is excluded. */
  span: [start: number, end: number];
  /** Absent where months are named without a year. May be the open start of time, as `to` may be its open end. */
  from?: number;
  to?: number;
  /** Months from 1 to 12 that were named without a year. */
  months?: number[];
  /** Days outside the window within which a date still counts for something. */
  margin: number;
  bound?: 'between' | 'before' | 'after';
  /** The year wasn't said: it was filled in, or any year will do. */
  free?: true;
  /** It rests on a weak cue, such as a bare month word that may be a name. */
  soft?: true;
  /** "Around", "or so" or the like stands beside it. */
  approx?: true;
  /** Holidays only: when it falls in a given year. */
  inYear?: (year: number) => [from: number, to: number] | null;
  /** The event to which the day is anchored, as said. */
  anchor?: string;
}

/** What the reader of one kind of time phrase answers: how many tokens it covers, and what they mean. */
export interface TimeAnswer {
  len: number;
  w: Omit<TimeReading, 'span'>;
}

export interface WhenOptions {
  /** The present instant. */
  now: number;
  /** The asker's offset from UTC in minutes, east positive; this device's own where it is left out. */
  tzMin?: number;
  /** Read more loosely, for dates that documents talk about. */
  soft?: boolean;
}

/** All dates that an ask mentions, in its order. */
export interface WhenReading {
  when: TimeReading[];
  /** Occasions without a date of their own, such as somebody's birthday. */
  personal: string[];
  personalSpans: [start: number, end: number][];
  /** The reader declined to read the ask's time words. */
  refused: boolean;
}

/** What the readers of time phrases share during one ask. */
export interface TimeContext {
  /** The ask's canonical tokens. */
  t: readonly AskToken[];
  today: { y: number; m: number; d: number; ms: number };
  /** 0 is Sunday. */
  weekStart: number;
  /** The locales of the ask, worked out when somebody needs them. */
  langs: () => readonly string[];
}
