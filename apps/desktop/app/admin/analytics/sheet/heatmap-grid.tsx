// Shares by group and time: the larger one is, the darker is its cell.
import type { CSSProperties, ReactNode } from 'react';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { roundHalfUp } from './numbers.ts';
import './sheet.css';

export interface HeatmapRow {
  key: string;
  label: string;
  sub?: string;
  /** In per cent; null stays blank. One for each column. */
  cells: readonly (number | null)[];
  /** How many of the last cells that have a value are still going on. They are outlined. */
  running?: number;
}

export interface HeatmapGridProps {
  rows: readonly HeatmapRow[];
  columns: readonly string[];
  /** What the rows are. */
  rowHeader: string;
  hue?: string;
  format?(value: number): string;
}

/** Scrolls by itself where it is wider than its place. */
export function HeatmapGrid(props: HeatmapGridProps): ReactNode {
  return (
    <TableScroll>
      <HeatmapTable {...props} />
    </TableScroll>
  );
}

export function HeatmapTable(props: HeatmapGridProps): ReactNode {
  const { rows, columns, rowHeader, hue = 'var(--ds-ink-2)', format = wholePercent } = props;
  return (
    <table className="sh-heat" style={{ '--sh-hue': hue } as CSSProperties}>
      <thead>
        <tr>
          <th scope="col">{rowHeader}</th>
          {columns.map((column) => (
            <th key={column} scope="col">
              {column}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map(({ key, label, sub, cells, running = 0 }) => {
          const measured = cells.findLastIndex((cell) => cell !== null);
          return (
            <tr key={key}>
              <th scope="row">
                {label}
                {sub && <small>{sub}</small>}
              </th>
              {columns.map((column, index) => {
                const cell = cells[index] ?? null;
                if (cell === null) return <td key={column} />;
                const shade = {
                  '--sh-shade': `${Math.max(0, Math.min(100, cell)) * 0.45}%`,
                } as CSSProperties;
                const isRunning = index > measured - running;
                return (
                  <td
                    key={column}
                    style={shade}
                    data-running={isRunning || undefined}
                    title={isRunning ? 'Not over yet' : undefined}
                  >
                    {format(cell)}
                  </td>
                );
              })}
            </tr>
          );
        })}
      </tbody>
    </table>
  );
}

const wholePercent = (value: number): string => `${roundHalfUp(value)}%`;
