// A search in a text that goes on while the person types: what is found, and which of it is looked at now.
import { type RefObject, useEffect, useImperativeHandle, useMemo, useState } from 'react';
import { fold } from './find-fold.ts';
import { type Found, type FoundRange, findIn } from './find-in.ts';

/** What the find bar shows. */
export interface FindReport {
  /** The text to search is there. */
  ready: boolean;
  total: number;
  /** The one that is looked at, from 0; -1 for none. */
  cur: number;
  /** There are more than are counted. */
  more: boolean;
  /** Hits as lines to pick from, from finders that have them. */
  lines: readonly unknown[] | null;
  /** Only a part of the file was searched. */
  partial: boolean;
  /** The file has no words. */
  empty: boolean;
  source?: string;
}

/** For a file without words. */
export const NO_WORDS: FindReport = {
  ready: true,
  total: 0,
  cur: -1,
  more: false,
  lines: null,
  partial: false,
  empty: true,
};

/** How the find bar goes through the hits. */
export interface FindSteps {
  /** Behind the last comes the first. */
  step(by: 1 | -1): void;
  go(index: number): void;
}

/** Holds nothing while no finder is shown. */
export type FindController = RefObject<FindSteps | null>;

export interface FindOptions {
  /** The place among the hits where to begin. */
  first?(ranges: readonly FoundRange[]): number;
  onMove?(index: number, range: FoundRange): void;
}

const NOTHING: Found = { ranges: [], mode: 'none', more: false };

export function useFind(
  text: string | null,
  query: string,
  controller: FindController,
  { first, onMove }: FindOptions = {},
): { ranges: readonly FoundRange[]; more: boolean; cur: number; ready: boolean } {
  const isAsked = query.trim() !== '';
  // It lives as long as somebody searches.
  const folded = useMemo(() => (isAsked && text !== null ? fold(text) : null), [isAsked, text]);
  const found = useMemo(() => (folded ? findIn(folded, query) : NOTHING), [folded, query]);
  const { ranges, more } = found;
  const last = ranges.length - 1;
  // biome-ignore lint/correctness/useExhaustiveDependencies: where a search begins is chosen once, with its result.
  const begin = useMemo(() => Math.max(0, first?.(ranges) ?? 0), [ranges]);
  const [moved, setMoved] = useState({ found, to: begin });
  const cur = Math.min(moved.found === found ? moved.to : begin, last);

  useImperativeHandle(controller, () => {
    const go = (index: number): void => {
      if (last < 0) return;
      const to = Math.min(Math.max(0, index), last);
      setMoved({ found, to });
      onMove?.(to, ranges[to]!);
    };
    return { go, step: (by) => go((cur + by + ranges.length) % ranges.length) };
  });
  return { ranges, more, cur, ready: text !== null };
}

export function useReport(report: (state: FindReport) => void, state: FindReport): void {
  const { ready, total, cur, more, empty, partial, source, lines } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: these are all that the state holds.
  useEffect(() => report(state), [ready, total, cur, more, empty, partial, source, lines]);
}
