// What the dates of a document are, and the month that a bill is for.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { allMatches, isoDate } from '../fields/value-forms.ts';
import type { DateOrder } from '../records/doc-record.ts';
import { TakenSpans } from '../text/taken-spans.ts';
import { columnLabelOf } from './columns.ts';
import { plainApostrophes } from './concept-labels.ts';
import { type DateFind, datesOn, MONTHS_EN } from './dates.ts';

export type DateRole = 'due' | 'issued' | 'period' | 'paid' | 'expiry' | 'birth';

export interface RoleDate extends DateFind {
  line: number;
  role: DateRole;
}

/** What stands before a date and says what happens then; where two match at one place, the first holds. */
export const DATE_LABELS: readonly { role: DateRole; re: RegExp }[] = [
  {
    role: 'due',
    re: phraseRe(
      [
        'due date|payment due date|payment due|due by|due on|due|pay by|please pay by|pay before|autopay on|auto pay on|automatic payment',
        'autopay date|hạn thanh toán|ngày đến hạn|hạn nộp|hạn chót|thanh toán trước ngày',
        'fecha de vencimiento|vence el|vencimiento|fecha límite de pago|date limite de paiement|à payer avant le',
        "date d'échéance|échéance|fällig am|fälligkeitsdatum|zahlbar bis|abbuchung am",
      ].flatMap(listed),
    ),
  },
  {
    role: 'paid',
    re: phraseRe(
      [
        'payment received|payment received on|paid on|date paid|last payment|pay date|check date|payday|payment date',
        'ngày thanh toán|đã thanh toán|ngày trả lương|fecha de pago|date de paiement|zahlungsdatum|gezahlt am',
      ].flatMap(listed),
    ),
  },
  {
    role: 'expiry',
    re: phraseRe(
      [
        'expiry date|date of expiry|expiration date|expires on|expires|exp|valid until|valid thru|ngày hết hạn',
        'có giá trị đến|fecha de caducidad|válido hasta|date d’expiration|valable jusqu’au|gültig bis',
      ].flatMap(listed),
    ),
  },
  {
    role: 'birth',
    re: phraseRe(
      listed('date of birth|birth date|dob|ngày sinh|fecha de nacimiento|date de naissance|geburtsdatum'),
    ),
  },
  {
    role: 'issued',
    re: phraseRe(
      [
        'statement date|invoice date|bill date|billing date|date of issue|issue date|date issued|issued on|closing date',
        'bill issued|date of bill|date prepared|ngày lập|ngày hóa đơn|ngày phát hành|ngày ký|ngày cấp|fecha de emisión',
        "fecha de factura|fecha de expedición|date de facture|date d'émission|date de la facture|rechnungsdatum",
        'ausstellungsdatum|datum',
      ].flatMap(listed),
    ),
  },
  {
    role: 'period',
    re: phraseRe(
      [
        'service period|billing period|statement period|pay period|period ending|period|service from|from|to|through|thru',
        'kỳ hóa đơn|kỳ thanh toán|từ ngày|đến ngày|periodo de facturación|periodo|desde|hasta|période|période du|du|au',
        'abrechnungszeitraum|zeitraum|vom|bis',
      ].flatMap(listed),
    ),
  },
];

/** How far before a date its label may end. */
const LABEL_REACH = 48;

/** The dates of a document with what they are, by a label before them or at the head of their column. */
export function datesWithRoles(lines: readonly string[], order: DateOrder): RoleDate[] {
  return lines.flatMap((line, at) => {
    const dates = datesOn(line, order);
    if (dates.length === 0) return [];
    const labels = dateLabelsOn(line);
    const words = allMatches(line, WORDS);
    let next = 0;
    return dates.flatMap((date) => {
      while (next < labels.length && labels[next]!.end <= date.start) next++;
      const label = labels[next - 1];
      if (label && date.start - label.end <= LABEL_REACH) return [{ ...date, line: at, role: label.role }];
      const standsAlone =
        words.length === 0 || (words[0]!.start >= date.start && words.at(-1)!.end <= date.end);
      const role = standsAlone ? columnRole(lines, at) : undefined;
      return role ? [{ ...date, line: at, role }] : [];
    });
  });
}

const WORDS = /\p{L}{3,}/gu;

function columnRole(lines: readonly string[], at: number): DateRole | undefined {
  const label = columnLabelOf(lines, at);
  return label < 0 ? undefined : dateLabelsOn(lines[label]!).at(-1)?.role;
}

function dateLabelsOn(line: string): { start: number; end: number; role: DateRole }[] {
  const folded = plainApostrophes(fold(line));
  const taken = new TakenSpans(line.length);
  return DATE_LABELS.flatMap(({ role, re }) =>
    allMatches(folded, re)
      .filter(({ start, end }) => taken.take(start, end))
      .map(({ start, end }) => ({ start, end, role })),
  ).sort((a, b) => a.start - b.start);
}

const HEAD_LINES = 12;

/** The phrase by which the head of a bill says which month it is for. */
export const MONTH_FOR =
  /(?<!\p{L})(?:(?:rent|bill|invoice|statement|payment|charges?|usage|service|amount due|due)\s{1,3}for|for the month|month of|billing month|statement month|service month|thang)(?!\p{L})/u;

const MONTH_NAME = `(${MONTHS_EN.join('|').toLowerCase()})`;
const YEAR = '((?:19|20)\\d{2})(?!\\d)';
const NAMED_MONTH = new RegExp(`^${MONTH_NAME}\\s{0,3},?\\s{0,3}${YEAR}`);
const MONTH_RENT = new RegExp(`(?:^|\\s)${MONTH_NAME}\\s{0,3},?\\s{0,3}${YEAR}\\s{1,3}rent(?!\\p{L})`, 'u');
/** "Tháng 3/2026", "tháng 3 năm 2026" */
const MONTH_NUMBER = new RegExp(`^(\\d{1,2})\\s{0,3}(?:[/.-]|nam)\\s{0,3}${YEAR}`);

/** The first day of the month that a bill is for, as its head tells it. */
export function statedMonth(lines: readonly string[]): string | undefined {
  for (const line of lines.slice(0, HEAD_LINES)) {
    const folded = fold(line);
    const phrase = MONTH_FOR.exec(folded);
    if (!phrase) continue;
    const rest = folded
      .slice(phrase.index + phrase[0].length)
      .replace(/^\s*(?:the\s+)?(?:month\s+)?(?:of\s+)?(?::\s*)?/, '');
    const named = NAMED_MONTH.exec(rest) ?? MONTH_RENT.exec(folded);
    if (named) return isoDate(+named[2]!, monthOf(named[1]!), 1);
    const numbered = MONTH_NUMBER.exec(rest);
    const month = numbered && isoDate(+numbered[2]!, +numbered[1]!, 1);
    if (month) return month;
  }
  return undefined;
}

function monthOf(name: string): number {
  return MONTHS_EN.findIndex((month) => month.toLowerCase() === name) + 1;
}

function listed(text: string): string[] {
  return plainApostrophes(text).split('|');
}
