import type { DateRange } from './date-range.ts';

/** The first, cheap reading of a file request. */
export interface RequestReading {
  /** The words that name the thing itself, without kinds, times and fillers. */
  query: string;
  kinds: string[];
  years: number[];
  wantsLatest: boolean;
  /** File names and codes as typed. */
  names: string[];
  lang: 'en' | 'vi' | 'und';
}

/** What a request wants: one file, several, or a value out of one. */
export type RequestShape = 'file' | 'set' | 'field';

export interface RequestReadingV2 extends RequestReading {
  shape: RequestShape;
  /** The things that a list asks for; two or more. */
  items?: string[];
  wantsAll?: true;
  dateRange?: DateRange;
  /** The document family that is named first. */
  family?: string;
}

/** A month or quarter that is named in a text. */
export interface PeriodMention {
  start: number;
  end: number;
  kind: 'month' | 'quarter';
  /** The month from 1 to 12, or the quarter from 1 to 4. */
  value: number;
  /** Only where it was written together with the period. */
  year?: number;
}
