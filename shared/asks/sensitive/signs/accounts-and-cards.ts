// Numbers of bank accounts and payment cards.

import { BANK_NAMES, BANK_WORDS } from '../../fields/banks.ts';
import type { PaperText } from '../kinds/paper-text.ts';
import { CARD_CTX, CARD_NETWORK_CTX, storedValueCard } from '../kinds/payment-cards.ts';
import { abaValid } from '../numbers/aba.ts';
import { cardNumbersIn, isTestCardNumber } from '../numbers/card.ts';
import { ibansIn } from '../numbers/iban.ts';
import { termRe } from '../term-patterns.ts';
import { isBefore, isNear } from './near.ts';

const BANK_NAME_RE = termRe(
  'bank statement|bank statements|bank details|bank account|bank letter|voided check|void check|direct deposit|wire instructions|account statement|iban|routing number|' +
    'sao kê|sao kê ngân hàng|số tài khoản|stk|extracto bancario|relevé de compte|relevé bancaire|rib|kontoauszug|estratto conto|extrato bancário|bankafschrift|wyciąg bankowy|rekening koran|银行流水|银行对账单|' +
    'extractos bancarios|relevés de compte|relevés bancaires|kontoauszüge|estratti conto|extratos bancários|bankafschriften|wyciągi bankowe',
);
const ABA_RE = /(?<![\p{L}\p{N}]|\d[.,-])(\d{9})(?![\p{L}\p{N}]|[.,-]\d)/gu;
export const ROUTING_LABEL = termRe(
  'routing|routing number|routing no|aba|aba no|aba number|rtn|transit number|ach|wire',
);
/**
 * Six to 26 digits, with at most one space or hyphen between two of them. A date such as
 * 2024-05-12 fits too, so a match means little without the words asked for around it.
 */
const ACCT_NUM_RE = /(?<![\p{L}\p{N}]|\d[.,/-])\d(?:[ -]?\d){5,25}(?![\p{L}\p{N}]|[.,/]\d)/gu;
const ACCOUNT_CTX = termRe(
  'account number|account no|account #|account|acct|a/c|checking|savings|số tài khoản|số tk|stk|tài khoản|tk|cuenta|nº de cuenta|compte|numéro de compte|konto|kontonummer|kontonr|conto|' +
    'conta|rekening|rekeningnummer|nr konta|numer rachunku|nr rachunku|rachunek|rachunku|счет|счёт|р/с|hesap no|no rekening|رقم الحساب|खाता संख्या|口座番号|口座|普通|当座|계좌번호|계좌|账号|帐号|帳號|賬號|戶口',
);
const BANK_CTX = termRe(
  [...BANK_WORDS, ...BANK_NAMES].join('|'),
  'bsb|sort code|ifsc|clabe|code banque|code guichet|banco|banque|banca|bankverbindung|sparkasse|volksbank|банк|сбербанк|бик|przelew|przelewu|banka|bic/swift|银行|銀行|은행|बैंक|بنك|مصرف',
);
/** Other long numbers that pass a card's check by chance. */
export const CARD_ANTI = termRe(
  'imei|iccid|tracking|tracking number|order|order no|order number|serial|isbn|barcode|upc|ean|gtin|invoice|reference|transaction id|confirmation|gift card|số vận đơn|mã vận đơn|đơn hàng|mã đơn',
);

/**
 * A telling file name is enough by itself; the text is searched only when the name says nothing.
 */
export function hasBankAccount({ folded }: PaperText, name: string): boolean {
  if (BANK_NAME_RE.test(name)) return true;
  // A routing number has a check digit and needs one label near it. Other account numbers have
  // none to test, so they need a word for an account before them and, in a wider stretch, one for
  // a bank.
  return (
    folded.matchAll(ABA_RE).some((aba) => abaValid(aba[1]!) && isNear(folded, aba, [60, 20], ROUTING_LABEL)) ||
    folded
      .matchAll(ACCT_NUM_RE)
      .some(
        (account) =>
          isBefore(folded, account, 40, ACCOUNT_CTX) && isNear(folded, account, [250, 250], BANK_CTX),
      )
  );
}

export function hasIban({ folded }: PaperText): boolean {
  // The generator runs only as far as the first number it yields; done at once means there is
  // none.
  return !ibansIn(folded).next().done;
}

export function hasCard({ folded }: PaperText): boolean {
  // A false here drops this number alone, and the search goes on with the next.
  return cardNumbersIn(folded).some(([start, end]) => {
    // The generator gives offsets only, so the shape of a regex match is rebuilt for isBefore.
    const card = { 0: folded.slice(start, end), index: start };
    if (isTestCardNumber(card[0]) || isBefore(folded, card, 40, CARD_ANTI)) return false;
    // Without the floor of 0, a card at 30 would slice from -70, which counts from the end of the
    // text.
    const around = folded.slice(Math.max(0, start - 100), end + 60);
    // Words for a stored-value card rule the number out unless a card network is named as well;
    // even then the last test must still find its words.
    if (storedValueCard(around) && !CARD_NETWORK_CTX.test(around)) return false;
    return CARD_CTX.test(around);
  });
}
