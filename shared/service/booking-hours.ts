// When a business can be booked. Its weekly rules are in its own time; a slot of the week is open when a rule covers it
// whole, and takes as many bookings at once as the rules allow.

export interface WeeklyRule {
  /** From 0, Sunday, to 6. */
  dayOfWeek: number;
  /** "09:00" */
  start: string;
  end: string;
  /** How many can come at once. */
  capacity: number;
  /** The rule is about one practitioner's time. */
  practitionerId?: string;
}

export const DAY_NAMES_SHORT = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;
export type Weekday = (typeof DAY_NAMES_SHORT)[number];

/** In minutes after midnight. */
export interface Slot {
  start: number;
  end: number;
}

/** Practitioners count together, and then the business's other rules don't. 0 when it is closed. */
export function cellCapacity(rules: readonly WeeklyRule[], day: number, { start, end }: Slot): number {
  const covering = rules.filter(
    (rule) => rule.dayOfWeek === day && minutesOf(rule.start) <= start && minutesOf(rule.end) >= end,
  );
  const practitioners = covering.filter(({ practitionerId }) => practitionerId);
  if (practitioners.length > 0) return practitioners.reduce((sum, { capacity }) => sum + capacity, 0);
  return Math.max(0, ...covering.map(({ capacity }) => capacity));
}

/** How many can come at once on a day, whoever sees them. */
export function dayDefaultCapacity(rules: readonly WeeklyRule[], day: number): number {
  const own = rules.filter(({ dayOfWeek, practitionerId }) => dayOfWeek === day && !practitionerId);
  return Math.max(0, ...own.map(({ capacity }) => capacity));
}

/** One slot after the other, from the first opening to the last closing; one long slot where none fits. */
export function slotsWithin(rules: readonly WeeklyRule[], minutes: number): Slot[] {
  const timed = rules.filter(({ start, end }) => minutesOf(start) < minutesOf(end));
  if (timed.length === 0 || !(minutes > 0)) return [];
  const open = Math.min(...timed.map(({ start }) => minutesOf(start)));
  const close = Math.max(...timed.map(({ end }) => minutesOf(end)));
  const count = Math.floor((close - open) / minutes);
  if (count === 0) return [{ start: open, end: close }];
  return Array.from({ length: count }, (_, at) => ({
    start: open + at * minutes,
    end: open + (at + 1) * minutes,
  }));
}

const WHOLE_DAY = 1440;

/**
 * The slots of one day, from its own opening on: a day that begins later than the others loses no time. What takes a whole
 * day takes all that is open of it; anything else that doesn't fit has none.
 */
export function slotsOfDay(rules: readonly WeeklyRule[], day: number, minutes: number): Slot[] {
  const own = rules.filter(({ dayOfWeek }) => dayOfWeek === day);
  return slotsWithin(own, minutes).filter(({ start, end }) => minutes >= WHOLE_DAY || end - start === minutes);
}

/** NaN for what is no time. */
export function minutesOf(time: string): number {
  const [, hours, minutes] = /^(\d{1,2}):(\d{2})$/.exec(time) ?? [];
  return Number(hours) * 60 + Number(minutes);
}

export function clockTime(minutes: number): string {
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  return `${String(hours).padStart(2, '0')}:${String(rest).padStart(2, '0')}`;
}
