// How a course's lessons, days and classes are put into words.
import type { Translate } from '../../core/words/translate.ts';
import type { CourseArtifact, Lesson, MissingLesson } from './course.ts';

export const DEFAULT_CLASS_TIME = '09:00';

/** "Lesson 3: Fractions" is the label "Lesson 3" and the rest "Fractions". */
export function splitLessonTitle({ title, lessonNumber, keyword }: Lesson): {
  label: string | null;
  rest: string;
} {
  const whole = title.trim();
  if (typeof lessonNumber !== 'number' || !keyword) return { label: null, rest: whole };
  const numbers = [...whole.matchAll(/\d+(?:[.,]\d+)?/g)];
  const own = numbers.find(([digits]) => Number(digits.replace(',', '.')) === lessonNumber);
  const rest = own ? whole.slice(own.index + own[0].length).replace(/^[\s:.\-–—·)]+/, '') : whole;
  return { label: `${keyword} ${lessonNumber}`, rest };
}

/** "Today", "Yesterday", or the day of the week. Dates are YYYY-MM-DD. */
export function classDayWord(classDate: string, locale: string, today = localDate(new Date())): string {
  const days = (Date.parse(classDate) - Date.parse(today)) / DAY_MS;
  if (days === 0 || days === -1) {
    try {
      const [first = '', ...rest] = new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }).format(
        days,
        'day',
      );
      return first.toLocaleUpperCase(locale) + rest.join('');
    } catch {
      // The day has a name too.
    }
  }
  return weekdayName(new Date(classDate).getUTCDay(), locale);
}

/** Sunday is 0. Empty for what is no day. */
export function weekdayName(day: number, locale: string, weekday: 'long' | 'short' = 'long'): string {
  const date = new Date(A_SUNDAY + day * DAY_MS);
  const style = { weekday, timeZone: 'UTC' };
  return formatted(date, locale, style) || formatted(date, undefined, style);
}

/** "Tuesday 19:05", by the clock of the course's place. */
export function nextClassPhrase(
  { nextClassAt, timezone }: Pick<CourseArtifact, 'nextClassAt' | 'timezone'>,
  locale: string,
): string {
  if (!nextClassAt) return '';
  const clock = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const;
  return formatted(new Date(nextClassAt), locale, {
    weekday: 'long',
    ...clock,
    timeZone: timezone || undefined,
  });
}

/** What Vyr is asked for, to write the lesson that is missing. */
export function makePromptFor({ keyword, number, previous }: MissingLesson, t: Translate): string {
  const lesson = `${keyword} ${number}`;
  return previous
    ? t('course.promptAfter', { lesson, previous: previous.title })
    : t('course.prompt', { lesson });
}

export function deviceTimeZone(): string {
  return new Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC';
}

const DAY_MS = 86_400_000;
const A_SUNDAY = Date.UTC(2023, 0, 1);

function localDate(now: Date): string {
  return new Date(Date.UTC(now.getFullYear(), now.getMonth(), now.getDate())).toISOString().slice(0, 10);
}

function formatted(date: Date, locale: string | undefined, style: Intl.DateTimeFormatOptions): string {
  try {
    return new Intl.DateTimeFormat(locale, style).format(date);
  } catch {
    return '';
  }
}
