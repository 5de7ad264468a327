// How many answers came when, and what people answered in each field.
import type { ResponseColumn } from '#shared/responses/columns.ts';
import { numberReader } from '#shared/responses/query-conditions.ts';
import type { FieldFigures, ResponsesAnalytics } from '#shared/responses/routes.ts';
import { type CalendarDays, calendarDays } from './calendar-days.ts';
import type { ResponseRow } from './pipeline.ts';

export type TimedAnswer = Pick<ResponseRow, 'data' | 'createdAt'>;

/**
 * The total is left out, as it isn't worked out here.
 */
type RowFigures = Omit<ResponsesAnalytics['submissions'], 'total'> &
  Pick<ResponsesAnalytics, 'fields' | 'completionRate'>;

/**
 * How many different values a field's distribution lists; the rarer ones are dropped after
 * sorting.
 */
const MOST_VALUES = 20;
/** Of a value that is counted, in characters. */
const LONGEST_VALUE = 200;

/** `declared` are the fields that the forms have now. */
export function analyticsFromRows(
  rows: readonly TimedAnswer[],
  schema: readonly ResponseColumn[],
  now: number,
  declared: readonly string[] = [],
  calendar: CalendarDays = calendarDays(),
): RowFigures {
  const today = calendar.dayAt(now);
  // The beginning of the day six days back, so that the week is seven days with today among them.
  const weekBegins = calendar.beginOf(today, -6);
  const days = answersByDay(rows, calendar);
  const columns = schema.filter(({ hidden }) => !hidden);
  const fields = columns.map((column) => fieldFigures(column, rows));
  // Anybody can send fields that no form has: these have columns, and count for nothing.
  const present = fields.filter(({ name }) => declared.includes(name));
  // If none of the declared fields has a visible column, or none were declared, the rate is taken
  // over all visible columns instead.
  const asked = present.length > 0 ? present : fields;
  // Four answers to three fields make 12 cells; with 9 of them filled the rate is 75. Without rows
  // or fields there is nothing to divide by, and the rate is null.
  const cells = rows.length * asked.length;
  const filled = asked.reduce((sum, { answered }) => sum + answered, 0);
  return {
    today: days.get(today) ?? 0,
    thisWeek: rows.reduce((sum, { createdAt }) => sum + Number(createdAt.getTime() >= weekBegins), 0),
    daily: [...days].map(([date, count]) => ({ date, count })).sort((a, b) => a.date.localeCompare(b.date)),
    fields,
    completionRate: cells > 0 ? Math.round((filled / cells) * 100) : null,
  };
}

/** Neighbours are mostly of the same day, whose name is then known. */
function answersByDay(rows: readonly TimedAnswer[], calendar: CalendarDays): Map<string, number> {
  const days = new Map<string, number>();
  // Begin and end are both 0, so any time lies outside and the first row always looks up its day.
  let [day, begins, ends] = ['', 0, 0];
  for (const { createdAt } of rows) {
    const at = createdAt.getTime();
    if (at < begins || at >= ends) {
      day = calendar.dayAt(at);
      // The end is the beginning of the next day by the calendar, not 24 hours later, as a day on
      // which the clocks change is shorter or longer.
      [begins, ends] = [calendar.beginOf(day), calendar.beginOf(day, 1)];
    }
    days.set(day, (days.get(day) ?? 0) + 1);
  }
  return days;
}

function fieldFigures(
  { name, label, type, renderType }: ResponseColumn,
  rows: readonly TimedAnswer[],
): FieldFigures {
  const counts = new Map<string, number>();
  const numbers: number[] = [];
  // The reader is made from the whole column before a single value is read with it.
  const numberOf = type === 'number' ? numberReader(rows.map(({ data }) => data[name])) : null;
  let answered = 0;
  const count = (value: unknown): void => {
    // Files, places and the like are looked at one by one.
    if (!isAnswer(value) || typeof value === 'object') return;
    // Values are compared after trimming and cutting: texts that share their first 200 characters
    // count as one.
    const text = String(value).trim().slice(0, LONGEST_VALUE);
    counts.set(text, (counts.get(text) ?? 0) + 1);
  };
  for (const { data } of rows) {
    // Field names come from what was sent. One like "constructor" would otherwise find something
    // that every object inherits.
    const value = Object.hasOwn(data, name) ? data[name] : undefined;
    if (!isAnswer(value)) continue;
    answered++;
    // A value that stands twice in one list counts once for that answer. Percentages are of the
    // answers, not of the choices: ["a", "b"] and ["a"] give 100 for "a" and 50 for "b", so their
    // sum may pass 100.
    if (Array.isArray(value)) for (const one of new Set(value)) count(one);
    else count(value);
    // A list or an object may refuse to become a number.
    const number = numberOf && typeof value !== 'object' ? numberOf(value) : Number.NaN;
    // What can't be read as a number is NaN and stays out of the figures, though it still counts
    // as answered.
    if (Number.isFinite(number)) numbers.push(number);
  }
  return {
    name,
    label,
    type,
    renderType,
    answered,
    distribution: [...counts]
      .sort(([, a], [, b]) => b - a)
      .slice(0, MOST_VALUES)
      .map(([value, given]) => ({ value, count: given, percent: Math.round((given / answered) * 100) })),
    ...numberFigures(numbers),
  };
}

function numberFigures(numbers: readonly number[]): Pick<FieldFigures, 'min' | 'max' | 'avg'> {
  // Without numbers the three figures are absent, rather than infinite or a division by zero.
  if (numbers.length === 0) return {};
  let [min, max, sum] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY, 0];
  // A loop, because spreading a very long list into `Math.min` can exceed the number of arguments
  // that a call may have.
  for (const number of numbers) {
    min = Math.min(min, number);
    max = Math.max(max, number);
    sum += number;
  }
  // Rounded to two places: 1, 2 and 2 give 1.67.
  return { min, max, avg: Math.round((sum / numbers.length) * 100) / 100 };
}

function isAnswer(value: unknown): boolean {
  // An empty list is no answer, nor is text of nothing but spaces; 0 and `false` are answers.
  if (Array.isArray(value)) return value.length > 0;
  return value !== undefined && value !== null && (typeof value !== 'string' || value.trim() !== '');
}
