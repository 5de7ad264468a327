// The way from a visit to the right file, and how computers are set up.
import type { TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import { fmtInt, roundHalfUp } from '../../sheet/numbers.ts';
import { pct, rate } from '../../sheet/rates.ts';

/**
 * One row of any of the three lists: visits, people and setup. The share, drop and outside texts
 * are worded here already, and null or absent means there is nothing to say; value and width stay
 * numbers.
 */
export interface PathRow {
  key: string;
  label: string;
  note?: string;
  value: number;
  share?: string | null;
  /** In per cent of the track. */
  width: number;
  drop?: string | null;
  outside?: string | null;
  isBiggest?: boolean;
  /**
   * Marks a row whose value of 0 only fills the field: Steps draws a dash for it, not a zero.
   */
  isNotCounted?: boolean;
}

type Activation = TeammateUsage['activation'];

/** What people search for never leaves their computer. */
const SEARCHED: PathRow = {
  key: 'searched',
  label: 'Searched their files',
  note: "Search runs on the person's own device and never reaches us, so it is not counted.",
  value: 0,
  width: 0,
  isNotCounted: true,
};

export function pathRows({
  activation,
}: Pick<TeammateUsage, 'activation'>): Record<'visits' | 'people', PathRow[]> {
  const { visits, steps, biggestDrop } = activation;
  const { visitors, downloadPeople: clicks } = visits;
  // Each share and width below is measured against the first step, not the step before. Without
  // steps it is 0, and the widths then stay 0 instead of dividing by it.
  const first = steps[0]?.people ?? 0;
  return {
    visits: [
      {
        key: 'visited',
        label: 'Visited the Tiravel site',
        note: 'One per network address a day.',
        value: visitors,
        width: visitors > 0 ? 100 : 0,
      },
      {
        key: 'clicked',
        label: 'Clicked a download button',
        note: 'One per address a day, however many computers they picked; not link checkers or phones.',
        value: clicks,
        width: visitors > 0 ? Math.min(100, (clicks / visitors) * 100) : 0,
        drop: visitors > 0 ? `${pct(clicks / visitors)} of visitors` : null,
      },
    ],
    people: steps.flatMap(({ key, label, note, people, dropped, outside }, index) => {
      // With 8 people at the first step and 2 at this one, 6 of them dropped, the share is 25%,
      // the width 25 and the drop "6 fewer than the step before (75%)": the share is of the first
      // step, the drop of the one before.
      const row: PathRow = {
        key,
        label,
        note,
        value: people,
        share: index > 0 ? `${pct(rate(people, first).value)} of the first step` : null,
        width: first > 0 ? (people / first) * 100 : 0,
        drop: index > 0 && dropped > 0 ? fewer(dropped, steps[index - 1]!.people) : null,
        outside: outside > 0 ? `${fmtInt(outside)} of them skipped the step before` : null,
        isBiggest: key === biggestDrop,
      };
      // flatMap lets one step give two rows. As index counts steps and not rows, the step after
      // 'connected' is still compared with 'connected', not with the uncounted row between them.
      return key === 'connected' ? [row, SEARCHED] : [row];
    }),
  };
}

const fewer = (dropped: number, before: number): string =>
  `${fmtInt(dropped)} fewer than the step before (${pct(rate(dropped, before).value)})`;

/**
 * A key that matches no step gives index -1, and the first step has none before it. Either way one
 * of the two lookups is undefined and the line says that nobody has dropped out.
 */
export function dropLine({ activation: { steps, biggestDrop } }: { activation: Activation }): string {
  const index = steps.findIndex(({ key }) => key === biggestDrop);
  const [step, before] = [steps[index], steps[index - 1]];
  if (!step || !before) return 'Nobody has dropped out yet.';
  return `${fewer(step.dropped, before.people)} · ${fmtInt(step.people)} of ${fmtInt(steps[0]!.people)} got there`;
}

/**
 * Once the first step has computers, a bar is at least 2 wide, so a step that none reached still
 * has a mark: 0 of 9 gives 2, not 0. The share opens with its own separator and uses rateOfFirst
 * as it came.
 */
export function setupRows({ setup, setupDrop }: TeammateUsage['setup']): PathRow[] {
  const first = setup[0]?.computers ?? 0;
  return setup.map(({ key, label, computers, rateOfFirst, dropped }, index) => ({
    key,
    label,
    value: computers,
    share: first > 0 ? ` · ${pct(rateOfFirst)}` : null,
    width: first > 0 ? Math.max(2, roundHalfUp((computers / first) * 100)) : 0,
    drop: index > 0 && dropped > 0 ? `${fmtInt(dropped)} stopped before this step` : null,
    isBiggest: key === setupDrop,
  }));
}
