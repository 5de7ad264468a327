// What each column of a table is good for in a chart, with the reason that people are told.
import { showsDayOf } from '../../sheets/formula/written-days.ts';
import { numberOf } from './chart-rows.ts';
import type { ChartAggregate, ChartCell, ChartColumn, ChartProfile, ChartTable } from './chart-types.ts';
import { timeShape } from './periods.ts';

/**
 * Numbers such as 2025, or those below "No.", are years and names where others are left to plot. `namedByFirst`: the first column names the rows,
 * and all other numbers are amounts.
 */
export function profile({ headers, rows, footer }: ChartTable, namedByFirst = false): ChartProfile {
  const columnsWith = (areAmounts: boolean) =>
    headers.map((header, index) =>
      profileColumn(
        header,
        rows.map((cells) => cells[index] ?? NO_CELL),
        index,
        areAmounts && index > 0,
      ),
    );
  let columns = columnsWith(namedByFirst);
  if (!columns.some(({ role }) => role === 'measure')) columns = columnsWith(true);
  const isGrouped = columns.some(({ role }) => role === 'category' || role === 'time');
  const name = isGrouped ? undefined : columns.find(({ role }) => role === 'label');
  if (name) {
    name.role = 'category';
    name.why = `every row is a different ${name.name.toLowerCase()}, and there is nothing else to group by — so the chart is one bar each`;
  }
  const withRole = (wanted: ChartColumn['role']) => columns.filter(({ role }) => role === wanted);
  return {
    columns,
    rowCount: rows.length,
    hasFooter: footer.length > 0,
    time: withRole('time'),
    categories: withRole('category'),
    measures: withRole('measure'),
    labels: withRole('label'),
    ignored: withRole('ignore'),
  };
}

/** How rows that share a label combine: amounts add up, rates don't. */
export function aggregateFor({ name, format }: ChartColumn): ChartAggregate {
  if (format === 'percent')
    return {
      fn: 'average',
      why: 'percentages are averaged, not added — three regions at 20% are not 60%',
    };
  if (/\b(?:rate|ratio|average|avg|mean|score|margin)\b|%/i.test(name))
    return {
      fn: 'average',
      why: `“${name}” reads as a rate, so repeated rows are averaged rather than added`,
    };
  return { fn: 'sum', why: 'repeated rows are added together' };
}

const NO_CELL: ChartCell = { text: '', raw: null, format: null, formula: null };

/** Numbers that name something. */
const NAMING = /^(?:#|id|no\.?|nr\.?|number|code|sku|zip|postcode|phone|tel\.?)$|\b(?:id|code|phone)$/i;
/** Longer texts are notes, not names. */
const LONGEST_NAME = 48;

/** In most tables nobody has given a column a format. */
function isPercentage(text: string): boolean {
  return /\p{Nd}\s*[%٪％]$/u.test(text);
}

function profileColumn(
  name: string,
  cells: readonly ChartCell[],
  index: number,
  areAmounts: boolean,
): ChartColumn {
  const filled = cells.filter(({ text }) => text !== '');
  const texts = filled.map(({ text }) => text);
  const distinct = new Set(texts).size;
  const numbers = filled.map(numberOf).filter((number) => number !== null);
  const column = {
    index,
    name,
    distinct,
    hasRepeats: distinct < texts.length,
    hasNegatives: numbers.some((number) => number < 0),
    format:
      filled.find(({ format }) => format)?.format ??
      (texts.length && texts.every(isPercentage) ? 'percent' : null),
    shape: null,
  };
  if (!filled.length) return { ...column, role: 'ignore', why: 'it is empty' };

  const shape = timeShape(texts);
  if (shape && !(areAmounts && shape === 'years'))
    return { ...column, shape, role: 'time', why: `it holds ${PERIODS[shape]}` };

  // A workbook's days have no format of ours, and their number behind them.
  const isMoment = filled.every(
    ({ format, text, raw }) =>
      format === 'date' || format === 'datetime' || format === 'time' || showsDayOf(text, Number(raw)),
  );
  if (!isMoment && numbers.length >= filled.length * 0.8) {
    if (!areAmounts && NAMING.test(name))
      return { ...column, role: 'ignore', why: 'its numbers are names, not amounts' };
    if (index === 0 && numbers.every((number, at) => number === at + 1))
      return { ...column, role: 'ignore', why: 'it only counts the rows' };
    return { ...column, role: 'measure', why: 'it holds numbers' };
  }
  if (texts.reduce((sum, text) => sum + text.length, 0) / texts.length > LONGEST_NAME)
    return { ...column, role: 'ignore', why: 'its texts are too long to stand beside a bar' };
  return column.hasRepeats
    ? { ...column, role: 'category', why: 'its values repeat, so rows can be grouped by it' }
    : { ...column, role: 'label', why: 'every row has a name of its own there' };
}

const PERIODS = {
  months: 'months',
  quarters: 'quarters',
  weekdays: 'days of the week',
  years: 'years',
  iso: 'dates',
};
