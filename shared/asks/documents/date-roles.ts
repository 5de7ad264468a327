// What the dates of a document are, and the month that a bill is for.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { fieldWords } from '../fields/field-words.ts';
import { allMatches } from '../fields/value-forms.ts';
import type { DateOrder } from '../records/doc-record.ts';
import { TakenSpans } from '../text/taken-spans.ts';
import { columnLabelOf } from './columns.ts';
import { type DateFind, datesOn } from './dates.ts';
import { monthKeys } from './literals/month-keys.ts';

export type DateRole = 'due' | 'issued' | 'period' | 'paid' | 'expiry' | 'birth' | 'start';

/**
 * `start` and `end` are places within the one line, not within the whole document. A date for
 * which no role is found is left out altogether.
 */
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
        "date d'échéance|échéance|date limite de paiement|fällig am|fälligkeitsdatum|zahlbar bis|abbuchung am|scadenza|da pagare entro|vervaldatum|uiterlijk betalen|data limite de pagamento|a pagar até",
        ...fieldWords('due.date'),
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
    re: phraseRe([...fieldWords('expiry.date'), 'exp'].map(plainApostrophes)),
  },
  {
    role: 'birth',
    re: phraseRe([...fieldWords('birth.date')].map(plainApostrophes)),
  },
  {
    role: 'issued',
    re: phraseRe([
      ...fieldWords('invoice.date').map(plainApostrophes),
      ...listed(
        'statement date|invoice date|bill date|billing date|closing date|bill issued|date of bill|date prepared',
      ),
      ...listed(
        'ngày hóa đơn|ngày ký|fecha de factura|date de facture|date de la facture|rechnungsdatum|datum',
      ),
    ]),
  },
  {
    role: 'start',
    re: phraseRe(
      listed(
        'empieza el|comienza el|commence le|débute le|inizia il|comincia il|beginnt am|begint op|começa em|zaczyna się|start date|starts on|starts|start|begins on|begins|cover from|cover starts|effective date|effective from|effective|move in date|beginn|beginnt am|mietbeginn|vertragsbeginn|versicherungsbeginn|inicio|fecha de inicio|fecha de alta|début|date de début|date d’effet|prise d’effet|inizio|data inizio|decorrenza|início|data de início|ingangsdatum|begindatum|data rozpoczęcia|początek|ngày bắt đầu|hiệu lực từ',
      ),
    ),
  },
  {
    role: 'period',
    re: phraseRe(
      [
        'service period|billing period|statement period|pay period|period ending|period|service from|from|to|through|thru',
        'kỳ hóa đơn|kỳ thanh toán|từ ngày|đến ngày|periodo de facturación|periodo|desde|hasta|période|période du|du|au',
        'abrechnungszeitraum|zeitraum|monat|vom|bis|periodo di fornitura|mese|período|período de faturação|mês',
      ].flatMap(listed),
    ),
  },
];

/** How far before a date its label may end. */
const LABEL_REACH = 48;

/** The dates of a document with what they are, by a label before them or at the head of their column. */
export function datesWithRoles(lines: readonly string[], order: DateOrder): RoleDate[] {
  // Finds keep the order of the lines, on which callers rely: `dueOn` takes the first date that is
  // due, `billDate` the last of a role.
  return lines.flatMap((line, at) => {
    const dates = datesOn(line, order);
    if (dates.length === 0) return [];
    const labels = dateLabelsOn(line);
    const words = allMatches(line, WORDS);
    // Moves only forward over the labels, so dates and labels must both be in order of place. In
    // return, a line with thousands of dates is walked once.
    let next = 0;
    return dates.flatMap((date) => {
      while (next < labels.length && labels[next]!.end <= date.start) next++;
      // The last label that ends before the date. It isn't used up: in "period 1/6/2024 -
      // 30/6/2024" both dates get `period`. Before any label, the index is -1 and this is
      // undefined.
      const label = labels[next - 1];
      if (label && date.start - label.end <= LABEL_REACH) return [{ ...date, line: at, role: label.role }];
      // Words are in order, so the first and the last tell whether any lies outside the date. The
      // month in "15 March 2024" lies inside and does no harm, but "See you on 12/12/2024" must
      // not take a label from a column.
      const standsAlone =
        words.length === 0 || (words[0]!.start >= date.start && words.at(-1)!.end <= date.end);
      const role = standsAlone ? columnRole(lines, at) : undefined;
      return role ? [{ ...date, line: at, role }] : [];
    });
  });
}

/**
 * Shorter words don't count, so "am 12.05.2024" can still stand under its label.
 */
const WORDS = /\p{L}{3,}/gu;

function columnRole(lines: readonly string[], at: number): DateRole | undefined {
  const label = columnLabelOf(lines, at);
  // Of several labels on the line, the last one holds. A label that names no role leaves the date
  // without one.
  return label < 0 ? undefined : dateLabelsOn(lines[label]!).at(-1)?.role;
}

function dateLabelsOn(line: string): { start: number; end: number; role: DateRole }[] {
  // Labels are found in the folded text but measured against dates in the line as written, so
  // folding must keep each character's place.
  const folded = plainApostrophes(fold(line));
  // Shared by all roles, so the order of `DATE_LABELS` decides: "cover from" goes to `start`, and
  // its "from" is no longer free for `period`.
  const taken = new TakenSpans(line.length);
  // Matches come grouped by role; the sort puts them in the order of the line, which the walk in
  // `datesWithRoles` needs.
  return DATE_LABELS.flatMap(({ role, re }) =>
    allMatches(folded, re)
      .filter(({ start, end }) => taken.take(start, end))
      .map(({ start, end }) => ({ start, end, role })),
  ).sort((a, b) => a.start - b.start);
}

const HEAD_LINES = 12;

/** The words by which the head of a bill says which month it is for. */
export const MONTH_FOR =
  /(?<!\p{L})(?:(?:rent|bill|invoice|statement|payment|charges?|usage|service|due)\s{1,3}for|for the month|month of|(?:billing|statement|service) month|(?:billing |pay |statement |service )?period|period[eo](?: de facturacion| di fornitura)?|periode|(?:abrechnungs)?zeitraum|mese|mes|monat|ky hoa don|thang|\p{L}{0,12}abrechnung|rent$|loonstrook|busta paga|nomina|extrato)(?!\p{L})/u;

/** The first day of the month that a bill is for, as its head tells it. */
export function statedMonth(lines: readonly string[]): string | undefined {
  // A line with a full date is passed over, as its dates can get the role `period` instead. Of the
  // months left, the first holds.
  const stated = lines
    .slice(0, HEAD_LINES)
    .flatMap((line) =>
      MONTH_FOR.test(fold(line)) && datesOn(line, 'dmy').length === 0 ? [...monthKeys(line)] : [],
    );
  // With no month found this stays undefined, and `billDate` goes on to the dates. The "-01" makes
  // `isWithin` compare by month, so a bill for June 2024 counts in a range from 2024-06-10.
  return stated[0] && `${stated[0]}-01`;
}

/**
 * `DATE_LABELS` calls this further up while the module loads, which works because function
 * declarations are hoisted; a `const` here would throw.
 */
function listed(text: string): string[] {
  return plainApostrophes(text).split('|');
}

/** "Date d’expiration" and "Date d'expiration" are one label. */
function plainApostrophes(text: string): string {
  return text.replaceAll('’', "'");
}
