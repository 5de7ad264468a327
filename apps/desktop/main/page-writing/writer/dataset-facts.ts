// The workspace's datasets in a few lines, with facts about the columns of those that the page is about.
import { subjectWords } from './subject-words.ts';

export interface DatasetBrief {
  name: string;
  columns: string[];
  rows?: number;
  profile?: ColumnProfile[];
}

export interface ColumnProfile {
  name: string;
  type?: string;
  /** Different values. */
  cardinality?: number;
  /** The share of empty cells. */
  nullRate?: number;
  numeric?: { min?: number; max?: number; median?: number; mean?: number; sum?: number; count?: number };
  categorical?: { top: { value: string; count?: number; percent?: number }[] };
  dateRange?: { min?: string; max?: string };
}

const MOST_DATASETS = 20;
const MOST_COLUMNS = 12;
const MOST_VALUES_TOLD = 50;

const number = new Intl.NumberFormat('en', { maximumFractionDigits: 2 });
const written = (value: number) => number.format(value);

/** Those whose name, or two of whose columns, the page mentions. */
export function datasetsAbout(datasets: readonly DatasetBrief[], pageText: string): Set<string> {
  const page = subjectWords(pageText);
  const isTold = (text: string) => {
    const words = [...subjectWords(text)];
    return words.length > 0 && words.every((word) => page.has(word));
  };
  return new Set(
    datasets
      .filter(({ name, columns }) => isTold(name) || columns.filter(isTold).length >= 2)
      .map(({ name }) => name),
  );
}

export function datasetsBlock(
  datasets: readonly DatasetBrief[],
  pageText: string,
  about: ReadonlySet<string> = datasetsAbout(datasets, pageText),
): string {
  return datasets
    .slice(0, MOST_DATASETS)
    .flatMap(({ name, columns, rows, profile = [] }) => {
      const named = columns.slice(0, MOST_COLUMNS).join(', ').slice(0, 240);
      const facts = about.has(name)
        ? profile.slice(0, MOST_COLUMNS).map((one) => `  - ${columnFact(one, rows)}`)
        : [];
      return [`- ${name.slice(0, 80)}: ${named}${rows ? ` (${written(rows)} rows)` : ''}`, ...facts];
    })
    .join('\n');
}

export function columnFact(column: ColumnProfile, rows?: number): string {
  const { cardinality, numeric, categorical, dateRange, type } = column;
  const name = column.name.slice(0, 60);
  const distinct = cardinality === undefined ? '' : `${written(cardinality)} different values`;
  if (dateRange?.min && dateRange.max) return `${name}: dates from ${dateRange.min} to ${dateRange.max}`;
  if (numeric && (numeric.min !== undefined || numeric.max !== undefined)) {
    const total = columnTotal(column, rows);
    const range = [
      `each from ${written(numeric.min ?? numeric.max!)} to ${written(numeric.max ?? numeric.min!)}`,
      numeric.median === undefined ? '' : `; median ${written(numeric.median)}`,
      numeric.mean === undefined ? '' : `; average ${written(numeric.mean)}`,
      total === undefined ? '' : `; all together ${written(total)}`,
    ].join('');
    return `${name}: ${distinct ? `${distinct} (${range})` : range}`;
  }
  const top = categorical?.top ?? [];
  if (top.length > 0 && cardinality !== undefined && cardinality <= MOST_VALUES_TOLD) {
    const shown = top.slice(0, cardinality <= 12 ? 12 : 5).map(({ value, count, percent }) => {
      const rowsOf = count === undefined ? '' : ` ${written(count)} rows`;
      const share =
        percent === undefined ? '' : count === undefined ? ` ${written(percent)}%` : ` (${written(percent)}%)`;
      return value.slice(0, 40) + rowsOf + share;
    });
    const more = cardinality > shown.length ? `, and ${cardinality - shown.length} more` : '';
    return `${name}: ${shown.join(', ')}${more} (${distinct})`;
  }
  return `${name}: ${distinct || type || 'values'}`;
}

/** Worked out from the average where nobody has added up. */
export function columnTotal({ numeric, nullRate = 0 }: ColumnProfile, rows?: number): number | undefined {
  if (!numeric) return undefined;
  const { sum, mean, min, max, median, count } = numeric;
  if (sum !== undefined && Number.isFinite(sum)) return sum;
  if (mean === undefined || !rows) return undefined;
  const total = mean * (count ?? Math.round(rows * (1 - nullRate)));
  const isWhole = [min, max, median].every((value) => value === undefined || Number.isInteger(value));
  return isWhole ? Math.round(total) : Math.round(total * 100) / 100;
}
