// When holidays are. Those that people remember by the days around them take these days along.

import { FIRST_YEAR, MOON_DAYS } from '../data/moon-days.ts';
import type { HolidayKey } from './holiday-names.ts';
import { DAY, ymd } from './windows.ts';

/**
 * The end is the midnight after the last day and is itself outside: Christmas, three days from 24
 * December, ends at the start of the 27th.
 */
export type HolidayWindow = [from: number, to: number];

/** The day from which a holiday counts in a year, and how many days it lasts. */
type Rule = (year: number) => [first: number | undefined, days: number];

/** Easter Sunday, at midnight. */
export function easterDay(year: number): number {
  // The well-known Gregorian reckoning: `a` is the year's place in the 19-year moon cycle, `h`
  // leads to the spring full moon and `l` to the Sunday after it.
  const a = year % 19;
  const b = Math.floor(year / 100);
  const c = year % 100;
  const d = Math.floor(b / 4);
  const e = b % 4;
  const f = Math.floor((b + 8) / 25);
  const g = Math.floor((b - f + 1) / 3);
  const h = (19 * a + b - d - g + 15) % 30;
  const i = Math.floor(c / 4);
  const k = c % 4;
  const l = (32 + 2 * e + 2 * i - h - k) % 7;
  const m = Math.floor((a + 11 * h + 22 * l) / 451);
  // Month and day packed into one number, 31 to a month. For 2024, h is 4, l is 5 and m is 0,
  // which gives 123: month 3, remainder 30, so 31 March.
  const days = h + l - 7 * m + 114;
  return ymd(year, Math.floor(days / 31), (days % 31) + 1);
}

/** When a holiday falls in a year; nothing where that isn't known. */
export function holidayIn(key: HolidayKey, year: number): HolidayWindow | null {
  const [first, days] = RULES[key](year);
  return first === undefined ? null : [first, first + days * DAY];
}

const SUNDAY = 0;
const MONDAY = 1;
const THURSDAY = 4;

const RULES: Record<HolidayKey, Rule> = {
  newyear: fixed(1, 1),
  newyearseve: fixed(12, 31),
  valentines: fixed(2, 14),
  womensday: fixed(3, 8),
  stpatrick: fixed(3, 17),
  aprilfools: fixed(4, 1),
  mothersday: weekday(5, SUNDAY, 2),
  fathersday: weekday(6, SUNDAY, 3),
  mlkday: weekday(1, MONDAY, 3),
  presidentsday: weekday(2, MONDAY, 3),
  // The last Monday of May is the first one from the 25th on.
  memorialday: (year) => [firstWeekday(year, 5, 25, MONDAY), 1],
  juneteenth: fixed(6, 19),
  july4: fixed(7, 4),
  bastilleday: fixed(7, 14),
  laborday: weekday(9, MONDAY, 1),
  mayday: fixed(5, 1),
  columbusday: weekday(10, MONDAY, 2),
  halloween: fixed(10, 31),
  allsaints: fixed(11, 1, 2),
  veteransday: fixed(11, 11),
  thanksgiving: weekday(11, THURSDAY, 4),
  // The day after the fourth Thursday isn't always the fourth Friday: in 2024 that Friday was the
  // 22nd, but Black Friday was the 29th.
  blackfriday: (year) => [firstWeekday(year, 11, 22, THURSDAY) + DAY, 1],
  christmaseve: fixed(12, 24),
  christmas: fixed(12, 24, 3),
  boxingday: fixed(12, 26),
  carnival: fromEaster(-51, 5),
  goodfriday: fromEaster(-2, 1),
  easter: fromEaster(-2, 4),
  pentecost: fromEaster(49, 2),
  cny: byMoon('lunar', -1, 8),
  tet: byMoon('tet', -1, 8),
  hungkings: byMoon('hungKings'),
  reunification: fixed(4, 30),
  vnnational: fixed(9, 2),
  cnnational: fixed(10, 1, 7),
  dragonboat: byMoon('dragonBoat'),
  midautumn: byMoon('midAutumn', -1, 3),
  teachersday: fixed(11, 20),
  goldenweek: fixed(4, 29, 7),
  obon: fixed(8, 13, 4),
  ramadan: byMoon('ramadan', 0, 30),
  eid: byMoon('eidFitr', 0, 3),
  eidadha: byMoon('eidAdha', 0, 4),
  passover: byMoon('passover', -1, 8),
  hanukkah: byMoon('hanukkah', -1, 9),
  diwali: byMoon('diwali', -2, 5),
};

function fixed(month: number, day: number, days = 1): Rule {
  return (year) => [ymd(year, month, day), days];
}

/** The nth such day of a month. */
function weekday(month: number, day: number, n: number): Rule {
  // The nth such weekday lies between day 7n - 6 and day 7n, so the fourth Thursday is the first
  // one from the 22nd on.
  return (year) => [firstWeekday(year, month, 7 * n - 6, day), 1];
}

function firstWeekday(year: number, month: number, from: number, day: number): number {
  const start = ymd(year, month, from);
  // Adding 7 keeps the remainder from going negative. From Saturday, 25 May 2024, to Monday: (1 -
  // 6 + 7) % 7 = 2, so the 27th.
  return start + ((day - new Date(start).getUTCDay() + 7) % 7) * DAY;
}

/**
 * Offsets count from Easter Sunday: carnival, at -51 for 5 days, runs from Friday to Shrove
 * Tuesday.
 */
function fromEaster(offset: number, days: number): Rule {
  return (year) => [easterDay(year) + offset * DAY, days];
}

function byMoon(name: keyof typeof MOON_DAYS, offset = 0, days = 1): Rule {
  return (year) => {
    // A year is found by its position alone, so the list needs an entry for each year from
    // FIRST_YEAR on, without gaps. Years before or after the list give undefined, and holidayIn
    // then answers null.
    const written = MOON_DAYS[name].trim().split(/\s+/)[year - FIRST_YEAR];
    if (!written) return [undefined, days];
    // An entry is month and day in two digits each: 0210 with offset -1 starts on 9 February.
    return [ymd(year, Number(written.slice(0, 2)), Number(written.slice(2))) + offset * DAY, days];
  };
}
