// The tables of the visitors' sheet.
import { type ReactNode, useState } from 'react';
import type { ActionRow, SessionCount } from '#shared/service/admin/analytics/visitors.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { longLabel } from '../growth/trends.tsx';
import { fmtInt } from '../sheet/numbers.ts';
import { reliabilityTone } from '../sheet/rates.ts';
import './visitors.css';

/**
 * Counts days that have rows, not days of the calendar: a day without any row is passed over and
 * an older one takes its place.
 */
const MOST_DAYS = 14;

/**
 * Lets `day` be a Date as well as text, and sessionDays brings both to the same form.
 */
type SessionRow = Omit<SessionCount, 'day'> & { day: string | Date };

interface DayRow {
  day: string;
  guest: number;
  registered: number;
}

/** The newest first. */
export function sessionDays(rows: readonly SessionRow[]): DayRow[] {
  const days = new Map<string, DayRow>();
  for (const { day: at, userType, count } of rows) {
    // Both forms are cut to "2026-03-19". A Date goes through toISOString, so its day is the one
    // in UTC, while text keeps the day it is written with.
    const day = (typeof at === 'string' ? at : at.toISOString()).slice(0, 10);
    // The row is stored before the user type is looked at, so a day with only guests, or only an
    // unknown type, still appears, with 0 for what is missing.
    const row = days.get(day) ?? { day, guest: 0, registered: 0 };
    days.set(day, row);
    // Only these two names may be used as a field; another type would otherwise write a stray
    // property on the row.
    if (userType === 'guest' || userType === 'registered') row[userType] = count;
  }
  // Dates written this way sort as text in order of time. The cut comes after the sort, or it
  // would keep whichever days came first in the input.
  return [...days.values()].sort((a, b) => (a.day < b.day ? 1 : -1)).slice(0, MOST_DAYS);
}

export function SessionsByDayTable({ rows }: { rows: readonly SessionRow[] }): ReactNode {
  const days = sessionDays(rows);
  return (
    <TableScroll>
      <table className="ds-table">
        <thead>
          <tr>
            <th scope="col">day</th>
            <th scope="col" data-numeric>
              guest
            </th>
            <th scope="col" className="vi-good" data-numeric>
              registered
            </th>
          </tr>
        </thead>
        <tbody>
          {days.map(({ day, guest, registered }) => (
            <tr key={day}>
              <th scope="row">{longLabel(day, 'day')}</th>
              <td data-numeric>{fmtInt(guest)}</td>
              <td data-numeric>{fmtInt(registered)}</td>
            </tr>
          ))}
          {days.length === 0 && <NoRows columns={3} />}
        </tbody>
      </table>
    </TableScroll>
  );
}

const NoRows = ({ columns }: { columns: number }): ReactNode => (
  <tr>
    <td colSpan={columns}>—</td>
  </tr>
);

export interface RowLimiterProps<Row> {
  rows: readonly Row[];
  /** So many are shown at first. */
  cap: number;
  /**
   * How many cells the button's row spans; it should equal the columns of the table around it.
   */
  columns: number;
  /**
   * Must return a row with its own key, since the results are put in a list as they are.
   */
  children(row: Row): ReactNode;
}

/** The rows of a table's body, of which a long list shows all only when asked to. */
export function RowLimiter<Row>({ rows, cap, columns, children }: RowLimiterProps<Row>): ReactNode {
  // Stays as it is when `rows` changes, so a list that was opened remains open with new rows.
  const [isWhole, setWhole] = useState(false);
  return (
    <>
      {(isWhole ? rows : rows.slice(0, cap)).map(children)}
      {rows.length > cap && (
        <tr>
          <td colSpan={columns}>
            <button
              type="button"
              className="vi-more"
              aria-expanded={isWhole}
              onClick={() => setWhole(!isWhole)}
            >
              {isWhole ? '▴ Show less' : `▾ Show all ${rows.length}`}
            </button>
          </td>
        </tr>
      )}
    </>
  );
}

export function ActionTableRow({ row }: { row: ActionRow }): ReactNode {
  // `userFailed` is preferred and `failed` is the fallback, so an action with neither shows 0. A
  // `pct` of null means a dash, whereas 0 is shown as 0%.
  const { name, total, systemSuccessPct: pct, userFailed, failed, systemFailed = 0 } = row;
  return (
    <tr>
      <th scope="row">
        <code>{name}</code>
      </th>
      <td data-numeric>{fmtInt(total)}</td>
      <td data-numeric style={{ color: reliabilityTone(pct) }}>
        {pct === null ? '—' : <b>{pct}%</b>}
      </td>
      <td data-numeric className={systemFailed > 0 ? 'vi-bad' : 'vi-none'}>
        {fmtInt(userFailed ?? failed ?? 0)} / {fmtInt(systemFailed)}
      </td>
    </tr>
  );
}

export interface SubTableProps<Row> {
  rows: readonly Row[];
  /** The fields that have the label and the count. */
  label: keyof Row;
  count: keyof Row;
  /** What is counted, for screen readers. */
  name: string;
}

/**
 * The label is both the heading and the key of its row, so two rows may not have the same one. The
 * count goes through Number, as the type of the field is left open.
 */
export function SubTable<Row>({ rows, label, count, name }: SubTableProps<Row>): ReactNode {
  return (
    <table className="ds-table" aria-label={name}>
      <tbody>
        {rows.map((row) => (
          <tr key={String(row[label])}>
            <th scope="row">{String(row[label])}</th>
            <td data-numeric>{fmtInt(Number(row[count]))}</td>
          </tr>
        ))}
        {rows.length === 0 && <NoRows columns={2} />}
      </tbody>
    </table>
  );
}
