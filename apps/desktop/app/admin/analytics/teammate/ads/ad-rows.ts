// What each ad has brought, step by step, and in which order the ads stand.
import type { TeammateAds } from '#shared/service/admin/analytics/teammate-ads.ts';
import { fmtInt, roundHalfUp } from '../../sheet/numbers.ts';
import { pct } from '../../sheet/rates.ts';

export type AdRow = TeammateAds['ads'][number];

export const AD_SORTS = ['qualified', 'signups', 'landings', 'returned', 'cost'] as const;
export type AdSort = (typeof AD_SORTS)[number];

/** The ad's own name, which is none of a person's words, within its campaign. */
export const rowLabel = ({ ad, campaign }: AdRow): string => (ad ? `${ad} · ${campaign}` : campaign);

/** The best first; for the cost that is the cheapest, and those without one come last. The list that is given stays as it is. */
export function sortRows(rows: readonly AdRow[], sort: AdSort): AdRow[] {
  const figureOf = (row: AdRow): number => {
    if (sort === 'cost') return row.perQualifiedCents ?? Number.POSITIVE_INFINITY;
    if (sort === 'returned') return row.returnBase === 0 ? -1 : row.returned / row.returnBase;
    return row[sort];
  };
  return rows.toSorted((a, b) => {
    const [ofA, ofB] = [figureOf(a), figureOf(b)];
    // Two without a cost are equal, although their difference is no number.
    const apart = ofA === ofB ? 0 : sort === 'cost' ? ofA - ofB : ofB - ofA;
    return apart || b.signups - a.signups || rowLabel(a).localeCompare(rowLabel(b));
  });
}

export interface AdStep {
  key: 'landings' | 'signups' | 'qualified' | 'returned';
  label: string;
  value: number;
  share: string;
  /** In per cent of the track. */
  width: number;
}

export function steps({ landings, signups, qualified, returned, returnBase }: AdRow): AdStep[] {
  const top = Math.max(landings, signups, 1);
  const shareOf = (part: number, whole: number, of: string): string =>
    whole > 0 ? `${pct(part / whole)} of ${of}` : '';
  const step = (key: AdStep['key'], label: string, value: number, share: string): AdStep => ({
    key,
    label,
    value,
    share,
    width: roundHalfUp((value / top) * 100),
  });
  return [
    step('landings', 'Landed on the page', landings, ''),
    step('signups', 'Made an account', signups, shareOf(signups, landings, 'landings')),
    step(
      'qualified',
      'Found a file in their first two days',
      qualified,
      shareOf(qualified, signups, 'sign-ups'),
    ),
    step(
      'returned',
      'Came back in week 2',
      returned,
      shareOf(returned, returnBase, `${fmtInt(returnBase)} past day 7`) || 'nobody past day 7 yet',
    ),
  ];
}
