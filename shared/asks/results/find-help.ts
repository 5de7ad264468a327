// A question that narrows a long answer: "At the beach or in the city?" It is worth asking when the rows look alike by
// name, and is about whatever parts them best.

import type { FindRow } from '../records/find-row.ts';
import { readWhen } from '../time/read-when.ts';
import { askTokens } from '../time/tokens.ts';
import { type Facet, facetValue } from './facets.ts';
import { askKinds, kindOf } from './row-kinds.ts';

export interface FindHelpOption {
  /** The value of the facet. */
  id: string;
  /** The text's key: the facet, a full stop and the value. */
  key?: string;
  /** A place has a name instead. */
  label?: string;
  /** All rows with the value. */
  refs: string[];
}

export interface FindHelpQuestion {
  facet: Facet;
  /** "derived" for questions that are made here; a search may ask its own. */
  source: 'derived' | 'engine';
  /** The rows to show beside the question. */
  refs: string[];
  options: FindHelpOption[];
}

export const FIND_HELP_TILES = 6;
export const FIND_HELP_POOL = 40;
export const FIND_HELP_MAX_OPTIONS = 4;
export const MIN_SCORE = 0.2;
const LEAST_ROWS = 3;

/** How easily people can answer. */
export const EASE: Readonly<Record<Facet, number>> = {
  kind: 1,
  scene: 0.9,
  people: 0.9,
  screen: 0.8,
  place: 0.8,
  when: 0.7,
  whose: 0.5,
};
export const ORDER: readonly Facet[] = ['kind', 'scene', 'people', 'screen', 'place', 'when', 'whose'];
export const FACET_ORDER: Partial<Record<Facet, readonly string[]>> = {
  kind: ['photo', 'video', 'screenshot', 'doc'],
  people: ['none', 'one', 'two', 'group'],
  when: ['week', 'month', 'year', 'older'],
};

export function findHelpWanted(rows: readonly FindRow[]): boolean {
  const [first, second] = rows;
  if (rows.length < LEAST_ROWS || first!.confirmed) return false;
  if (rows.slice(0, FIND_HELP_TILES).filter(isVisual).length < LEAST_ROWS) return false;
  return !(nameTerms(first!) >= 2 && nameTerms(second!) < 2);
}

export function deriveFindHelp(
  rows: readonly FindRow[],
  { now, ask, answered = [] }: { now: number; ask: string; answered?: readonly Facet[] },
): FindHelpQuestion | null {
  const pool = rows.slice(0, FIND_HELP_POOL);
  if (pool.length < LEAST_ROWS) return null;
  const settled = new Set([...askAnswers(ask, now), ...answered]);
  let best: { facet: Facet; score: number; values: string[] } | undefined;
  for (const facet of ORDER) {
    if (settled.has(facet)) continue;
    const counts = new Map<string, number>();
    for (const row of pool) {
      const value = facetValue(row, facet, now);
      if (value !== null) counts.set(value, (counts.get(value) ?? 0) + 1);
    }
    const kept = [...counts].sort((a, b) => b[1] - a[1]).slice(0, FIND_HELP_MAX_OPTIONS);
    const score =
      EASE[facet] *
      facetScore(
        kept.map(([, count]) => count),
        pool.length,
      );
    if (score >= MIN_SCORE && score > (best?.score ?? 0) + 1e-9) {
      best = { facet, score, values: kept.map(([value]) => value) };
    }
  }
  return best ? questionFor(best.facet, best.values, rows, pool, now) : null;
}

function questionFor(
  facet: Facet,
  values: readonly string[],
  rows: readonly FindRow[],
  pool: readonly FindRow[],
  now: number,
): FindHelpQuestion {
  const order = FACET_ORDER[facet];
  const ordered = values.toSorted((a, b) => {
    if (order) return order.indexOf(a) - order.indexOf(b);
    return facet === 'place' ? a.localeCompare(b) : 0;
  });
  const tiles = new Set(ordered.map((value) => pool.find((row) => facetValue(row, facet, now) === value)!));
  for (const row of pool) {
    if (tiles.size >= FIND_HELP_TILES) break;
    tiles.add(row);
  }
  return {
    facet,
    source: 'derived',
    refs: pool.filter((row) => tiles.has(row)).map(({ ref }) => ref),
    options: ordered.map((value) => ({
      id: value,
      ...(facet === 'place' ? { label: value } : { key: `${facet}.${value}` }),
      refs: rows.filter((row) => facetValue(row, facet, now) === value).map(({ ref }) => ref),
    })),
  };
}

/** The share of rows that an answer sets aside, on average; those without a value stay. */
export function facetScore(counts: readonly number[], total: number): number {
  if (counts.length < 2) return 0;
  const rest = total - counts.reduce((sum, count) => sum + count, 0);
  return counts.reduce((sum, count) => sum + (count / total) * (1 - (count + rest) / total), 0);
}

const SAYS: readonly [Facet, RegExp][] = [
  [
    'scene',
    /(?<!\p{L})(?:beach|sea|mountains?|forest|park|garden|city|street|home|house|kitchen|restaurant|food|cake|dogs?|cats?|biển|núi|phố|nhà|chó|mèo)(?!\p{L})/iu,
  ],
  [
    'people',
    /(?<!\p{L})(?:selfies?|portraits?|group|family|friends|alone|everyone|people|gia\s{1,3}đình|bạn\s{1,3}bè|một\s{1,3}mình)(?!\p{L})/iu,
  ],
  [
    'screen',
    /(?<!\p{L})(?:code|chat|messages?|website|web\s{1,3}page|design|spreadsheet|figma|tin\s{1,3}nhắn)(?!\p{L})/iu,
  ],
  ['place', /(?<!\p{L})(?:in|at|from|near|ở|tại)\s{1,3}\p{Lu}\p{Ll}/u],
  ['whose', /(?<!\p{L})(?:my|mine|our|của\s{1,3}(?:tôi|mình))(?!\p{L})/iu],
];

/** What needn't be asked, for the ask has said it. */
export function askAnswers(typed: string, now: number): Facet[] {
  const ask = typed.slice(0, 300).normalize('NFC');
  const answers = SAYS.filter(([, re]) => re.test(ask)).map(([facet]) => facet);
  const kinds = askKinds(ask);
  // "Images" may be photos or screenshots.
  if (kinds?.length === 1) answers.push('kind');
  if (readWhen(askTokens(ask), { now }).when.length > 0) answers.push('when');
  return answers;
}

export function isVisual(row: FindRow): boolean {
  const kind = kindOf(row);
  return kind !== null && kind !== 'doc';
}

function nameTerms({ why = [] }: FindRow): number {
  return why.find(({ k }) => k === 'name')?.terms?.length ?? 0;
}
