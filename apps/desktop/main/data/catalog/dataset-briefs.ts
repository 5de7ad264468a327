// A table's figures in the form in which a page's writer is told of them.
import type { ColumnProfile, DatasetBrief } from '../../page-writing/writer/dataset-facts.ts';
import type { ProfiledColumn, TableProfile } from '../engine/profile.ts';

export function briefOf(name: string, { rows, columns }: TableProfile): DatasetBrief {
  return {
    name,
    rows,
    columns: columns.map((column) => column.name),
    profile: columns.map((column) => factsOf(column, rows)),
  };
}

function factsOf(column: ProfiledColumn, rows: number): ColumnProfile {
  const { name, kind, distinct, filled, min, max, mean, sum, top, isTotalled } = column;
  const isMoment = kind === 'date' || kind === 'datetime';
  const day = (value: unknown) => String(value).slice(0, 10);
  return {
    name,
    type: kind,
    cardinality: distinct,
    nullRate: rows > 0 ? 1 - filled / rows : 0,
    ...(isMoment && min !== undefined && { dateRange: { min: day(min), max: day(max) } }),
    // Nothing of these would be true of the rows themselves.
    ...(!isTotalled &&
      typeof min === 'number' &&
      typeof max === 'number' && { numeric: { min, max, mean, sum, count: filled } }),
    ...(top && {
      categorical: {
        top: top.map(({ value, count }) => ({ value, count, percent: Math.round((count / rows) * 100) })),
      },
    }),
  };
}
