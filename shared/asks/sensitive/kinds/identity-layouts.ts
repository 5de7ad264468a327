// Identity papers whose words can't be read, known by what stands on them: days of a life, and one long number.

import { type PaperText, PLAIN_DATE_RE } from './paper-text.ts';
import { looksLikeProse } from './term-blocks.ts';

/** What a long number is called that is no person's. */
export const NOT_A_PERSON =
  'invoice|inv|order|po|ref|reference|booking|confirmation|reservation|ticket|tracking|parcel|shipment|serial|s/n|model|imei|' +
  'phone|tel|fax|mobile|cell|call|hotline|whatsapp|zalo|zip|sku|ean|upc|barcode|item|product|batch|lot|isbn|case|claim|quote|quotation|' +
  'mrn|patient|patient id|medical record|chart|account|acct|a/c|meter|customer|client|contract|transaction|receipt|payment|tax|vat|ein|mst|ma so thue|hoa don|don hang|' +
  'dien thoai|sdt|dt|tai khoan|stk|so tk|ma van don|ma kh|khach hang|hop dong|factura|pedido|telefono|cuenta|facture|commande|compte|' +
  'rechnung|bestellung|kundennummer|telefon|konto|telephone|telefone|telefoon|телефон|fattura|fatura|factuur|faktura|faktur|' +
  'ordine|bestelling|zamowienie|заказ|siparis|pesanan|modelo|modell|modele|modello';
/**
 * It finds a whole word anywhere in the stretch it is given: "inv" counts in "inv 220001293" but
 * not in "invest". Without an i flag it needs text that is already folded to small letters.
 */
const NOT_A_PERSON_BEFORE = new RegExp(`(?<!\\p{L})(?:${NOT_A_PERSON})(?!\\p{L})`, 'u');
/** In scripts without spaces, or with other ones. */
const TELEPHONE_BEFORE = /電話|电话|전화|هاتف|फ\u093c?ोन|telepon/u;
/**
 * Eight to sixteen digits, with at most one space or hyphen between two of them and up to two
 * letters in front. A day such as "12 03 1980" has eight digits and would fit, which is why both
 * layouts blank the dates before they search.
 */
const LONG_NUMBER_RE = /(?<![\p{L}\p{N}+.,/-])(?:[a-z]{1,2} ?)?\d(?:[ -]?\d){7,15}(?![\p{L}\p{N}]|[.,/]\d)/gu;
const YEAR_IN_DATE_RE = /\d{4}|\d{2}$/;
const TIME_OF_DAY_RE = /(?<![\d:.])(?:[01]?\d|2[0-3]):[0-5]\d(?![\d:])|(?<![\d.])\d{1,2} ?[ap]m(?!\p{L})/u;

const ID_LAYOUT_TEXT = 700;
const ID_LAYOUT_TIGHT = 250;
const RECORD_TEXT = 3000;
const RECORD_FIELDS = 3;
const MOST_RECORD_LINES = 40;
const LIFE_SPAN_YEARS = 10;

/** A card: short lines, and no sums. */
export function idLayout(paper: PaperText): boolean {
  const { folded } = paper;
  if (folded.length > ID_LAYOUT_TEXT || paper.dates.length === 0) return false;
  // A line of eight words or more is taken for a sentence, and one such line rules the card out.
  if (folded.split('\n').some((line) => line.trim().split(/\s+/).length >= 8)) return false;
  const lifeDates = [...folded.matchAll(PLAIN_DATE_RE)].map(({ 0: date, index }) => [
    index,
    index + date.length,
  ]);
  // "12/08/1964 kr" also reads as money that begins at 1964, inside the day. Such a sum is not
  // held against the card.
  const amounts = paper.amounts.filter(
    (at) => !lifeDates.some(([start, end]) => at >= start! && at < end!),
  ).length;
  if (amounts >= 2 || personalNumbers(withoutDates(folded)).length === 0) return false;
  // Two days are enough beside the number, even with one sum left over. A single day says less, so
  // it also needs a text under 250 characters and no sum at all.
  return lifeDates.length >= 2 || (lifeDates.length === 1 && amounts === 0 && folded.length < ID_LAYOUT_TIGHT);
}

/** A form of labelled lines. */
export function recordLayout(paper: PaperText): boolean {
  const { folded } = paper;
  if (folded.length > RECORD_TEXT || looksLikeProse(folded)) return false;
  const lines = folded.split('\n').flatMap((line) => line.trim() || []);
  const fields = lines.filter(isField).length;
  if (lines.length <= RECORD_FIELDS || lines.length > MOST_RECORD_LINES || fields < RECORD_FIELDS) return false;
  const years = [...folded.matchAll(PLAIN_DATE_RE)].flatMap(([date]) => yearOf(date) ?? []);
  // 01.02.41 and 01.02.40 give 1941 and 2040, because yearOf puts two digits above 40 in the last
  // century: 99 years apart, a life. 40 and 39 give 2040 and 2039, and the stricter rule at the
  // end decides.
  const isLife = years.length > 1 && Math.max(...years) - Math.min(...years) >= LIFE_SPAN_YEARS;
  const blanked = withoutDates(folded);
  const hasNumber = personalNumbers(blanked).some((at) => {
    // What stands before the number on its own line. A number alone on its line has an empty head
    // and does not count.
    const head = blanked.slice(blanked.lastIndexOf('\n', at - 1) + 1, at);
    return /[:：]\s*$|\p{L}/u.test(head);
  });
  if (isLife) return hasNumber || fields > RECORD_FIELDS;
  if (TIME_OF_DAY_RE.test(blanked)) return false;
  // The places come from the text with its dates, but blanking moves nothing. A sum that began
  // inside a day is now a space here and fails.
  return hasNumber && paper.amounts.some((at) => /[\d$€£¥₫₹]/.test(blanked[at]!));
}

/** Where long numbers begin that aren't called something else. */
function personalNumbers(text: string): number[] {
  return Array.from(text.matchAll(LONG_NUMBER_RE), ({ index }) => index).filter((at) =>
    canBePersonal(text, at),
  );
}

/** Whether nothing before the number says that it is an order's, a telephone's or the like. */
export function canBePersonal(folded: string, at: number, window = 24): boolean {
  const before = folded.slice(Math.max(0, at - window), at);
  return !NOT_A_PERSON_BEFORE.test(before) && !TELEPHONE_BEFORE.test(before);
}

/** Each character keeps its place. */
export function withoutDates(text: string): string {
  return text.replace(PLAIN_DATE_RE, (date) => ' '.repeat(date.length));
}

function yearOf(date: string): number | undefined {
  const digits = YEAR_IN_DATE_RE.exec(date)?.[0];
  if (!digits) return undefined;
  const year = Number(digits);
  const full = digits.length === 4 ? year : year + (year > 40 ? 1900 : 2000);
  return full >= 1900 && full <= 2100 ? full : undefined;
}

/** "Name: Ann". */
function isField(line: string): boolean {
  return /^[\p{L}\d][^:：]{0,40}[:：]/u.test(line);
}
