// How times, lengths and opening hours of a booking read.
import { DAY_NAMES_SHORT, minutesOf, type WeeklyRule } from '#shared/service/booking-hours.ts';
import type { Translate } from '../../core/words/translate.ts';

const DAY = 1440;
const HOUR = 60;

/** As they stand on booking pages. */
export const DOW_LABEL: readonly string[] = DAY_NAMES_SHORT;

/** "9:30AM"; whole hours without their minutes. */
export function format12Hour(minutes: number): string {
  const inDay = ((minutes % DAY) + DAY) % DAY;
  const hour = Math.floor(inDay / HOUR);
  const rest = inDay % HOUR;
  return `${hour % 12 || 12}${rest ? `:${String(rest).padStart(2, '0')}` : ''}${hour < 12 ? 'AM' : 'PM'}`;
}

/** The length of an appointment. */
export function formatMinutes(minutes: number, t: Translate): string {
  if (minutes === DAY) return t('booking.setup.duration.fullDay');
  if (minutes < HOUR) return t('booking.setup.duration.minutes', { count: minutes });
  return t('booking.setup.duration.hours', { count: Math.round((minutes / HOUR) * 10) / 10 });
}

/** How days and times are said. */
export interface HoursWords {
  day(day: number): string;
  time(minutes: number): string;
}

const ON_BOOKING_PAGES: HoursWords = { day: (day) => DOW_LABEL[day]!, time: format12Hour };

/** In one line, "Mon–Fri · 9AM–5PM; Sat · 10AM–12PM"; null without any. */
export function formatWeeklyRulesForDisplay(
  rules: readonly Partial<WeeklyRule>[] | undefined,
  words: HoursWords = ON_BOOKING_PAGES,
): string | null {
  if (!Array.isArray(rules)) return null;
  const open = rules
    .filter(({ dayOfWeek, start, end }) => typeof dayOfWeek === 'number' && start && end)
    .sort((a, b) => a.dayOfWeek - b.dayOfWeek);
  const hours = new Map<number, string[]>();
  for (const { dayOfWeek, start, end } of open)
    hours.set(dayOfWeek, [
      ...(hours.get(dayOfWeek) ?? []),
      `${prettyTime(start, words)}–${prettyTime(end, words)}`,
    ]);
  const groups = Map.groupBy(hours.keys(), (day) => [...new Set(hours.get(day))].join(', '));
  return [...groups].map(([told, days]) => `${dayRuns(days, words)} · ${told}`).join('; ') || null;
}

/** "Mon–Wed, Fri" for days in their order. */
function dayRuns(days: readonly number[], { day }: HoursWords): string {
  return days
    .filter((one) => !days.includes(one - 1))
    .map((first) => {
      let last = first;
      while (days.includes(last + 1)) last++;
      return last === first ? day(first) : `${day(first)}–${day(last)}`;
    })
    .join(', ');
}

/** "09:00" as "9AM". */
function prettyTime(time: string, words: HoursWords): string {
  const minutes = minutesOf(time);
  return Number.isNaN(minutes) ? time : words.time(minutes);
}
