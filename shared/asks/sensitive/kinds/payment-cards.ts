// Payment cards, read off a picture of one or typed up for somebody.

import { isTestCardNumber } from '../numbers/card.ts';
import { termRe } from '../term-patterns.ts';
import type { PaperText } from './paper-text.ts';

const CARD_MAX_TEXT = 1500;
const CARD_WORDS =
  'credit card|debit card|bank card|payment card|cardholder|card holder|cardholder name|card number|card no|name on card|thẻ tín dụng|thẻ ghi nợ|thẻ atm|số thẻ|chủ thẻ|tên in trên thẻ|' +
  'tarjeta de crédito|tarjeta de débito|número de tarjeta|titular de la tarjeta|carte bancaire|carte de crédit|numéro de carte|kreditkarte|debitkarte|girocard|kartennummer|karteninhaber|' +
  'carta di credito|carta di debito|cartão de crédito|cartão de débito|creditcard|betaalkaart|karta kredytowa|karta debetowa|кредитная карта|дебетовая карта|номер карты|kredi kartı|banka kartı|' +
  'kartu kredit|kartu debit|信用卡|借记卡|銀行卡|银行卡|金融卡|クレジットカード|デビットカード|신용카드|체크카드|بطاقة ائتمان';
const NETWORKS =
  'visa|mastercard|master card|american express|amex|discover|unionpay|union pay|jcb|maestro|diners club|napas|rupay|mir|troy|elo|carte bleue|银联|銀聯';

export const CARD_CTX = termRe(CARD_WORDS, NETWORKS, 'valid thru|good thru|exp date|expires|cvv|cvc|card');
export const CARD_NETWORK_CTX = termRe(NETWORKS);
const cardRx = termRe(CARD_WORDS);
const THRU_RE =
  /(?:valid|good|exp(?:ires|iry)?|mm\/yy|month\/year)[ \n]{0,3}(?:thru|through|end)?[ :.]{0,3}(?<!\d)(?:0[1-9]|1[0-2]) ?\/ ?\d{2}(?!\d|\/)|(?:valid|good) thru/u;
const STORED_VALUE = termRe(
  'gift card|giftcard|e-gift card|e-gift|egift|gift certificate|gift voucher|gift code|prepaid card|store credit|store card|reward card|rewards card|loyalty card|voucher|' +
    'thẻ quà tặng|phiếu quà tặng|thẻ cào|thẻ nạp|tarjeta regalo|tarjeta de regalo|tarjeta prepago|carte cadeau|chèque cadeau|carte prépayée|geschenkkarte|geschenkgutschein|gutscheinkarte|gutschein|' +
    'carta regalo|buono regalo|cartão-presente|vale-presente|cadeaukaart|cadeaubon|karta podarunkowa|подарочная карта|hediye kartı|kartu hadiah|礼品卡|禮物卡|購物卡|ギフトカード|기프트카드|بطاقة هدية',
);

const CARD_GROUPS_ALL_RE =
  /(?<!\d|\d[ .,-])(?:[2-6]\d{3}([ -]?)\d{4}\1\d{4}\1\d{4}|3[47]\d{2}([ -]?)\d{6}\2\d{5}|3[0689]\d{2}([ -]?)\d{6}\3\d{4})(?!\d|[.,]\d)/g;
const IBAN_HEAD = /[a-z]{2}\d{2}[ -]?$/i;
const PAYMENT_PREFIX_RE = /^(?:4|5[1-5]|2[2-7]|3[47]|3[0689]|35|6)/;
const NAME_PAIR = /\p{L}{2,}\s+\p{L}{2,}/u;
const SIGNATURE = termRe('signature|signed|signatur|firma|assinatura|署名|签名|서명|imza|подпись|chữ ký');
const CVV_RE =
  /(?<!\p{L})(?:cvv2?|cvc2?|cid|csc|security code|ma bao mat)(?!\p{L})[ :.#]{0,3}\d{3,4}(?!\d)|(?<!\d)\d{4} \d{3}(?!\d)/u;

/** Gift cards, prepaid ones and those of a shop. */
export function storedValueCard(folded: string): boolean {
  return STORED_VALUE.test(folded);
}

export function isPaymentCard({ folded }: PaperText): boolean {
  if (folded.length > CARD_MAX_TEXT) return false;
  const hasNetwork = CARD_NETWORK_CTX.test(folded);
  const isStoredValue = storedValueCard(folded);
  if (isStoredValue && !hasNetwork) return false;
  const hasWords = cardRx.test(folded);
  const isDated = THRU_RE.test(folded);
  const hasName = NAME_PAIR.test(folded);
  const groups = [...folded.matchAll(CARD_GROUPS_ALL_RE)]
    .filter(({ index }) => !IBAN_HEAD.test(folded.slice(Math.max(0, index - 5), index)))
    .map(([number]) => number);
  const real = groups.filter((number) => !isTestCardNumber(number));
  if (real.length > 0) {
    if (hasWords || hasNetwork || isDated) return true;
    if (hasName && !isStoredValue && real.some((number) => PAYMENT_PREFIX_RE.test(number))) return true;
  }
  if (isDated && hasNetwork && hasName && (groups.length === 0 || real.length > 0)) return true;
  return hasWords && SIGNATURE.test(folded) && CVV_RE.test(folded);
}
