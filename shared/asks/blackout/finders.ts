// Finds on a line the numbers that a copy of a document must not show. A number is hidden because the document says what
// it is: most of them need their label.

import { einPrefixOk } from '../fields/checks.ts';
import { digitsOf } from '../fields/value-forms.ts';
import { abaValid } from '../sensitive/numbers/aba.ts';
import { cardNumbersIn, isCardNumber } from '../sensitive/numbers/card.ts';
import { ibansIn } from '../sensitive/numbers/iban.ts';
import { ssnValid } from '../sensitive/numbers/ssn.ts';
import { CARD_ANTI, ROUTING_LABEL } from '../sensitive/signs/accounts-and-cards.ts';
import { isGlued, SSN_ANTI, SSN_LABEL } from '../sensitive/signs/social-security.ts';
import { termRe } from '../sensitive/term-patterns.ts';
import { labelBefore, labelRightBefore, type ReadLine } from './find-lines.ts';

export type HideKind =
  | 'ssn'
  | 'itin'
  | 'ein'
  | 'routing'
  | 'card'
  | 'iban'
  | 'account'
  | 'taxcode'
  | 'citizen'
  | 'passport'
  | 'licence'
  | 'dob';

/**
 * Places count in the folded text, whose characters keep their places, so the same start and end
 * cut the composed text; end is exclusive. The receiver drops a span that overlaps one already
 * taken on its line.
 */
export type Push = (kind: HideKind, line: number, start: number, end: number) => void;
/**
 * A finder gets all lines and not just its own, because a label may stand on the line above.
 */
export type Finder = (lines: readonly ReadLine[], line: number, push: Push) => void;

const EIN_LABEL = termRe(
  'ein|fein|employer identification number|employer identification|employer id|employer’s id|employer’s identification number|federal tax id|federal id|federal identification|' +
    'tax id|tin|taxpayer identification number|payer’s tin|employer’s federal',
);
const CARD_WORD = termRe(
  'card|card no|card number|credit card|debit card|visa|mastercard|amex|american express|discover|unionpay|jcb|thẻ|số thẻ|tarjeta|carte|karte|kartennummer|carta|cartão|kaart|karta|карта|kart|kartu|卡号|卡號|カード|카드',
);
const ACCOUNT_LABEL = termRe(
  'account number|account no|account #|account|acct number|acct no|acct #|acct|a/c no|a/c|checking account|savings account|beneficiary account|' +
    'số tài khoản|tài khoản số|tài khoản|số tk|stk|cuenta|número de cuenta|nº de cuenta|compte|numéro de compte|n° de compte|konto|kontonummer|konto-nr|kontonr|conto|numero di conto|' +
    'conta|número da conta|rekeningnummer|numer rachunku|nr rachunku|numer konta|nr konta|номер счета|номер счёта|р/с|hesap no|hesap numarası|nomor rekening|no rekening|رقم الحساب|खाता संख्या|口座番号|普通|当座|계좌번호|계좌|账号|帳號|帐号|賬號|戶口號碼|戶口',
);
/** Accounts of shops, services and networks. */
const ACCOUNT_NOT = termRe(
  'account manager|account name|phone|tel|fax|customer service|call|hotline|điện thoại|sđt|zip|invoice|order|page',
);

/**
 * Refuses a number that goes on to the left: in "12-345678901" the last nine digits follow "2-"
 * and are no match. It is a string for new RegExp, hence the double backslashes, and \p needs the
 * u flag there.
 */
const ALONE = '(?<![\\p{L}\\p{N}]|\\d[.,/-])';
const END = '(?![\\p{L}\\p{N}]|[./-]\\d)';
/**
 * Shared patterns with the g flag belong in matchAll, which works on a copy; test() would leave
 * lastIndex behind and skip matches on the next line.
 */
const SSN_DASHED = /(?<!\d|\d[-–‑])(\d{3})[-–‑](\d{2})[-–‑](\d{4})(?!\d|[-–‑]\d)/g;
const SSN_SPACED = /(?<!\d|\d[ \u00a0])(\d{3})[ \u00a0](\d{2})[ \u00a0](\d{4})(?!\d|[ \u00a0]\d)/g;
const NINE = new RegExp(`${ALONE}(\\d{9})${END}`, 'gu');
/**
 * The middle pair must be 50–65, 70–88, 90–92 or 94–99: "912-94-1234" is found, "912-93-1234" is
 * not.
 */
const ITIN =
  /(?<![\p{L}\p{N}]|\d[-–‑])9\d{2}[-–‑ ](?:5\d|6[0-5]|7\d|8[0-8]|9[0-24-9])[-–‑ ]\d{4}(?!\d|[-–‑]\d)/gu;
const EIN_DASHED = /(?<![\p{L}\p{N}]|\d[-–‑])(\d{2})[-–‑]\d{7}(?![\p{L}\p{N}]|[-–‑]\d)/gu;
/**
 * Six to 26 digits, with at most one space or hyphen between two of them.
 */
const ACCT_NUM = /(?<![\p{L}\p{N}]|\d[.,/-])(\d(?:[ \u00a0-]?\d){5,25})(?![\p{L}\p{N}])/gu;
/**
 * Here a separator must stand between every two digits, six to 25 of them: "1 2 3 - 4 5 6" fits,
 * "12 34 56" doesn't.
 */
const BOXED = /(?<![\p{L}\p{N}]|\d[ -])(\d(?:(?: ?[-–] ?| )\d){5,24})(?![\p{L}\p{N}]|[ -]\d)/gu;
/**
 * The backreferences ask for one separator throughout: "1234 5678 9012 3456" fits, "1234 5678-9012
 * 3456" doesn't.
 */
const CARD_GROUPED = /^(?:\d{4}([ \u00a0-])\d{4}\1\d{4}\1\d{4}(?:\1\d{3})?|\d{4}([ \u00a0-])\d{6}\2\d{4,5})$/;

/**
 * The less a shape says, the closer its label must be. Dashes need none unless other words speak
 * against it, spaces need one within 48 characters, and nine bare digits need one directly before
 * them.
 */
export const findSsn: Finder = (lines, line, push) => {
  const { folded } = lines[line]!;
  for (const ssn of folded.matchAll(SSN_DASHED)) {
    if (ssnValid(ssn.slice(1).join('')) && !isGlued(folded, ssn.index) && isNoOther(lines, line, ssn.index)) {
      push('ssn', line, ...spanOf(ssn));
    }
  }
  for (const ssn of folded.matchAll(SSN_SPACED)) {
    if (ssnValid(ssn.slice(1).join('')) && labelBefore(lines, line, ssn.index, SSN_LABEL)) {
      push('ssn', line, ...spanOf(ssn));
    }
  }
  for (const nine of folded.matchAll(NINE)) {
    if (ssnValid(nine[1]!) && labelRightBefore(lines, line, nine.index, SSN_LABEL))
      push('ssn', line, ...spanOf(nine));
  }
};

/**
 * No label is asked for, since the leading 9 and the middle pair already narrow the shape.
 */
export const findItin: Finder = (lines, line, push) => {
  for (const itin of lines[line]!.folded.matchAll(ITIN)) {
    if (isNoOther(lines, line, itin.index)) push('itin', line, ...spanOf(itin));
  }
};

export const findEin: Finder = (lines, line, push) => {
  const { folded } = lines[line]!;
  for (const ein of folded.matchAll(EIN_DASHED)) {
    // Only the two digits before the dash are checked here, while a bare number below is passed
    // whole. The label may be 80 characters away.
    if (einPrefixOk(ein[1]!) && labelBefore(lines, line, ein.index, EIN_LABEL, 80))
      push('ein', line, ...spanOf(ein));
  }
  for (const nine of folded.matchAll(NINE)) {
    if (einPrefixOk(nine[1]!) && labelRightBefore(lines, line, nine.index, EIN_LABEL)) {
      push('ein', line, ...spanOf(nine));
    }
  }
};

export const findCard: Finder = (lines, line, push) => {
  const { folded } = lines[line]!;
  for (const [start, end] of cardNumbersIn(folded)) {
    // Such words in the 40 characters before rule the number out, even if it is grouped like a
    // card or has a label.
    if (CARD_ANTI.test(folded.slice(Math.max(0, start - 40), start))) continue;
    // Grouping stands in for a label; digits in one run need a card word before them.
    if (cardGrouped(folded.slice(start, end)) || labelBefore(lines, line, start, CARD_WORD, 100)) {
      push('card', line, start, end);
    }
  }
};

/**
 * Runs first in FINDERS, so the digits inside an IBAN can't be claimed as a card or an account
 * afterwards.
 */
export const findIban: Finder = (lines, line, push) => {
  for (const span of ibansIn(lines[line]!.folded)) push('iban', line, ...span);
};

export const findAccount: Finder = (lines, line, push) => {
  const { folded } = lines[line]!;
  for (const account of folded.matchAll(ACCT_NUM)) {
    const [start, end] = spanOf(account);
    // ACCT_NUM may end before a full stop or comma, as at the end of a sentence, so an amount such
    // as "123456.78" has to be turned away here.
    const isOther =
      notAccount(account[1]!) ||
      maskedBefore(folded, start) ||
      /^[.,]\d/.test(folded.slice(end, end + 2)) ||
      ACCOUNT_NOT.test(folded.slice(Math.max(0, start - 40), start));
    if (!isOther && labelRightBefore(lines, line, start, ACCOUNT_LABEL, 20)) push('account', line, start, end);
  }
};

/** Digits that forms print one to a box. */
export const findBoxSplit: Finder = (lines, line, push) => {
  const { folded } = lines[line]!;
  for (const boxed of folded.matchAll(BOXED)) {
    const at = boxed.index;
    // The checks want plain digits, but the span pushed below keeps the separators, so that the
    // whole row of boxes is covered.
    const digits = digitsOf(boxed[1]!);
    const has = (label: RegExp): boolean => labelBefore(lines, line, at, label);
    let kind: HideKind | undefined;
    if (ssnValid(digits) && has(SSN_LABEL)) kind = 'ssn';
    else if (digits.length === 9 && einPrefixOk(digits) && has(EIN_LABEL)) kind = 'ein';
    else if (abaValid(digits) && has(ROUTING_LABEL)) kind = 'routing';
    else if (digits.length >= 13 && isCardNumber(digits) && has(CARD_WORD)) kind = 'card';
    else if (has(ACCOUNT_LABEL) && !maskedBefore(folded, at)) kind = 'account';
    // Without a fitting label no kind is set, and the row stays visible.
    if (kind) push(kind, line, ...spanOf(boxed));
  }
};

/** The first that claims a number says what it is. */
export const FINDERS: readonly Finder[] = [
  findIban,
  findCard,
  findSsn,
  findItin,
  findEin,
  findAccount,
  findBoxSplit,
];

/** Words that show another number of the same shape, and no label that says otherwise. */
function isNoOther(lines: readonly ReadLine[], line: number, at: number): boolean {
  const before = lines[line]!.folded.slice(Math.max(0, at - 40), at);
  // An SSN label within 30 characters outweighs the other word, even if that word is nearer to the
  // number.
  return !SSN_ANTI.test(before) || labelBefore(lines, line, at, SSN_LABEL, 30);
}

function cardGrouped(number: string): boolean {
  return CARD_GROUPED.test(number);
}

/** Dates, telephone numbers and rows of one digit. */
function notAccount(number: string): boolean {
  // Refuses "12-05-2024", "2024-05-12", "1 555 123 4567" and "000000". Dates and telephone numbers
  // are known by their separators, so "20240512" passes and is left to the label.
  return (
    /^(?:\d{1,2}[ -]\d{1,2}[ -]\d{4}|\d{4}-\d{2}-\d{2}|1?[ -]?\d{3}[ -]\d{3}[ -]\d{4})$/.test(number) ||
    /^(\d)\1+$/.test(digitsOf(number))
  );
}

/** Only the end of the number is printed: "****1234". */
function maskedBefore(text: string, at: number): boolean {
  // Three characters suffice: two marks and perhaps a space or hyphen. "**** 1234" gives "** " and
  // counts; a single "#" before a number doesn't.
  return /[*•·x#.…]{2}[ -]?$/.test(text.slice(Math.max(0, at - 3), at));
}

/**
 * Takes the whole match; lookarounds have no width, so the characters they test stay outside the
 * span.
 */
function spanOf({ 0: found, index }: RegExpExecArray): [start: number, end: number] {
  return [index, index + found.length];
}
