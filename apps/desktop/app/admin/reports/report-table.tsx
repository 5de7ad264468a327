// A table of reports, with what stands above each.
import type { ReactNode } from 'react';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { LiveHead } from '../kit/live-head.tsx';
import { Panel } from '../kit/pieces.tsx';
import { type ReportList, ReportRows } from './report-list.tsx';

/**
 * Draws the head, the bar of filters and a table whose rows the caller fills cell by cell. The one
 * `list` goes both to the head and to `ReportRows`, which leaves out what `wanted` refuses and
 * decides between skeleton, empty note and table. Head and filters stand outside of it, so a
 * choice that leaves no rows can still be undone. A row that is gone keeps its place but turns
 * inert.
 */
export interface ReportTableProps<Row> {
  title: string;
  list: ReportList<Row>;
  /** Leaves rows out that the filters don't want. */
  wanted(row: Row): boolean;
  filters: ReactNode;
  /**
   * Headings and cells meet by position alone. Each heading is also its React key, so no two may
   * read the same.
   */
  columns: readonly string[];
  empty: string;
  /** The cells of a row, in the order of the columns. */
  children(row: Row): ReactNode;
}

export function ReportTable<Row extends { publicId: string }>(props: ReportTableProps<Row>): ReactNode {
  const { title, list, wanted, filters, columns, empty, children } = props;
  return (
    <div className="pst-section sa-reports">
      <LiveHead title={title} live={list} />
      <div className="pst-bar">{filters}</div>
      <ReportRows list={list} wanted={wanted} empty={empty}>
        {(rows, isGone) => (
          <Panel pad={false}>
            <TableScroll>
              <table className="ds-table" aria-label={title}>
                <thead>
                  <tr>
                    {columns.map((column) => (
                      <th key={column} scope="col">
                        {column}
                      </th>
                    ))}
                  </tr>
                </thead>
                <tbody>
                  {rows.map((row) => (
                    <tr key={row.publicId} inert={isGone(row)}>
                      {children(row)}
                    </tr>
                  ))}
                </tbody>
              </table>
            </TableScroll>
          </Panel>
        )}
      </ReportRows>
    </div>
  );
}
