// The week of a booking: how many can come in each slot. A slot that is pressed says more, and lets the day begin and end at
// other times, and take more or fewer people.
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import type { BookingService } from '#shared/service/booking.ts';
import {
  cellCapacity,
  clockTime,
  dayDefaultCapacity,
  minutesOf,
  slotsOfDay,
  slotsWithin,
  type WeeklyRule,
} from '#shared/service/booking-hours.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { reasonFor } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { DayCapacityInput } from './steps/day-capacity-input.tsx';
import { DayHoursInput } from './steps/day-hours-input.tsx';
import { shownTime, weekdayName } from './steps/day-name.ts';
import { mayGetOneLength } from './steps/one-length.ts';
import { APPOINTMENT_LENGTHS, capacityCall, hoursCall, hoursOfDay, withLength } from './steps/tool-calls.ts';
import { formatMinutes } from './times.ts';
import type { OnToolCall } from './use-booking.ts';

/**
 * Without `onToolCall` the week can only be looked at: the selects and inputs are disabled and
 * `run` returns at once, while cells can still be selected.
 */
export interface BookingCalendarGridProps {
  rules: readonly WeeklyRule[];
  services: readonly BookingService[];
  onToolCall?: OnToolCall;
}

/**
 * A snapshot from the moment of the press. The rules may change while the cell stays selected, so
 * what is shown below the table is worked out again from the current rules, by `hoursOfDay`,
 * `dayDefaultCapacity` and `isClosedNow`. The times are clock text.
 */
export interface SelectedCell {
  /** From 0, Sunday. */
  day: number;
  rowIdx: number;
  slotStart: string;
  slotEnd: string;
  capacity: number;
  isClosed: boolean;
}

/**
 * Monday comes first on screen, while the numbers keep 0 for Sunday. A column's index is therefore
 * not its day: Sunday is day 0 in column 6. `data-at` counts columns, the test id and the
 * selection hold days.
 */
const COLUMN_DAYS = [1, 2, 3, 4, 5, 6, 0] as const;
const USUAL_LENGTH = 60;

/**
 * Draws the table from `rules` and keeps no copy of them. Each change goes out through `run` and
 * `onToolCall`, and shows here once new props arrive.
 */
export function BookingCalendarGrid({ rules, services, onToolCall }: BookingCalendarGridProps): ReactNode {
  const { t, locale } = useTranslation();
  const [selected, setSelected] = useState<SelectedCell | null>(null);
  const [busy, setBusy] = useState<string | null>(null);
  // `busy` changes only with the next render, so two commits in the same tick would both find it
  // null. The ref is set at once and stops the second one.
  const running = useRef(false);
  const table = useRef<HTMLTableElement>(null);
  // The first service's length sets the rows for the whole week and is the value of the select;
  // with no services it is 60 minutes.
  const minutes = services[0]?.durationMinutes ?? USUAL_LENGTH;
  const slots = slotsWithin(rules, minutes);
  /** One row stands for all that is open of each day. */
  const isWholeDay = slots.some(({ start, end }) => end - start !== minutes);
  // The length in use is added so that the select has an option for its own value even when it is
  // not one of the offered ones; the set drops it if it is. The comparison is numeric because a
  // plain sort goes by text and would put 120 before 30.
  const lengths = [...new Set([...APPOINTMENT_LENGTHS, minutes])].sort((a, b) => a - b);

  // Read from the current rules at each render, so an accepted change shows without selecting the
  // cell again.
  const hours = selected && hoursOfDay(rules, selected.day);

  // Sends one change at a time. A call made while another runs is dropped, not queued. What fails
  // ends as a notice and does not reject, which lets the event handlers discard the promise with
  // `void`.
  const run = async (name: string, send: (call: OnToolCall) => Promise<void>): Promise<void> => {
    if (!onToolCall || running.current) return;
    running.current = true;
    setBusy(name);
    try {
      await send(onToolCall);
    } catch (error) {
      showToast(reasonFor(error, t('booking.setup.failed')), { kind: 'error' });
    } finally {
      // Must happen after a failure too, or no later change would get past the check above.
      running.current = false;
      setBusy(null);
    }
  };
  const onSlotDurationChange = async (length: number) => {
    // Asked before `run`, so nothing is marked busy while the answer is awaited. On a no the
    // select keeps its old value, since `minutes` has not changed.
    if (!(await mayGetOneLength(services, length, t))) return;
    // The new list is built from `now`, what the call hands over, and from this render's services
    // only if `now` has none. An earlier change is then not overwritten with an older list.
    await run('slot-duration', (call) =>
      call('setServices', (now) => ({ services: withLength(now.services ?? services, length) })),
    );
  };

  /** One cell of the week is reached by Tab, the others from it by the arrows. */
  const [reached, setReached] = useState('0-0');
  // Only moves the focus; the button's `onFocus` then records the cell in `reached`, which gives
  // it the tab stop. From column 0, row 2, ArrowRight looks for `1-2`. ArrowLeft there looks for
  // `-1-2`, which no cell has, so the focus stays at the edge.
  const onArrow = (event: KeyboardEvent, column: number, row: number): void => {
    const step = ARROWS[event.key];
    if (!step) return;
    // Keeps the arrows from scrolling as well. Other keys have returned by now and keep their
    // usual effect, Tab and Enter among them.
    event.preventDefault();
    // Columns run the other way in right-to-left text, so ArrowRight has to lower the column
    // number there. Rows are not affected.
    const isRightToLeft = getComputedStyle(event.currentTarget).direction === 'rtl';
    const next = `${column + step[0] * (isRightToLeft ? -1 : 1)}-${row + step[1]}`;
    table.current?.querySelector<HTMLElement>(`[data-at="${next}"]`)?.focus();
  };

  return (
    <section className="bk-week">
      <label className="ds-choice">
        {t('booking.grid.length')}
        <select
          value={minutes}
          disabled={!onToolCall}
          data-testid="grid-slot-duration"
          onChange={(event) => void onSlotDurationChange(Number(event.target.value))}
        >
          {lengths.map((length) => (
            <option key={length} value={length}>
              {formatMinutes(length, t)}
            </option>
          ))}
        </select>
      </label>
      {slots.length === 0 ? (
        <p className="bk-none">{t('booking.grid.none')}</p>
      ) : (
        <div className="bk-scroll">
          <table ref={table} aria-busy={busy !== null} aria-label={t('booking.grid.label')}>
            <thead>
              <tr>
                <td />
                {COLUMN_DAYS.map((day) => (
                  <th key={day} scope="col">
                    {weekdayName(day, locale, 'short')}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {slots.map((row, rowIdx) => (
                <tr key={row.start}>
                  <th scope="row">{shownTime(row.start, locale)}</th>
                  {COLUMN_DAYS.map((day, column) => {
                    // When a row stands for whole days, each day may open at different times, so
                    // the cell takes its day's first slot instead of the row's. A day with no slot
                    // gives undefined: the cell then borrows the row's times and has a capacity of
                    // 0, which marks it closed.
                    const own = isWholeDay ? slotsOfDay(rules, day, minutes)[0] : row;
                    const { start, end } = own ?? row;
                    const capacity = own ? cellCapacity(rules, day, own) : 0;
                    const isClosed = capacity === 0;
                    const at = `${column}-${rowIdx}`;
                    // The same clock text goes into the selection, so that `aria-pressed` can
                    // compare the start as a string.
                    const times = { slotStart: clockTime(start), slotEnd: clockTime(end) };
                    return (
                      <td key={day}>
                        <button
                          type="button"
                          data-at={at}
                          data-closed={isClosed || undefined}
                          data-testid={`grid-cell-${day}-${rowIdx}`}
                          aria-pressed={selected?.day === day && selected.slotStart === times.slotStart}
                          tabIndex={at === reached ? 0 : -1}
                          onFocus={() => setReached(at)}
                          onKeyDown={(event) => onArrow(event, column, rowIdx)}
                          onClick={() => setSelected({ day, rowIdx, ...times, capacity, isClosed })}
                        >
                          {isClosed ? '—' : capacity}
                        </button>
                      </td>
                    );
                  })}
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      )}
      {selected && (
        <div className="bk-cell" data-testid="grid-selected">
          <p>
            <strong>{weekdayName(selected.day, locale, 'long')}</strong>
            {[selected.slotStart, selected.slotEnd].map((time) => shownTime(minutesOf(time), locale)).join('–')}
            <span>{isClosedNow(rules, selected) ? t('booking.grid.closed') : null}</span>
          </p>
          {hours && (
            <DayHoursInput
              key={selected.day}
              current={hours}
              label={t('booking.grid.hours', {
                // This `locale` hides the outer one: the weekday is named in whichever locale `t`
                // passes in, to match the sentence around it.
                day: (locale: string) => weekdayName(selected.day, locale, 'long'),
              })}
              disabled={!onToolCall}
              waits={busy !== null}
              onCommit={(changed) =>
                void run('day-hours', (call) =>
                  call('setHours', (now) => hoursCall(now.weeklyRules ?? rules, selected.day, changed)),
                )
              }
            />
          )}
          <div className="bk-day">
            <span aria-hidden="true">
              {t('booking.grid.places', { day: (locale: string) => weekdayName(selected.day, locale, 'long') })}
            </span>
            <DayCapacityInput
              current={dayDefaultCapacity(rules, selected.day)}
              disabled={!onToolCall}
              waits={busy !== null}
              testId="grid-day-capacity"
              ariaLabel={t('booking.grid.places', {
                day: (locale: string) => weekdayName(selected.day, locale, 'long'),
              })}
              onCommit={(value) =>
                void run('day-capacity', (call) =>
                  call('setCapacity', (now) => capacityCall(now.weeklyRules ?? rules, selected.day, value)),
                )
              }
            />
          </div>
        </div>
      )}
    </section>
  );
}

/**
 * Steps as they are in left-to-right text; `onArrow` turns the column step round for the other
 * direction. A key that is not listed gives undefined and is ignored.
 */
const ARROWS: Record<string, readonly [columns: number, rows: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Its day may have got other hours since it was selected. */
function isClosedNow(rules: readonly WeeklyRule[], { day, slotStart, slotEnd }: SelectedCell): boolean {
  // The stored clock text goes back to minutes, 14:30 to 870, because `cellCapacity` counts in
  // them. `isClosed` from the selection is not used, as it may be out of date.
  return cellCapacity(rules, day, { start: minutesOf(slotStart), end: minutesOf(slotEnd) }) === 0;
}
