// What was learned of the person's own searches, as figures to be shown.
import type { SearchLearnSummary } from '#shared/teammate/learning/search-events.ts';

/** By what a found file can be told from others. */
export const SEARCH_FEATURE_KEYS = [
  'name-words',
  'content-words',
  'meaning-only',
  'looks-like',
  'words-in-picture',
  'kind-asked',
  'year-or-day',
  'newest-version',
  'older-version',
  'recent',
  'is-picture',
  'folder-words',
] as const;

export interface StatRow {
  key: string;
  value: number;
  percent?: true;
  /** It isn't as it should be. */
  wrong?: true;
}

export interface SearchLearnView {
  rows: StatRow[];
  /** How often the first file would have been the right one without learning, in percent. */
  base: number | null;
  /** What may be given to others in a year. */
  budget: { used: number; max: number; frac: number };
  features: string[];
}

/** Of a program that may know less than this one. */
type Known = Partial<Omit<SearchLearnSummary, 'contribute'>> & {
  contribute?: Partial<SearchLearnSummary['contribute']>;
};

const PER_YEAR = 12;

export function searchLearnView(summary: Known | null): SearchLearnView {
  const { sentThisYear: used = 0, perYear: max = PER_YEAR } = summary?.contribute ?? {};
  const budget = { used, max, frac: max > 0 ? Math.min(1, used / max) : 0 };
  const features = [...SEARCH_FEATURE_KEYS];
  if (!summary?.labelled) return { rows: [], base: null, budget, features };
  const first = percentOf(summary.firstRight);
  const rows: StatRow[] = [
    { key: 'sessions', value: summary.labelled },
    { key: 'remembered', value: summary.remembered ?? 0 },
  ];
  if (first !== null) rows.push({ key: 'rightFirst', value: first, percent: true });
  return { rows, base: percentOf(summary.firstRightBase), budget, features };
}

/** Null when there is nothing to count. */
export function percentOf(share: SearchLearnSummary['firstRight'] | undefined): number | null {
  return share?.of ? Math.round((share.right / share.of) * 100) : null;
}
