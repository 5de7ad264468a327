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

/** By ref: the kind and time, where a name says both and no other row is called so; otherwise the name without its ending. */
export function rowTitles(
  rows: readonly OfferCandidate[],
  { t, locale, parse }: TitleWords,
): ReadonlyMap<string, string> {
  const named = rows.map((row) => {
    const { familyKey, period, bare } = friendlyTitle(row, { parse });
    const label = familyKey && periodLabel(period, locale);
    const words = label ? t('teammate.thread.titleFor', { kind: t(familyKey), period: label }) : null;
    return { ref: row.ref, bare, words };
  });
  const shared = Map.groupBy(named, ({ words }) => words);
  return new Map(
    named.map(({ ref, bare, words }) => [ref, words && shared.get(words)!.length === 1 ? words : bare]),
  );
}
