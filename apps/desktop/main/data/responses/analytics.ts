// How many answers came when, and what people answered in each field.
import type { ResponseColumn } from '#shared/responses/columns.ts';
import type { FieldFigures, ResponsesAnalytics } from '#shared/responses/routes.ts';

export interface TimedAnswer {
  data: Record<string, unknown>;
  at: Date;
}

type RowFigures = Omit<ResponsesAnalytics['submissions'], 'total'> &
  Pick<ResponsesAnalytics, 'fields' | 'completionRate'>;

const MOST_VALUES = 20;
/** Of a value that is counted, in characters. */
const LONGEST_VALUE = 200;

/** Days are those of this computer. */
export function analyticsFromRows(
  rows: readonly TimedAnswer[],
  schema: readonly ResponseColumn[],
  now: number,
): RowFigures {
  const today = new Date(now);
  const weekBegins = new Date(today.getFullYear(), today.getMonth(), today.getDate() - 6);
  const days = Map.groupBy(rows, ({ at }) => localDay(at));
  const columns = schema.filter(({ hidden }) => !hidden);
  const fields = columns.map((column) => fieldFigures(column, rows));
  const cells = rows.length * columns.length;
  const filled = fields.reduce((sum, { answered }) => sum + answered, 0);
  return {
    today: days.get(localDay(today))?.length ?? 0,
    thisWeek: rows.filter(({ at }) => at >= weekBegins).length,
    daily: [...days]
      .map(([date, answers]) => ({ date, count: answers.length }))
      .sort((a, b) => a.date.localeCompare(b.date)),
    fields,
    completionRate: cells > 0 ? Math.round((filled / cells) * 100) : null,
  };
}

function fieldFigures(
  { name, label, type, renderType }: ResponseColumn,
  rows: readonly TimedAnswer[],
): FieldFigures {
  const values = rows.map(({ data }) => (Object.hasOwn(data, name) ? data[name] : undefined)).filter(isAnswer);
  const counts = new Map<string, number>();
  for (const value of values.flatMap((one) => (Array.isArray(one) ? [...new Set(one)] : [one]))) {
    // Files, places and the like are looked at one by one.
    if (!isAnswer(value) || typeof value === 'object') continue;
    const text = String(value).trim().slice(0, LONGEST_VALUE);
    counts.set(text, (counts.get(text) ?? 0) + 1);
  }
  return {
    ...{ name, label, type, renderType, answered: values.length },
    distribution: [...counts]
      .sort(([, a], [, b]) => b - a)
      .slice(0, MOST_VALUES)
      .map(([value, count]) => ({ value, count, percent: Math.round((count / values.length) * 100) })),
    ...(type === 'number' && numberFigures(values.filter(isSingle).map(Number).filter(Number.isFinite))),
  };
}

function numberFigures(numbers: readonly number[]): Pick<FieldFigures, 'min' | 'max' | 'avg'> {
  if (numbers.length === 0) return {};
  let [min, max, sum] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY, 0];
  for (const number of numbers) {
    min = Math.min(min, number);
    max = Math.max(max, number);
    sum += number;
  }
  return { min, max, avg: Math.round((sum / numbers.length) * 100) / 100 };
}

/** Anything else may refuse to become a number. */
function isSingle(value: unknown): boolean {
  return typeof value !== 'object';
}

function isAnswer(value: unknown): boolean {
  if (Array.isArray(value)) return value.length > 0;
  return value !== undefined && value !== null && (typeof value !== 'string' || value.trim() !== '');
}

/** Such as "2026-12-24". */
function localDay(at: Date): string {
  const digits = (part: number, length: number) => String(part).padStart(length, '0');
  return [digits(at.getFullYear(), 4), digits(at.getMonth() + 1, 2), digits(at.getDate(), 2)].join('-');
}
