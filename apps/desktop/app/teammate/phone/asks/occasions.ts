// Dates that an ask implies and doesn't say: "my birthday last year" is looked for by its words in that year, and "Christmas"
// is every Christmas of the last years.
import { lastOccurrence } from '#shared/asks/reader/time-mentions.ts';
import type { AskReading } from '#shared/asks/records/ask-reading.ts';
import type { AskToken } from '#shared/asks/records/ask-token.ts';
import type { TimeReading, WhenReading } from '#shared/asks/records/time-reading.ts';
import { readWhen } from '#shared/asks/time/read-when.ts';
import { askTokens } from '#shared/asks/time/tokens.ts';
import { DAY, dateOf } from '#shared/asks/time/windows.ts';
import type { TimeWindow } from '../native/photo-records.ts';
import {
  deviceTzMinAt,
  instantOf,
  isDated,
  type PhoneAsk,
  type PhoneAskOptions,
  readPhoneAsk,
} from './read-phone-ask.ts';

export const OCCASION_YEARS = 8;
const MOST_WINDOWS = 16;

/** In a sentence, they may be somebody or a verb. Alone, they are the month. */
const MONTH_ALONE = /^(?:march|april|may|june|august)$/i;

/** `read` gives the ask reader's reading of a text. Null when nothing can be read. */
export function readPhoneAskWith(
  typed: string,
  read: (text: string) => AskReading,
  now: number,
  options: PhoneAskOptions = {},
): PhoneAsk | null {
  const q = MONTH_ALONE.test(typed.trim()) ? `in ${typed.trim()}` : typed;
  const tzMinAt = options.tzMinAt ?? deviceTzMinAt;
  const readOne = (text: string): PhoneAsk | null => {
    const reading = read(text);
    const ask = readPhoneAsk(text, reading, options);
    const latest = lastMonths(reading.constraints.when, now, tzMinAt);
    return ask && latest.length > 0 ? { ...ask, primary: latest } : ask;
  };
  const first = readOne(q);
  if (first && isDated(first.wire)) return first;
  let tokens: AskToken[];
  let times: WhenReading;
  try {
    tokens = askTokens(q);
    times = readWhen(tokens, { now, tzMin: tzMinAt(now) });
  } catch {
    return first;
  }

  const isPersonal = (at: number): boolean => times.personalSpans.some(([from, end]) => at >= from && at < end);
  const wordsWhere = (test: (at: number) => boolean): string =>
    tokens.flatMap(({ raw }, at) => (test(at) ? [raw] : [])).join(' ');
  const rest = times.personalSpans.length > 0 ? wordsWhere((at) => !isPersonal(at)) : '';
  const dated = rest ? readOne(rest) : null;
  if (dated && isDated(dated.wire)) {
    return { ...dated, text: [wordsWhere(isPersonal), dated.text].filter(Boolean).join(' ') };
  }

  const occasion = occasionWindows(times.when, now, tzMinAt);
  if (occasion.length === 0) return first;
  const { text = '', wire = {}, primary = [], count = null } = first ?? {};
  return { text: text || q.trim(), wire, primary, count, occasion };
}

/** "Photos from March" are those of the last one, if there are any. */
function lastMonths(
  when: readonly TimeReading[],
  now: number,
  tzMinAt: (instant: number) => number,
): TimeWindow[] {
  return when.flatMap((time): TimeWindow[] => {
    const { from, to } = lastOccurrence(time, now + tzMinAt(now) * 60_000)?.primary ?? {};
    return from === undefined || to === undefined
      ? []
      : [[instantOf(from, tzMinAt), instantOf(to, tzMinAt) - 1]];
  });
}

/** The newest first; none that is still to come. */
function occasionWindows(
  when: readonly TimeReading[],
  now: number,
  tzMinAt: (instant: number) => number,
): TimeWindow[] {
  const holiday = when.find(({ kind, free, inYear }) => kind === 'holiday' && free && inYear);
  if (!holiday) return [];
  const wallNow = now + tzMinAt(now) * 60_000;
  const { y: thisYear } = dateOf(wallNow);
  const windows: TimeWindow[] = [];
  for (let back = 0; back <= OCCASION_YEARS && windows.length < MOST_WINDOWS; back++) {
    const span = holiday.inYear!(thisYear - back);
    if (!span || span[0] > wallNow) continue;
    windows.push([instantOf(span[0] - DAY, tzMinAt), instantOf(span[1] + DAY, tzMinAt)]);
  }
  return windows;
}
