// Weeks of people who have begun, and what became of asks.
import type { TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import type { HeatmapRow } from '../../sheet/heatmap-grid.tsx';
import { plural, roundHalfUp, shortDay } from '../../sheet/numbers.ts';
import type { SharePart } from '../../sheet/share-bar.tsx';

/**
 * Number of week headings when no cohort has people, so that an empty grid still has its top row.
 */
const USUAL_WEEKS = 8;

export function cohortGrid({ retention }: Pick<TeammateUsage, 'retention'>): {
  rows: HeatmapRow[];
  columns: string[];
} {
  // Done first, so that an empty cohort neither gets a row nor sets the number of columns.
  const cohorts = retention.cohorts.filter(({ size }) => size > 0);
  const weeks = cohorts[0]?.cells.length ?? USUAL_WEEKS;
  // A null share stays null and doesn't become 0, so a missing figure remains distinct from a
  // share of nought. A share of 0.256 becomes 26.
  return {
    rows: cohorts.map(({ week, size, cells }) => ({
      key: week,
      label: `Week of ${shortDay(week)}`,
      sub: plural(size, 'person', 'people'),
      cells: cells.map((share) => (share === null ? null : roundHalfUp(share * 100))),
    })),
    columns: Array.from({ length: weeks }, (_, index) => `Week ${index + 1}`),
  };
}

/** What makes a day count, after "Active means". */
export const basisWords = (basis: TeammateUsage['basis']): string =>
  basis === 'asks' ? 'they asked for a file that day' : 'they used it on that day, in whichever way';

export function outcomeSegments({ engagement: { outcomes } }: Pick<TeammateUsage, 'engagement'>): SharePart[] {
  // Mixes that per cent of the ink colour into the paper colour, so 75 stands nearer to the full
  // ink of "Sent" than 28 does.
  const grey = (share: number): string => `color-mix(in srgb, var(--ds-ink-2) ${share}%, var(--ds-paper))`;
  const parts: SharePart[] = [
    { key: 'sent', label: 'Sent', value: outcomes.sent, color: 'var(--ds-ink)' },
    { key: 'declined', label: 'Declined', value: outcomes.declined, color: 'var(--ds-warn)' },
    { key: 'expired', label: 'No answer in 7 days', value: outcomes.expired, color: grey(75) },
    { key: 'open', label: 'Still open', value: outcomes.open, color: grey(50) },
    { key: 'cancelled', label: 'Cancelled', value: outcomes.cancelled, color: grey(28) },
  ];
  // Outcomes at zero drop out, so the list can be empty; those left keep the order above.
  return parts.filter(({ value }) => value > 0);
}
