// The small drawings of the tools for tables.
import type { ReactNode } from 'react';
import { strokes } from '../bar/save-glyphs.tsx';

export type TableIconKind =
  | 'rowAbove'
  | 'rowBelow'
  | 'columnLeft'
  | 'columnRight'
  | 'deleteRow'
  | 'deleteColumn'
  | 'mergeCells'
  | 'splitCell'
  | 'deleteTable';

/**
 * It starts with an absolute move, so it can be joined to the end of another path without a space
 * and still lands in the lower right corner.
 */
const CROSS = 'M15 15l5 5M20 15l-5 5';
/**
 * A kind without a drawing fails the type check. Drawings that end in the cross leave its corner
 * open: the outline of deleteTable runs from 20,11 round to 12,20.
 */
const PATHS: Record<TableIconKind, string> = {
  rowAbove: 'M3 12h18v8H3zM12 12v8M12 2.5v6M9 5.5h6',
  rowBelow: 'M3 4h18v8H3zM12 4v8M12 15.5v6M9 18.5h6',
  columnLeft: 'M12 3h8v18h-8zM12 12h8M2.5 12h6M5.5 9v6',
  columnRight: 'M4 3h8v18H4zM4 12h8M15.5 12h6M18.5 9v6',
  deleteRow: `M3 4h18v7H3zM12 4v7M3 11v9h8${CROSS}`,
  deleteColumn: `M4 3h7v18H4zM4 12h7M11 3h9v8${CROSS}`,
  mergeCells: 'M3 5h18v14H3zM7 12h3.5M17 12h-3.5M8.5 10l2 2-2 2M15.5 10l-2 2 2 2',
  splitCell: 'M3 5h18v14H3zM12 5v14M9 12H5.5M7 10.5 5.5 12 7 13.5M15 12h3.5M17 10.5l1.5 1.5-1.5 1.5',
  deleteTable: `M20 11V4H4v16h8M4 9h16M9 4v16${CROSS}`,
};

export function TableIcon({ kind, size }: { kind: TableIconKind; size: number }): ReactNode {
  return (
    <svg {...strokes(size, 1.8)} data-table-icon={kind}>
      <path d={PATHS[kind]} />
    </svg>
  );
}
