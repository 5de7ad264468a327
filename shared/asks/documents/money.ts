// The amounts of a document, each with the label that it has and what it is there: the sum that is due, the least that
// must be paid, what is taken home.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { allMatches, CURRENCY, parseMoney } from '../fields/value-forms.ts';
import { columnLabelOf } from './columns.ts';

/**
 * One amount as `moneyOn` finds it. The offsets count within its line and span `raw`, so a minus
 * lies inside them.
 */
export interface MoneyFind {
  start: number;
  end: number;
  raw: string;
  /**
   * Parsed from the text without its minus, so the sign is in `neg` alone.
   */
  amount: number;
  /** Printed with a minus before it. */
  neg: boolean;
}

export type AmountRole =
  | 'minimum'
  | 'past'
  | 'payment'
  | 'subtotal'
  | 'tax'
  | 'fee'
  | 'net'
  | 'gross'
  | 'refund'
  | 'due'
  | 'total'
  | 'rent'
  | 'deposit'
  | 'premium'
  | 'excess'
  | 'other';

export interface AmountPair {
  /** As printed, without its minus. */
  value: string;
  amount: number;
  /**
   * The line of the amount, which is not the label's line where the label heads a column.
   */
  line: number;
  /**
   * Where `value` begins, so after a minus: in "Credit -$3.00" it is 8, while `moneyOn` gives 7.
   */
  start: number;
  end: number;
  label: string;
  /**
   * Left out where no phrase fits the label.
   */
  role?: AmountRole;
  neg: boolean;
}

/** A printed amount, and other numbers that only look like one; `moneyOn` tells them apart. */
export const MONEY_RE = new RegExp(
  '(?<![\\p{L}\\p{N}.,/])' +
    `(?:[-–−]\\s?)?(?:(?:[a-z]{1,2}(?=\\$))?[$€£₫¥₹₺₽]\\s?|(?:${CURRENCY})\\s)?` +
    `(?:\\d{1,3}(?:[ \\u00a0\\u202f]\\d{3}){1,3}(?:,\\d{2}|(?=\\s?(?:${CURRENCY}|[đ₫€£])))|\\d{1,3}(?:['’]\\d{3})+(?:[.,]\\d{2})?|\\d(?:[\\d.,]{0,18}\\d)?)` +
    `(?:\\s?(?:${CURRENCY}|[đ₫€£¥₹₺₽]))?` +
    '(?![\\p{L}\\p{N}]|[.,]\\d|\\s?%|\\s?(?:kwh|therms?|ccf|gal|gallons|hours|hrs|gb|mb|m3|m²|m2|sqm|smc|miles?|km|kms|litres?|liters?|liter|litros?|litri|kg|words|people|visitors|personen|punti|points|punkte)(?!\\p{L}))',
  'giu',
);

/**
 * Has no g flag, so `test` keeps no position from one amount to the next.
 */
const SYMBOL = new RegExp(`[$€£đ₫¥₹₺₽]|${CURRENCY}`, 'iu');

/** The amounts on a line, from left to right. */
export function moneyOn(line: string): MoneyFind[] {
  return allMatches(line, MONEY_RE).flatMap(({ start, end, text }) => {
    const raw = text.trim();
    const neg = /^[-–−]/.test(raw);
    const value = neg ? raw.slice(1).trim() : raw;
    // A bare number needs a sign of money: a currency, two digits after a last separator, or a
    // separator before three digits. "2024" and the "2" of "2 items" have none of these and are
    // dropped.
    const isMoney = SYMBOL.test(raw) || /[.,]\d{2}$/.test(raw) || /\d[.,]\d{3}/.test(raw);
    if (!isMoney) return [];
    // In "12.05/2024" the match is only "12.05", which would pass for a price. The three
    // characters after it are looked at too, and "/2" shows that a date goes on.
    const isPartOfDate =
      /^\d{1,2}[.,]\d{2}$/.test(value) && /\d[.,]\d{2}[.,/]\d/.test(line.slice(start, end + 3));
    // "12.05.2024" is a single match and gets past both tests above, so it falls to `parseMoney`
    // to refuse it.
    const money = isPartOfDate ? undefined : parseMoney(value);
    if (!money) return [];
    const from = start + text.indexOf(raw);
    return [{ start: from, end: from + raw.length, raw, amount: money.amount, neg }];
  });
}

const role = (name: AmountRole, ...texts: string[]): { role: AmountRole; phrases: string[]; re: RegExp } => {
  // The bar parts the phrases, so no phrase can contain one. Several strings for a role make one
  // list.
  const phrases = texts.flatMap((text) => text.split('|'));
  // The flags leave out g because `roleOf` calls `test` on these shared patterns, and a g pattern
  // would start its next search where the last one ended.
  return { role: name, phrases, re: phraseRe(phrases, 'u') };
};

/** What labels say of their amounts; the first that matches holds. */
export const ROLE_RES: readonly { role: AmountRole; phrases: readonly string[]; re: RegExp }[] = [
  role(
    'minimum',
    'minimum payment|minimum payment due|minimum due|minimum amount due|minimum|min payment|min due|least you can pay',
    'thanh toán tối thiểu|số tiền tối thiểu|tối thiểu|pago mínimo|paiement minimum|mindestbetrag|mindestzahlung',
  ),
  role(
    'past',
    'previous balance|past due|balance forward|last bill|last statement|prior balance|previous bill|opening balance',
    'beginning balance|nợ kỳ trước|dư nợ kỳ trước|nợ cũ|saldo anterior|solde précédent|alter saldo|vorheriger saldo',
  ),
  role(
    'deposit',
    'deposit|security deposit|bond|rental bond|depósito|depósito en garantía|garantie locative|tiền đặt cọc|tiền cọc|fianza|dépôt de garantie|kaution|deposito cauzionale|cauzione|waarborgsom|borg|caução|kaucja|kaucji|deposition|depositum|vuokravakuus|kauce|garanție|kaució|depozito|залог|εγγύηση|fiança|敷金|보증금|押金|tiền đặt cọc|zadatek',
  ),
  role(
    'refund',
    'refund|refund amount|get back|credit due|hoàn tiền|reembolso|remboursement|erstattung|guthaben|rückzahlung|krijgt terug|krijgen terug|krijg terug|krijgen we terug|terug te ontvangen|terugkrijgen|rimborso|a favor del cliente|zwrot|nadpłata',
  ),
  role(
    'subtotal',
    'subtotal|sub total|cộng tiền hàng|tạm tính|base imponible|sous total|total ht|zwischensumme',
  ),
  role(
    'net',
    'net pay|net payment|net pension|take home pay|net amount|net salary|net income|lương thực nhận|thực nhận|thực lĩnh|salario neto|líquido a percibir',
    'net à payer|salaire net|net payé|nettolohn|nettogehalt|auszahlungsbetrag|netto in busta|stipendio netto|nettoloon|líquido a receber|salário líquido|netto uitbetaald|nettoloon|do wypłaty|wynagrodzenie netto|kwota netto|netto',
  ),
  role(
    'gross',
    'gross pay|gross salary|gross earnings|gross|tổng thu nhập|avant impôt|salario bruto|salaire brut|bruttolohn|bruttogehalt|brutoloon|wynagrodzenie brutto|brutto|stipendio lordo|lordo|salário bruto',
  ),
  role(
    'due',
    'total amount due|remaining balance|outstanding balance|gesamtgebühr|gesamtpreis|gesamtkosten|gesamtbeitrag|total inc vat|total incl vat|total including vat|total with tax|endbetrag|endsumme|gesamt inkl|summe inkl|amount to pay|price for the year|restbetrag|total paid|total pagado|total payé|totale pagato|totaal betaald|att betala|at betale|å betale|maksettava|k úhradě|celkem k úhradě|de plată|fizetendő|ödenecek tutar|к оплате|итого к оплате|πληρωτέο ποσό|総額|ご請求金額|請求金額|청구금액|납부금액|应付金额|應繳金額|amount due|total due|balance due|payment due|due now|amount owed|you owe|please pay|pay this amount',
    'new balance|statement balance|current balance|balance owing|amount owing|owing|balance payable|amount payable|total payable|auto pay amount|autopay amount|due',
    'số tiền phải trả|số tiền thanh toán|tổng tiền thanh toán|phải thanh toán|cần thanh toán|dư nợ hiện tại|total a pagar|importe a pagar',
    'montant à payer|total à payer|montant dû|zu zahlen|zu zahlender betrag|rechnungsbetrag|offener betrag|totale da pagare|importo da pagare|te betalen|valor a pagar|total a pagar|nachzahlung|do zapłaty|kwota do zapłaty|razem do zapłaty|offenstaand bedrag|restant dû|reste à payer|pendiente de pago',
  ),
  role(
    'payment',
    'payment received|payments received|payments|payment|paid|amount paid|credits|thank you|đã thanh toán|đã trả',
    'pagos|pago recibido|paiements|versements|zahlungen|zahlung erhalten|bereits gezahlt|bereits gezahlte|gezahlte|geleistete|betaalde|versés|montant déjà versé|pagados|acconti versati|wpłaty|zapłacono',
  ),
  // Without its marks, "thuê" is "thuế".
  role('rent', 'giá thuê|giá thuê nhà|tiền thuê|tiền thuê nhà'),
  role(
    'tax',
    'sales tax|tax|taxes|vat|gst|hst|moms|dph|thuế gtgt|tiền thuế|thuế|iva|tva|mwst|ust|lohnsteuer|income tax|irpef|irpf|irs|podatek|mehrwertsteuer|umsatzsteuer|btw',
  ),
  role('fee', 'late fee|service fee|fee|fees|late charge|phí trễ hạn|phí|comisión|frais|gebühr|gebühren'),
  role(
    'total',
    'grand total|total|total charges|new charges|current charges|total current charges|invoice total|order total|tổng cộng',
    'tổng tiền|tổng số tiền|thành tiền|importe total|total ttc|montant total|gesamtbetrag|gesamtsumme|summe|total price|gesamtpreis|prix total|precio total|prezzo totale|totale|totaal|preço total|valor total',
  ),
  role(
    'rent',
    'monthly rent|rent|base rent|tiền nhà|alquiler|renta|renta mensual|loyer|miete|kaltmiete|warmmiete|canone|canone mensile|affitto|huur|renda|renda mensal|aluguel|czynsz|czynszu|huurprijs|gesamtmiete|bruttomiete|nettomiete|mietzins|monatsmiete|precio del alquiler|canone di locazione|hyra|hyran|husleje|huslejen|leie|leien|vuokra|nájem|nájemné|chirie|chiria|bérleti díj|kira|kira bedeli|аренда|арендная плата|ενοίκιο|sewa|lloguer|家賃|월세|房租|租金',
  ),
  role(
    'excess',
    'excess|deductible|självrisk|selvrisiko|egenandel|omavastuu|spoluúčast|önrész|selbstbeteiligung|selbstbehalt|franquicia|franchise|franchigia|eigen risico|franquia|udział własny|mức miễn thường',
  ),
  role(
    'premium',
    'premium|prima|prime|cotisation annuelle|cotisation|årspremie|beitrag|jahresbeitrag|versicherungsbeitrag|premio|premie|prémio|składka|składki|phí bảo hiểm|præmie|vakuutusmaksu|pojistné|primă|prim|страховая премия|ασφάλιστρο|premi|保険料|보험료|保费',
  ),
  role(
    'other',
    'amount|charge|charges|balance|price|cost|số tiền|tiền|số dư|importe|saldo|montant|solde|betrag|kosten|precio|prix|preis|prezzo|costo|prijs|preço',
  ),
];

/** What an amount is, by its label. The end of a long label says it, where it says anything. */
export function roleOf(label: string): AmountRole | undefined {
  // An apostrophe becomes a space, so the words on either side of it are counted and matched
  // apart.
  const folded = fold(label).replace(/['’]/g, ' ');
  const words = folded.split(/\s+/).filter(Boolean);
  // In "Previous balance carried forward plus amount due" the whole label would give `past`, which
  // stands before `due` in the list. The label has seven words, so "plus amount due" is tried
  // first and gives `due`.
  if (words.length > 4) {
    const end = words.slice(-3).join(' ');
    // `other` is passed over here, since a general word such as "amount" at the end must not hide
    // a more exact phrase earlier in the label.
    const found = ROLE_RES.find(({ role, re }) => role !== 'other' && re.test(end));
    if (found) return found.role;
  }
  // The order of `ROLE_RES` decides, not the place of the phrase in the label. `other` comes last
  // there, so it holds only where nothing more exact does.
  return ROLE_RES.find(({ re }) => re.test(folded))?.role;
}

/**
 * A single letter, such as a stray "x" between two amounts, is no label.
 */
const TWO_LETTERS = /\p{L}{2}/u;
const BETWEEN = /[\s:：.\-–|]+/g;

/** The amounts of a document that have a label, before them or at the head of their column. */
export function amountPairs(lines: readonly string[]): AmountPair[] {
  // A line with words of its own is paired within itself; one with nothing but amounts looks to
  // its column. Pairs come out in the order of the lines.
  return lines.flatMap((line, at) => {
    const amounts = moneyOn(line);
    if (amounts.length === 0) return [];
    // The amounts are taken out first, so that a currency word isn't read as a label: "1.500.000
    // đồng" alone on a line counts as having no words.
    const words = line.replace(MONEY_RE, ' ').replace(BETWEEN, ' ');
    // Words after the amounts count as well, so such a line never takes a label from its column.
    if (TWO_LETTERS.test(words)) return inlinePairs(line, at, amounts);
    // The index of the line that has the label, negative where there is none.
    const label = columnLabelOf(lines, at);
    // Only the last amount of the line gets the column's label, as with a run in `inlinePairs`.
    return label < 0 ? [] : [pairOf(amounts.at(-1)!, at, withoutColon(lines[label]!))];
  });
}

/**
 * Walks the amounts from left to right and carries the label and the end of the last amount along,
 * so it relies on the order in which `moneyOn` returns them.
 */
function inlinePairs(line: string, at: number, amounts: readonly MoneyFind[]): AmountPair[] {
  let label = '';
  let from = 0;
  return amounts.flatMap((amount, place) => {
    const text = withoutColon(line.slice(from, amount.start));
    from = amount.end;
    // Text without a word between two amounts leaves the earlier label in force.
    if (TWO_LETTERS.test(text)) label = text;
    const next = amounts[place + 1];
    // In "New charges: $40.00 $45.00   Late fee $5.00" only spaces follow $40.00, so it is
    // skipped. $45.00 has "Late fee" after it, ends its run and gets "New charges"; $5.00 is last
    // and gets "Late fee".
    const isFollowed = next !== undefined && !TWO_LETTERS.test(line.slice(amount.end, next.start));
    // Amounts that stand before the first words of a line have an empty label and give no pair.
    return label && !isFollowed ? [pairOf(amount, at, label)] : [];
  });
}

function pairOf({ raw, amount, end, neg }: MoneyFind, line: number, label: string): AmountPair {
  // The role is read from the last 48 characters, the words nearest to the amount, though up to 64
  // are kept as the label.
  const role = roleOf(label.slice(-48));
  // The minus is one character, and a space may follow it. Only the front is shortened, so `end`
  // stays right and the start can be counted back from it.
  const value = neg ? raw.slice(1).trim() : raw;
  return {
    value,
    amount,
    line,
    start: end - value.length,
    end,
    label: label.slice(-64),
    ...(role && { role }),
    neg,
  };
}

/**
 * The first trim brings the colon to the end, where the pattern looks for it; the second removes a
 * space that stood before it, as in "Total :".
 */
function withoutColon(text: string): string {
  return text
    .trim()
    .replace(/[:：]$/, '')
    .trim();
}
