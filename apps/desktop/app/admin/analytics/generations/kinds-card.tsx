// Each kind of thing that was made: how often, for how much, how well and how fast.
import type { ReactNode } from 'react';
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import { SortHead } from '../../../core/kit/table/sort-head.tsx';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { enumCodec, useUrlState } from '../../requests/url-state.ts';
import { Card } from '../sheet/figures.tsx';
import { fmtInt, fmtUsd } from '../sheet/numbers.ts';
import { fmtMs, genAnswers } from './gen-figures.ts';
import { failShare, GEN_SORTS, type GenSort, type KindRow, kindLabel, madeKinds, sortKinds } from './kinds.ts';

const sortCodec = enumCodec(GEN_SORTS, 'made');

/**
 * What one column shows of a row: `text` is the figure itself, `base` an optional small line below
 * it. A column without `base` gets no second line.
 */
interface Column {
  label: string;
  tip?: string;
  text(row: KindRow): string;
  /** What a share is a share of. */
  base?(row: KindRow): string;
}

/**
 * Keyed by GenSort, so a new sort key without a column here doesn't compile. The order on screen
 * comes from GEN_SORTS, not from the order of these entries.
 */
const COLUMNS: Record<GenSort, Column> = {
  made: { label: 'Made', text: ({ made }) => fmtInt(made) },
  cost: { label: 'Cost', text: ({ costUsd }) => fmtUsd(costUsd) },
  failed: {
    label: 'Failed',
    tip: 'Of those that have ended',
    // Cancelled runs count among those that have ended: 2 failed, 7 succeeded and 1 cancelled is a
    // rate of 2 in 10. Where the rate has no percentage, a dash stands in for it.
    text: (row) => failShare(row).pct ?? '—',
    base: (row) => failShare(row).kOfN,
  },
  time: { label: 'Time', tip: 'Half of them take longer', text: ({ p50Ms }) => fmtMs(p50Ms) },
};

export function KindsCard({ d }: { d: GenerationStats }): ReactNode {
  // The chosen order is kept in the address under 'sort', so it isn't lost with the component.
  const [sort, setSort] = useUrlState('sort', sortCodec);
  // AI edits are dropped before sorting. A kind with no fail share or no median time sorts as -1,
  // below a real 0, and equal figures fall back to the number made, then to the name of the kind.
  const rows = sortKinds(madeKinds(d), sort);
  const { failingMost } = genAnswers(d);
  // If no kind stands out there is no subtitle. The numbers are of ended runs, so they can be
  // smaller than the "Made" column of the same kind.
  const failing =
    failingMost &&
    `${kindLabel(failingMost.kind)} fail most: ${fmtInt(failingMost.failed)} of ${fmtInt(failingMost.ended)} (${failingMost.pct}).`;
  return (
    <Card title="What was made" subtitle={failing} pad={false} wide index={2}>
      {rows.length === 0 && <p className="sh-empty">Nothing in this range.</p>}
      {rows.length > 0 && (
        <TableScroll>
          <table className="ds-table">
            <thead>
              <tr>
                <th scope="col">Kind</th>
                {GEN_SORTS.map((key) => (
                  <SortHead
                    key={key}
                    label={COLUMNS[key].label}
                    tip={COLUMNS[key].tip}
                    sorted={key === sort ? 'desc' : null}
                    isNumeric
                    onSort={() => setSort(key)}
                  />
                ))}
              </tr>
            </thead>
            <tbody>
              {rows.map((row) => (
                <tr key={row.kind}>
                  <th scope="row">{kindLabel(row.kind)}</th>
                  {GEN_SORTS.map((key) => (
                    <td key={key} data-numeric>
                      {COLUMNS[key].text(row)}
                      {COLUMNS[key].base && <small>{COLUMNS[key].base(row)}</small>}
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          </table>
        </TableScroll>
      )}
    </Card>
  );
}
