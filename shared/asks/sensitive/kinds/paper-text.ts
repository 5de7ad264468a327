// A paper's text with all that the tests for private papers need of it. Each thing is worked out once, when a test first
// asks for it.

import { foldDoc } from '#shared/text/fold.ts';
import { type TextWords, textWords } from './terms.ts';

const MONTH =
  '(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec|ene|abr|ago|dic|fev|avr|mai|juin|juil|dez|okt|mrz|thg)[a-z]{0,7}';
const ALONE = '(?<![\\p{L}\\p{N}]|\\d[.,/-])';
const END = '(?![\\p{L}\\p{N}]|[./-]\\d)';

/** Dates in figures, and with the month's name between them: 03/04/1980, 12 MAR 1980. */
export const PLAIN_DATE_RE = new RegExp(
  `${ALONE}(?:\\d{1,2}([./-])\\d{1,2}\\1(?:\\d{4}|\\d{2})|\\d{4}([./-])\\d{1,2}\\2\\d{1,2}|\\d{1,2} \\d{2} \\d{4}|\\d{1,2}[ .-]{0,2}${MONTH}[ .,-]{0,2}\\d{4})${END}`,
  'gu',
);
const DATE_RE = new RegExp(
  [
    PLAIN_DATE_RE.source.replaceAll('\\1', '[./-]').replaceAll('\\2', '[./-]'),
    `(?<=${MONTH}\\.? )\\d{1,2},? \\d{4}(?!\\d)`,
    '\\d{4} ?年 ?\\d{1,2} ?月 ?\\d{1,2} ?日',
    '\\d{4} ?년 ?\\d{1,2} ?월 ?\\d{1,2} ?일',
    '\\d{1,2} thang \\d{1,2},? nam \\d{4}',
    `\\d{1,2} de ${MONTH} (?:de |del )?\\d{4}`,
  ].join('|'),
  'gu',
);
/** A number that can be a person's or a paper's: six digits and more, with a few letters around. No date, no telephone. */
const IDLIKE_RE =
  /(?<![\p{L}\p{N}+(]|\d[.,/-]|(?:tel|phone|call|fax|mobile|cell|hotline|thoai|telefono|telefon|telefone|telefoon|telephone|телефон)[.:]? ?(?:\d[\d ]{0,8} )?)(?!\d{1,2}[-. ]\d{1,2}[-. ]\d{2,4}(?!\d)|\d{4}-\d{1,2}-\d{1,2}(?!\d))[a-z]{0,3}\d(?:[ -]?\d){5,15}[a-z]{0,2}(?![\p{L}\p{N}]|[.,]\d)/gu;
const AMOUNT = '\\d{1,3}(?:[.,]\\d{3})*(?:[.,]\\d{2})?';
const MONEY_RE = new RegExp(
  `(?:[$€£¥₫₹]|(?<!\\p{L})rp\\.?) ?\\d[\\d.,]*|(?<![\\d.,])(?:${AMOUNT}|\\d+) ?(?:usd|eur|gbp|vnd|dong|d|€|£|₫|¥|円|元|원|zl|kr|tl|rub|руб|₽|₹)(?![\\p{L}\\p{N}])|(?<![\\d.,])\\d{1,3}(?:,\\d{3})*\\.\\d{2}(?![\\d.,])|(?<![\\d.,])\\d{1,3}(?:\\.\\d{3})*,\\d{2}(?![\\d.,])`,
  'gu',
);

export class PaperText {
  /** As it was written. */
  readonly text: string;
  #folded: string | undefined;
  #words: TextWords | undefined;
  #dates: number[] | undefined;
  #ids: number[] | undefined;
  #amounts: number[] | undefined;

  constructor(text: string) {
    this.text = text;
  }

  /** Each character keeps its place. */
  get folded(): string {
    return (this.#folded ??= foldDoc(this.text));
  }

  get words(): TextWords {
    return (this.#words ??= textWords(this.folded));
  }

  /** Where dates begin. */
  get dates(): readonly number[] {
    return (this.#dates ??= positions(this.folded, DATE_RE));
  }

  /** Where numbers begin that can be a person's. */
  get ids(): readonly number[] {
    return (this.#ids ??= positions(this.folded, IDLIKE_RE));
  }

  /** Where amounts of money begin. */
  get amounts(): readonly number[] {
    return (this.#amounts ??= positions(this.folded, MONEY_RE));
  }

  /** So little text that it may be a card, or the corner of a paper. */
  get isShort(): boolean {
    return shortText(this.folded);
  }
}

export function shortText(folded: string): boolean {
  return folded.length <= 600;
}

export function positions(text: string, pattern: RegExp): number[] {
  return Array.from(text.matchAll(pattern), ({ index }) => index);
}
