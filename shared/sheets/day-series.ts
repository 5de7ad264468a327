// Days and hours that go on as people begin them: every day, every second week, the last day of each month, every half an hour.
import { type DateParts, partsOfSerial, shiftMonths } from './formula/date-serials.ts';
import { monthNames } from './formula/month-names.ts';

/** What comes so many steps behind the first; null for fewer than two, and for steps of different size. */
export function momentsFrom(begun: readonly number[]): ((at: number) => number) | null {
  const [first, second] = begun;
  if (first === undefined || second === undefined) return null;
  const goOn = (next: (at: number) => number) =>
    begun.every((number, at) => Math.abs(next(at) - number) < MINUTE / 2);
  const parts = partsOfSerial(first);
  const months = monthOf(partsOfSerial(second)) - monthOf(parts);
  const isLastDay = partsOfSerial(first + 1).d === 1;
  const byMonths = (at: number) => shiftMonths(parts, months * at, isLastDay) + (first % 1);
  if (first >= 1 && months !== 0 && goOn(byMonths)) return byMonths;
  const bySteps = (at: number) => first + (second - first) * at;
  return goOn(bySteps) ? bySteps : null;
}

export interface WrittenMoment {
  text: string;
  number: number;
}

/** Writes others as these are: "3.1.27", "Jan 3, 2027", "08:30". Null where nobody could tell how. */
export function momentWriter(
  begun: readonly WrittenMoment[],
  lang: string,
): ((number: number) => string) | null {
  const like = begun[0];
  if (!like) return null;
  for (const roles of ROLES) {
    for (const digits of [1, 2]) {
      const write = (number: number) => writtenLike(like, number, { roles, digits, lang });
      if (begun.every(({ text, number }) => write(number) === text)) return write;
    }
  }
  return null;
}

/** What the numbers of a day stand for, in their order; with "dy", the month has its name. */
const ROLES = ['dmy', 'mdy', 'ymd', 'dy', 'hi'] as const;

interface Way {
  roles: (typeof ROLES)[number];
  /** How many a day, a month or an hour has at least. */
  digits: number;
  lang: string;
}

function writtenLike({ text, number }: WrittenMoment, other: number, { roles, digits, lang }: Way): string {
  const [from, to] = [partsOfSerial(number), partsOfSerial(other)];
  const minutes = Math.round(other / MINUTE);
  let at = 0;
  return text.replace(/\d+|\p{L}{3,}/gu, (piece) => {
    if (/^\p{L}/u.test(piece)) return roles === 'dy' ? monthLike(piece, from, to, lang) : piece;
    const role = roles[at++] as 'd' | 'm' | 'y' | 'h' | 'i' | undefined;
    if (role === undefined) return piece;
    if (role === 'y') return piece.length > 2 ? String(to.y) : String(to.y % 100).padStart(2, '0');
    if (role === 'i') return String(minutes % 60).padStart(2, '0');
    return String(role === 'h' ? Math.floor(minutes / 60) : to[role]).padStart(digits, '0');
  });
}

/** In the same language, and as long or as short. */
function monthLike(name: string, from: DateParts, to: DateParts, lang: string): string {
  for (const each of [lang, 'en']) {
    const form = monthNames(each, from.m).indexOf(name.toLowerCase());
    const other = monthNames(each, to.m)[form];
    if (!other) continue;
    if (name === name.toLowerCase()) return other;
    return name === name.toUpperCase() ? other.toUpperCase() : other[0]!.toUpperCase() + other.slice(1);
  }
  return name;
}

function monthOf({ y, m }: DateParts): number {
  return y * 12 + m;
}

const MINUTE = 1 / 1440;
