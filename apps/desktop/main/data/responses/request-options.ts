// What a request for answers wants to see, read from its address. What can't be read counts as not asked for.
import type { ResponsesQuery } from '#shared/responses/query-conditions.ts';
import type { GradebookOptions } from './gradebook.ts';
import type { RosterOptions } from './roster.ts';
import type { DateRange } from './shaped-rows.ts';

/** The most people or attempts in one answer. */
export const MOST_PEOPLE = 5000;

/** `from` and `to` are instants or whole days. */
export function dateRange(query: URLSearchParams): DateRange {
  // Test answers are left out just for the exact text "false"; without the parameter they stay in.
  const realOnly = query.get('includeTest') === 'false';
  return { from: day(query.get('from'), 'begins'), to: day(query.get('to'), 'ends'), realOnly };
}

/**
 * Sort and direction are handed on as they were written, unlike in gradebookOpts, where any
 * direction but "desc" becomes "asc".
 */
export function rosterOpts(query: URLSearchParams): RosterOptions {
  const text = (name: string) => query.get(name) ?? undefined;
  return {
    ...page(query),
    q: text('q'),
    sort: text('sort'),
    dir: text('dir'),
    group: text('group'),
    person: text('person'),
    needsReview: query.get('needsReview') === 'true',
    filter: queryIn(query.get('filter')),
  };
}

export function gradebookOpts(query: URLSearchParams): GradebookOptions {
  return {
    ...page(query),
    q: query.get('q') ?? undefined,
    sort: query.get('sort') ?? undefined,
    dir: direction(query),
    filter: queryIn(query.get('filter')),
    cols: columns(query),
    needsReview: query.get('needsReview') === 'true',
  };
}

export function direction(query: URLSearchParams): 'asc' | 'desc' {
  return query.get('dir') === 'desc' ? 'desc' : 'asc';
}

/**
 * Undefined means that no columns were named, while a lone comma gives an empty list.
 */
export function columns(query: URLSearchParams): string[] | undefined {
  return query.get('cols') ? listIn(query.get('cols')) : undefined;
}

/**
 * Absent text, broken JSON and a missing conditions list all throw inside the try and end as null.
 * Conditions whose field isn't text are dropped one by one; logic is passed on unchecked.
 */
export function queryIn(text: string | null): ResponsesQuery | null {
  try {
    const { logic, conditions } = JSON.parse(text ?? '') as ResponsesQuery;
    return { logic, conditions: conditions.filter((one) => typeof one?.field === 'string') };
  } catch {
    return null;
  }
}

/** "a, b" names two things. */
export function listIn(text: string | null): string[] {
  return (text ?? '')
    .split(',')
    .map((one) => one.trim())
    .filter(Boolean);
}

/**
 * Blank text is caught first because Number would make it 0. "12.7" gives 12, while "abc" and
 * "Infinity" give the fallback.
 */
export function wholeNumber(text: string | null, otherwise: number): number {
  const number = text?.trim() ? Math.trunc(Number(text)) : otherwise;
  return Number.isFinite(number) ? number : otherwise;
}

/**
 * A limit of 0 becomes 1 and 9000 becomes 5000; a negative offset starts at 0.
 */
function page(query: URLSearchParams): { limit: number; offset: number } {
  return {
    limit: Math.min(MOST_PEOPLE, Math.max(1, wholeNumber(query.get('limit'), 50))),
    offset: Math.max(0, wholeNumber(query.get('offset'), 0)),
  };
}

/**
 * A whole day is taken in local time, where Date.parse would read it as UTC. An end on the 31st is
 * midnight of the 1st less one millisecond, so the last day counts in full; letting Date roll over
 * also copes with days that aren't 24 hours long.
 */
function day(text: string | null, end: 'begins' | 'ends'): number | undefined {
  const whole = /^(\d{4})-(\d\d)-(\d\d)$/.exec(text?.trim() ?? '');
  const [year = 0, month = 0, date = 0] = whole?.slice(1).map(Number) ?? [];
  const time = whole
    ? new Date(year, month - 1, date + Number(end === 'ends')).getTime() - Number(end === 'ends')
    : Date.parse(text ?? '');
  // An unreadable bound leaves that side of the range open.
  return Number.isNaN(time) ? undefined : time;
}
