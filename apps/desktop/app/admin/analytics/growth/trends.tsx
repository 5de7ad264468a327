// What happens from day to day, and how reliably.
import type { ReactNode } from 'react';
import type { ActionRow, SessionCount } from '#shared/service/admin/analytics/visitors.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { BarTrend } from '../../charts/bar-trend.tsx';
import { fmtInt, shortDay, shortWeekday } from '../sheet/numbers.ts';
import { reliabilityTone } from '../sheet/rates.ts';

/**
 * The table cuts the rows here without sorting them, so the caller's order decides which actions
 * are seen.
 */
const MOST_ACTIONS = 12;

/**
 * Looser than the service's own row: the day may be text or a Date, and a row without a count adds
 * nothing.
 */
type DayCount = Omit<SessionCount, 'day' | 'count'> & { day: string | Date; count?: number };

/** One for each UTC day, the oldest first. */
export function sessionsByDay(rows: readonly DayCount[]): { day: string; count: number }[] {
  // Keyed by date, so that several rows of one day add up: 3 and 4 for the same day become one
  // entry of 7.
  const days = new Map<string, number>();
  for (const { day, count = 0 } of rows) {
    // The first ten characters of an ISO time are its date. A Date is turned to UTC first, so
    // 23:30 at two hours behind UTC counts for the next day. Text is only cut, never converted, so
    // it has to begin with the UTC date already.
    const date = (typeof day === 'string' ? day : day.toISOString()).slice(0, 10);
    days.set(date, (days.get(date) ?? 0) + count);
  }
  // Dates written year first sort as text in the order of time. No two are equal, as they were
  // keys of the map, so the comparison needs no case for a tie.
  return [...days].map(([day, count]) => ({ day, count })).sort((a, b) => (a.day < b.day ? -1 : 1));
}

export function SessionsTrend({ rows }: { rows: readonly DayCount[] }): ReactNode {
  // A day without rows gets no point, as nothing here fills in the days between.
  const points = sessionsByDay(rows).map(({ day, count }) => ({
    label: shortDay(day),
    sub: shortWeekday(day),
    value: count,
  }));
  return (
    <>
      <BarTrend points={points} valueLabel="sessions" emptyHint="No session data in window" />
      <small>Distinct sessions per day with a registered account in them; guests left out.</small>
    </>
  );
}

export function ActionRates({ rows }: { rows: readonly ActionRow[] }): ReactNode {
  if (rows.length === 0) return '—';
  return (
    <TableScroll>
      <table className="ds-table">
        <thead>
          <tr>
            <th scope="col">action</th>
            <th scope="col" data-numeric>
              volume
            </th>
            <th
              scope="col"
              data-numeric
              title="succeeded / (succeeded + system failures) — excludes user/policy refusals."
            >
              reliability
            </th>
          </tr>
        </thead>
        <tbody>
          {rows.slice(0, MOST_ACTIONS).map(({ name, total, systemSuccessPct: pct }) => (
            <tr key={name}>
              <th scope="row">
                <code>{name}</code>
              </th>
              <td data-numeric>{fmtInt(total)}</td>
              <td data-numeric style={{ color: reliabilityTone(pct) }}>
                {pct === null || pct === undefined ? '—' : `${pct}%`}
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </TableScroll>
  );
}

/**
 * Fixed to UTC, so that a time near midnight doesn't move to another day in the viewer's own zone.
 */
const LONG_DAY = new Intl.DateTimeFormat('en-GB', {
  timeZone: 'UTC',
  weekday: 'short',
  day: 'numeric',
  month: 'short',
});

/** "23:00–00:00 UTC" for an hour, "Sat 1 Mar" for a day. */
export function longLabel(at: string | number, unit: string): string {
  const time = new Date(at);
  // Has to come before the formatting, as Intl throws on an invalid date. What can't be read is
  // shown as it came.
  if (Number.isNaN(time.getTime())) return String(at);
  // British English may set a comma after the weekday, which is taken out here. Any unit but
  // "hour" is treated as a day.
  if (unit !== 'hour') return LONG_DAY.format(time).replace(',', '');
  const hour = time.getUTCHours();
  // The remainder brings the last hour round to midnight: 23 + 1 is 24, which gives 0 and so
  // "00:00".
  return `${clock(hour)}–${clock((hour + 1) % 24)} UTC`;
}

const clock = (hour: number): string => `${String(hour).padStart(2, '0')}:00`;
