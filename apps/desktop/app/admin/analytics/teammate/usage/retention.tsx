// Who still uses the teammate in the weeks after they have begun.
import type { ReactNode } from 'react';
import type { GroupRow, TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import { TableScroll } from '../../../../core/kit/table/table-scroll.tsx';
import { Card, Column } from '../../sheet/figures.tsx';
import { HeatmapGrid } from '../../sheet/heatmap-grid.tsx';
import { fmtInt, shortDay } from '../../sheet/numbers.ts';
import { pct } from '../../sheet/rates.ts';
import { placeLabel } from './places.ts';
import { basisWords, cohortGrid } from './weekly.ts';

/**
 * Shared by the weekly grid and the group tables, so that an empty list reads the same in each.
 */
const NOBODY = 'Nobody started in the last 12 weeks.';

interface RetentionProps {
  answer: TeammateUsage;
  /** What stands below the devices, beside the long list of countries. */
  children: ReactNode;
}

/**
 * Draws three views of the same answer: a grid by week, a table by first device and a table by
 * country. The children go into the column under the device table, so the caller decides what
 * fills that space.
 */
export function Retention({ answer, children }: RetentionProps): ReactNode {
  const { recordedSince, byPlatform, byCountry } = answer.retention;
  // An empty answer can still have columns, so whether there is anything to draw is decided by the
  // rows.
  const { rows, columns } = cohortGrid(answer);
  // Set into the subtitle right after "not over yet", which is why it opens with a comma. Without
  // a recordedSince it is empty and the sentence closes up.
  const before = recordedSince
    ? `, or one that began before ${shortDay(recordedSince)} when this was first recorded`
    : '';
  const sub = 'Week 1 and week 4, of those whose week is over.';
  // The index values 5 to 7 carry on from the 1 to 4 that Cards gives its own cards; a card put in
  // before these has to move them along.
  return (
    <>
      <Card
        title="Weekly cohorts"
        subtitle={`Everyone who started in a week (Monday, UTC), and the share active in each week after — week 1 is days 7–13 after their own start. Active means ${basisWords(answer.basis)}. A blank cell is a week that is not over yet${before} — never a zero.`}
        wide
        index={5}
      >
        {rows.length > 0 ? (
          <HeatmapGrid rows={rows} columns={columns} rowHeader="Started" />
        ) : (
          <p className="sh-empty">{NOBODY}</p>
        )}
      </Card>
      <Column>
        <Card title="By first device" subtitle={sub} pad={false} index={6}>
          <GroupTable heading="Device" rows={byPlatform} />
        </Card>
        {children}
      </Column>
      <Card title="By country" subtitle={sub} pad={false} index={7}>
        <GroupTable heading="Country" rows={byCountry.map((row) => ({ ...row, label: placeLabel(row.key) }))} />
      </Card>
    </>
  );
}

/**
 * A row without a label shows its key. Countries get theirs from placeLabel before they come here,
 * while the device rows are passed as they are.
 */
export function GroupTable({ heading, rows }: { heading: string; rows: readonly GroupRow[] }): ReactNode {
  if (rows.length === 0) return <p className="sh-empty">{NOBODY}</p>;
  // With nobody to judge the cell is a dash, because 0% would say that people were judged and none
  // came back. The title gives the number behind the share, so 50% of 2 can be told from 50% of
  // 200.
  const share = (value: number, of: number): ReactNode => (
    <td data-numeric title={`${fmtInt(of)} could be judged`}>
      {of === 0 ? '—' : pct(value)}
    </td>
  );
  // The headings and the cells are written out separately, so a new column needs both, in the same
  // position.
  return (
    <TableScroll>
      <table className="ds-table">
        <thead>
          <tr>
            <th scope="col">{heading}</th>
            {['People', 'Week 1', 'Week 4'].map((column) => (
              <th key={column} scope="col" data-numeric>
                {column}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map(({ key, label = key, size, w1, w1Of, w4, w4Of }) => (
            <tr key={key}>
              <th scope="row" data-strong>
                {label}
              </th>
              <td data-numeric>{fmtInt(size)}</td>
              {share(w1, w1Of)}
              {share(w4, w4Of)}
            </tr>
          ))}
        </tbody>
      </table>
    </TableScroll>
  );
}
