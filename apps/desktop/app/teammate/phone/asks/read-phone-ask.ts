// Makes filters for the phone's search out of what a person asks: kinds, times, lengths, an order and a number; and the words
// that remain.
import { mayBeFilmed } from '#shared/asks/reader/implied-kinds.ts';
import type { AskReading, ClosedFilter, SortOrder } from '#shared/asks/records/ask-reading.ts';
import type { TimeReading } from '#shared/asks/records/time-reading.ts';
import { DAY, dateOf, OPEN_FROM, OPEN_TO } from '#shared/asks/time/windows.ts';
import type { PhoneAskWire, TimeWindow } from '../native/photo-records.ts';
import { phoneContent } from './phone-content.ts';

export interface PhoneAsk {
  /** What is looked for; may be empty. */
  text: string;
  wire: PhoneAskWire;
  /** What lies in these is preferred, if anything does. */
  primary: TimeWindow[];
  count: number | null;
  /** It asks for nearly everything: what is found isn't the whole answer. */
  broad?: true;
  /** A holiday without its year, in each of the past years. */
  occasion?: TimeWindow[];
}

export interface PhoneAskOptions {
  /** The device's offset from UTC at an instant, in minutes; east is positive. */
  tzMinAt?: (instant: number) => number;
  appLang?: string;
}

export function deviceTzMinAt(instant: number): number {
  return -new Date(instant).getTimezoneOffset();
}

/** The instant at which the device's clock shows `wall`. */
export function instantOf(wall: number, tzMinAt: (instant: number) => number): number {
  const near = wall - tzMinAt(wall) * 60_000;
  return wall - tzMinAt(near) * 60_000;
}

/** Null when nothing can be read. */
export function readPhoneAsk(
  text: string,
  { constraints, order, softWindows }: AskReading,
  { tzMinAt = deviceTzMinAt, appLang = 'en' }: PhoneAskOptions = {},
): PhoneAsk | null {
  const { keywords, consumed, when, filters } = constraints;
  const count = constraints.count ?? order.count;
  const windowOf = (time: TimeReading): TimeWindow[] => {
    const { from, to, approx, margin } = time;
    if (from === undefined || to === undefined) return [];
    const around = approx ? margin * DAY : 0;
    const [first, end] = [Math.max(from - around, OPEN_FROM), Math.min(to + around, OPEN_TO)];
    return [[instantOf(first, tzMinAt), instantOf(end, tzMinAt) - 1]];
  };
  // A holiday without its year is an occasion: any year will do.
  const dated = when.filter(({ kind, free }) => !(kind === 'holiday' && free));
  const isAlsoFilm = constraints.kinds.includes('image') && mayBeFilmed(text);
  const kinds = isAlsoFilm ? [...constraints.kinds, 'video'] : constraints.kinds;
  const wire: PhoneAskWire = {
    ...some('kinds', [...new Set(kinds.flatMap((kind) => KINDS[kind] ?? []))]),
    ...some('months', [...new Set(dated.flatMap(({ months = [] }) => months))]),
    ...some('windows', dated.flatMap(windowOf)),
    ...durationOf(filters),
    ...sortOf(order.sort),
  };
  const words = phoneContent(text, keywords, consumed, appLang, count);
  const content = withoutYears(words, dated);
  const primary = isDated(wire) ? [] : softWindows.filter(({ kind }) => kind !== 'holiday').flatMap(windowOf);
  if (!content && Object.keys(wire).length === 0 && count === null && primary.length === 0) return null;
  const isBroad = !content && count === null && !isDated(wire) && !wire.dur && !wire.sort;
  return { text: content, wire, primary, count, ...(isBroad && { broad: true }) };
}

/** "Christmas photos 2025": the year is that of the time, and no word to look for. */
function withoutYears(words: string, times: readonly TimeReading[]): string {
  const isCovered = (word: string): boolean =>
    /^(?:19|20)\d\d$/.test(word) &&
    times.some(({ from, to }) => [from, to].some((at) => at !== undefined && dateOf(at).y === Number(word)));
  return words
    .split(' ')
    .filter((word) => !isCovered(word))
    .join(' ');
}

export function isDated({ windows, months }: PhoneAskWire): boolean {
  return Boolean(windows?.length || months?.length);
}

const KINDS: Record<string, NonNullable<PhoneAskWire['kinds']>[number]> = {
  image: 'photo',
  photo: 'photo',
  video: 'video',
  screenshot: 'screenshot',
};
/** "A video of half a minute" may be so much shorter or longer. */
const ABOUT = 0.3;

function some<Name extends string, Item>(name: Name, items: Item[]): Partial<Record<Name, Item[]>> {
  return items.length > 0 ? ({ [name]: items } as Record<Name, Item[]>) : {};
}

function durationOf(filters: readonly ClosedFilter[]): Pick<PhoneAskWire, 'dur'> {
  const dur: NonNullable<PhoneAskWire['dur']> = {};
  for (const { key, op, value } of filters) {
    if (key !== 'duration') continue;
    if (op !== 'lt') dur.gt = op === 'gt' ? value : value * (1 - ABOUT);
    if (op !== 'gt') dur.lt = op === 'lt' ? value : value * (1 + ABOUT);
  }
  return Object.keys(dur).length > 0 ? { dur } : {};
}

function sortOf(sort: SortOrder | null): Pick<PhoneAskWire, 'sort'> {
  if (sort?.by === 'date') return { sort: sort.dir === 'desc' ? 'newest' : 'oldest' };
  if (sort?.by === 'duration') return { sort: sort.dir === 'desc' ? 'longest' : 'shortest' };
  return {};
}
