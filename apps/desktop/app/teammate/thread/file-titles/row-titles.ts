// What the rows of an offer are called. Their files' own names always stand beside it.
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { friendlyTitle, periodLabel } from './friendly-title.ts';

export interface TitleWords {
  t: Translate;
  locale: string;
  /** Whether names are read. */
  parse: boolean;
}

/** "Parking agreement 2023" says more than its kind; "LEASE_2024-03_v2" says less. */
function isWritten(name: string): boolean {
  return /\s/.test(name) && !name.includes('_');
}

/** By ref: the kind and time of a file that nobody has named for people, if no other row is called so; or its own name. */
export function rowTitles(
  rows: readonly OfferCandidate[],
  { t, locale, parse }: TitleWords,
): ReadonlyMap<string, string> {
  const named = rows.map((row) => {
    const { familyKey, period, bare } = friendlyTitle(row, { parse });
    const label = familyKey && !isWritten(bare) && periodLabel(period, locale);
    const words = label ? t('teammate.thread.titleFor', { kind: t(familyKey), period: label }) : null;
    return { ref: row.ref, bare, words };
  });
  const shared = Map.groupBy(named, ({ words }) => words);
  return new Map(
    named.map(({ ref, bare, words }) => [ref, words && shared.get(words)!.length === 1 ? words : bare]),
  );
}
