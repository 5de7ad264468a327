// How people take the AI's offers while they edit a page.
import { PAGE_KINDS, type PageEditingStats, PE_SOURCES } from '#shared/service/admin/analytics/page-editing.ts';
import { censusKey } from '#shared/telemetry/editor-ai.ts';
import type { AiCall } from '../../history/events.ts';
import type { OfferCount } from '../../history/product-events.ts';
import { byCountry, inRange, median } from '../measures/counted.ts';
import { dollarsOf, microsOf } from '../measures/money.ts';
import type { Question } from '../measures/question.ts';
import { smallCallsIn } from '../measures/small-calls.ts';

/** The names by which each feature asks the AI. */
const CALLS = { autocomplete: 'autocomplete.', page_intel: 'page-intelligence.' };

export function pageEditing(question: Question, query: URLSearchParams): PageEditingStats {
  // An unknown source is read as `everyone`, and an unknown kind as no choice of kind.
  const source = PE_SOURCES.find((one) => one === query.get('source')) ?? 'everyone';
  const kind = PAGE_KINDS.find((one) => one === query.get('kind'));
  // Takes the question as a parameter because the list of countries needs the offers of
  // `anywhere`, not just those of the chosen country.
  const offersOf = (asked: Question): OfferCount[] =>
    inRange(asked, asked.history.offers).filter(({ isSampled }) => source === 'everyone' || isSampled);
  const offers = offersOf(question);
  // For `everyone` all offers go under `unknown`, so `pages` has one row at most, and `isMeant`
  // ignores the chosen kind, which would otherwise match nothing.
  const kindOf = ({ pageKind }: OfferCount): string => (source === 'everyone' ? 'unknown' : pageKind);
  const isMeant = (offer: OfferCount): boolean => !kind || source === 'everyone' || kindOf(offer) === kind;
  // The chosen kind narrows `countries` and `totals` but not `pages`, which goes on listing every
  // kind that had offers. `calls` knows nothing of sources and is filled for `everyone` alone.
  return {
    window: question.window,
    countries: byCountry(
      offersOf(question.anywhere).filter((offer) => isOffered(offer) && isMeant(offer)),
      (rows) => ({ count: sumOf(rows) }),
    ).sort((a, b) => b.count - a.count),
    source,
    totals: [...Map.groupBy(offers.filter(isMeant), censusKey).values()].map((rows) => {
      // A group has at least one row, and its first one lends the names to the whole group.
      const { feature, part, sub, action } = rows[0]!;
      return { feature, part, sub, action, n: sumOf(rows) };
    }),
    pages: [...Map.groupBy(offers.filter(isOffered), kindOf)].map(([pageKind, rows]) => ({
      kind: pageKind,
      n: sumOf(rows),
    })),
    calls: source === 'everyone' ? callsIn(question) : {},
  };
}

/** Whatever has become of it. */
const isOffered = ({ action }: OfferCount): boolean => action === 'shown' || action === 'listed';

/**
 * Each row stands for `n` events, so rows must be summed and not counted.
 */
const sumOf = (rows: readonly { n: number }[]): number => rows.reduce((sum, { n }) => sum + n, 0);

function callsIn(question: Question): PageEditingStats['calls'] {
  return Object.fromEntries(
    Object.entries(CALLS).map(([feature, name]) => [feature, figuresOf(smallCallsIn(question, name))]),
  );
}

/**
 * The median time is taken from successful calls only, while the cost includes the failed ones.
 * Costs are added as whole millionths: 0.0012 and 0.0003 dollars become 1200 + 300 = 1500, which
 * is turned back into 0.0015 at the end.
 */
function figuresOf(calls: readonly AiCall[]): PageEditingStats['calls'][string] {
  const answered = calls.filter(({ outcome }) => outcome === 'success');
  return {
    calls: calls.length,
    failed: calls.length - answered.length,
    p50Ms: median(answered.map(({ ms }) => ms)),
    costUsd: dollarsOf(calls.reduce((sum, { costUsd }) => sum + microsOf(costUsd), 0)),
  };
}
