import type { TimeReading } from './time-reading.ts';

/** A measurable property that an ask bounds: seconds, pages or bytes. */
export interface ClosedFilter {
  key: 'duration' | 'pages' | 'size';
  op: 'gt' | 'lt' | 'near';
  value: number;
}

export interface MoneyFilter {
  op: 'gt' | 'lt' | 'near';
  value: number;
}

export interface SortOrder {
  by: 'date' | 'size' | 'pixels' | 'duration' | 'pages' | 'amount';
  dir: 'asc' | 'desc';
}

/** Which of several matching files is meant. */
export interface OrderRecord {
  sort: SortOrder | null;
  /** "The one before the latest"; counted from the newest, or from the state that `anchor` names. */
  stepBack: { anchor: string | null } | null;
  /** "The last 3" */
  count: number | null;
  /** The ask without its order words. */
  rest: string;
}

/** What an ask narrows its search by. */
export interface ConstraintReading {
  /** Something below was read. */
  any: boolean;
  /** The ask without the words of its constraints. */
  keywords: string;
  /** The folded words that were taken out. */
  consumed: string[];
  kinds: string[];
  when: TimeReading[];
  filters: ClosedFilter[];
  money: MoneyFilter[];
  /** What is left out, a group of folded words each. */
  not: string[][];
  device: string | null;
  /** The app through which it came, or "sent". */
  via: string | null;
  count: number | null;
}

/** One ask, read whole. */
export interface AskReading {
  order: OrderRecord;
  constraints: ConstraintReading;
  /** What is searched for, once the constraints are taken out. */
  content: string;
  genre: string | null;
  /** Kin roles, where the ask is about nothing but people. */
  people: string[] | null;
  last: 'strong' | 'soft' | null;
  many: boolean;
  value: boolean;
  /** The times that may be those of which a document speaks. */
  softWindows: TimeReading[];
}
