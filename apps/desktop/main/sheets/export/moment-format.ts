// A workbook keeps a date as a number, and the sheet shows it as its text. Both together tell the format that the workbook
// had: 45657, shown as "12/31/24", was "mm/dd/yy".
import { partsOfSerial } from '#shared/sheets/formula/date-serials.ts';
import { isOfOurTime } from '#shared/sheets/formula/written-days.ts';

/** The number format that shows the number as this text; null where the text is no date or time of it. */
export function momentFormat(text: string, serial: number): string | null {
  if (!(serial >= 0 && serial < LAST_SERIAL) || text.length > LONGEST) return null;
  const [time] = TIME.exec(text) ?? [];
  // "14:20 Uhr"
  const [behind = ''] = (time && /(?<=\d)\s*\p{L}+$/u.exec(text.slice(text.indexOf(time)))) || [];
  if (time && behind && !time.endsWith(behind)) {
    const code = momentFormat(text.slice(0, -behind.length), serial);
    return code && `${code}"${behind}"`;
  }
  const day = dayFormat(time ? text.replace(time, '') : text, serial);
  if (day === null || (!time && !isOfDay(day, serial))) return null;
  if (!time) return day;
  const code = timeFormat(time, serial);
  const isFirst = text.trimStart().startsWith(time);
  return code && (isFirst ? `${code}${day}` : `${day}${code}`);
}

/** 2024-12-31, 12:30:00, or both. `hasTime`: midnight is written out, too. */
export function momentText(serial: number, hasTime = false): string {
  const seconds = Math.round(serial * 86_400);
  const time = [Math.floor(seconds / 3600) % 24, Math.floor(seconds / 60) % 60, seconds % 60]
    .map(two)
    .join(':');
  if (serial < 1) return serial < 0 ? String(serial) : time;
  const { y, m, d } = partsOfSerial(Math.floor(seconds / 86_400));
  const day = `${String(y).padStart(4, '0')}-${two(m)}-${two(d)}`;
  return hasTime || seconds % 86_400 ? `${day} ${time}` : day;
}

/** 38:45:00, where hours were added up. */
export function lengthText(days: number): string {
  const seconds = Math.round(Math.abs(days) * 86_400);
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60];
  return `${days < 0 ? '-' : ''}${parts.map(two).join(':')}`;
}

/** The end of the year 9999. */
const LAST_SERIAL = 2_958_466;
const LONGEST = 60;
const TIME =
  /\d{1,5}:\d{2}(?::\d{2})?(?: ?[AP]M)?|\d{1,2}(?:[時时시]| ?h) ?\d{2}(?:[分분](?: ?\d{2}[秒초])?)?/i;
const MONTHS = 'January February March April May June July August September October November December'.split(
  ' ',
);
const WEEKDAYS = 'Saturday Sunday Monday Tuesday Wednesday Thursday Friday'.split(' ');

/** What follows a number in Chinese, Japanese and Korean, and says what it counts. */
const SIGNS: Record<string, string> = { 年: 'y', 月: 'm', 日: 'd', 년: 'y', 월: 'm', 일: 'd' };

/** 5 may be shown as "(5)" or "5日" and is no day. A single part of a day shows one when it can't be the number. */
function isOfDay(format: string, serial: number): boolean {
  const parts = format.replace(/"[^"]*"/g, ' ').match(/\p{L}+/gu) ?? [];
  return parts.length > 1 || isOfOurTime(serial) || (serial > 366 && /mmm|ddd|yyyy|"/.test(format));
}

function timeFormat(text: string, serial: number): string | null {
  const [, hour = '', minute, second, half] = /^(\d+)\D+(\d+)(?:\D+(\d+))?( ?[AP]M|[分秒분초])?$/i.exec(text)!;
  const seconds = Math.round(serial * 86_400);
  const minutes = Math.floor(seconds / 60);
  if (Number(minute) !== minutes % 60 || (second && Number(second) !== seconds % 60)) return null;
  const hours = Math.floor(minutes / 60);
  if (!text.includes(':')) {
    const codes = ['h'.repeat(hour.length), 'mm', 'ss'];
    const format = text.replace(/\d+|\D+/g, (part) => (/\d/.test(part) ? codes.shift()! : `"${part}"`));
    return Number(hour) === hours % 24 ? format : null;
  }
  const rest = `:mm${second ? ':ss' : ''}`;
  if (half) return Number(hour) % 12 === hours % 12 ? `${'h'.repeat(hour.length)}${rest} AM/PM` : null;
  if (Number(hour) === hours % 24) return 'h'.repeat(hour.length) + rest;
  return Number(hour) === hours ? `[h]${rest}` : null;
}

/**
 * Every number of the text must be one of the day's, and each stands once. So must every word, unless all of the day is there: then
 * others may stand between, as in "3 de March de 2026".
 */
function dayFormat(text: string, serial: number): string | null {
  if (!/^[\p{L}\d\s./,-]*$/u.test(text)) return null;
  const { y, m, d } = partsOfSerial(Math.floor(serial));
  const month = MONTHS[m - 1]!;
  const weekday = WEEKDAYS[Math.floor(serial) % 7]!;
  const isNamed = new RegExp(`(?<!\\p{L})(?:${month}|${month.slice(0, 3)})(?!\\p{L})`, 'u').test(text);
  // In 3/14/97 the 14 has no zero that it could leave out, but the 3 has.
  const isPadded = !/(?<!\d)\d(?!\d)/.test(text);
  const counted = (kind: 'm' | 'd', number: number): Part[] => {
    const codes: Part[] = [
      [kind, two(number), kind + kind],
      [kind, String(number), kind],
    ];
    return isPadded ? codes : codes.reverse();
  };
  const [days, months] = [counted('d', d), counted('m', m)];
  // 3.3.2026 begins with the day, 3/3/2026 and 2026.3.3 tell the month first.
  const beginsWithDay = /^\D*\d{1,2}\./.test(text);
  const parts: Part[] = [
    ['y', String(y), 'yyyy'],
    ['m', month, 'mmmm'],
    ['m', month.slice(0, 3), 'mmm'],
    ['w', weekday, 'dddd'],
    ['w', weekday.slice(0, 3), 'ddd'],
    ...(isNamed ? days : beginsWithDay ? [...days, ...months] : [...months, ...days]),
    ['y', two(y % 100), 'yy'],
  ];
  const used = new Set<string>();
  let [isWhole, hasOthers] = [true, false];
  let format = text.replace(/\d+|\p{L}+/gu, (part, at: number) => {
    if (SIGNS[part] && /\d/.test(text[at - 1] ?? '')) return `"${part}"`;
    const unit = SIGNS[text[at + part.length] ?? ''];
    const found = parts.find(([kind, shown]) => !used.has(kind) && shown === part && (!unit || kind === unit));
    if (!found && /\p{L}/u.test(part)) {
      hasOthers = true;
      return `"${part}"`;
    }
    if (!found) isWhole = false;
    used.add(found?.[0] ?? '');
    return found?.[2] ?? '';
  });
  if (hasOthers && !used.has('m') && used.has('y') && used.has('d')) {
    const others = format.match(OTHER_NAME)?.length;
    const codes = others === 2 && !used.has('w') ? ['dddd', 'mmmm'] : ['mmmm'];
    if (others === codes.length) {
      format = format.replace(OTHER_NAME, () => codes.shift()!);
      used.add('m');
    }
  }
  if (hasOthers && !['y', 'm', 'd'].every((kind) => used.has(kind))) return null;
  // Behind a part of a date, a bare point would begin a fraction of a second.
  return isWhole ? format.replaceAll('.', '\\.') : null;
}

/** Between the day and its year stands the month, in whatever language: "Freitag, 5. März 2026", "5 de marzo de 2026". */
const OTHER_NAME = /"\p{L}{3,}"/gu;

type Part = [kind: 'y' | 'm' | 'w' | 'd', shown: string, code: string];

function two(number: number): string {
  return String(number).padStart(2, '0');
}
