// What kind of paper a document is: a passport, an electricity bill, a payslip. Its name and first lines say it
// loudest.

import { fold } from '#shared/text/fold.ts';
import type { MrzReading } from '../records/doc-record.ts';
import { paperTitles } from '../words/languages/paper-titles.ts';

/**
 * Spread into BILL_GENRES and used whole as the 'utility-bill' family, so a genre added here
 * widens both.
 */
export const UTILITY_GENRES: readonly string[] = ['electric', 'gas', 'water', 'internet', 'phone'];
/**
 * These compete with each other in genresOf, where a bill that scores well below the best bill is
 * dropped. 'invoice' and 'bank' are not in the list, so that rule leaves them alone.
 */
export const BILL_GENRES: readonly string[] = [
  ...UTILITY_GENRES,
  'rent',
  'credit',
  'paystub',
  'receipt',
  'tax',
];
export const ID_GENRES: readonly string[] = ['passport', 'licence', 'idcard', 'visa'];

/** The genres of families of documents. */
export const FAMILY_GENRES: Readonly<Record<string, readonly string[]>> = {
  passport: ['passport'],
  'driving-licence': ['licence'],
  'id-card': ['idcard'],
  'residence-permit': ['idcard'],
  visa: ['visa'],
  'electric-bill': ['electric'],
  'gas-bill': ['gas'],
  'water-bill': ['water'],
  'internet-bill': ['internet'],
  'phone-bill': ['phone'],
  'utility-bill': UTILITY_GENRES,
  'card-statement': ['credit'],
  'bank-statement': ['bank'],
  payslip: ['paystub'],
  receipt: ['receipt'],
  invoice: ['invoice'],
  lease: ['lease', 'rent'],
  'tax-return': ['tax'],
  w2: ['tax'],
  w9: ['tax'],
  1099: ['tax'],
  'ein-letter': ['tax'],
  'property-tax': ['tax'],
  'insurance-policy': ['insurance'],
  'health-insurance': ['insurance'],
  'car-insurance': ['insurance'],
  'home-insurance': ['insurance'],
  'travel-insurance': ['insurance'],
  'vehicle-registration': ['vehicle'],
  'vehicle-title': ['vehicle'],
  'boarding-pass': ['travel'],
  'flight-ticket': ['travel'],
  'train-ticket': ['travel'],
  'hotel-booking': ['travel'],
  itinerary: ['travel'],
};

/**
 * Phrases go through the same plainWords as the document's text, or they could not match it: "w-9"
 * on paper becomes "w 9". Doubles are removed after folding, because a phrase listed twice would
 * score twice.
 */
const genre = (text: string, titles: readonly string[] = []): readonly string[] => [
  ...new Set([...text.split('|'), ...titles].map(plainWords)),
];

/** Each genre's phrases, as plain folded words. */
export const GENRE_DOC: Readonly<Record<string, readonly string[]>> = {
  passport: genre(
    'passport|passports|hộ chiếu|pasaporte|passeport|reisepass|passport no|passport number|national passport',
  ),
  licence: genre(
    "driver's license|driver license|drivers license|driving licence|driving license|driver's licence|commercial driver license|learner permit|department of motor vehicles|giấy phép lái xe|bằng lái xe|bằng lái|gplx|permiso de conducción|permiso de conducir|licencia de conducir|permis de conduire|führerschein",
  ),
  idcard: genre(
    'identity card|identification card|national id|id card|citizen identity card|căn cước công dân|căn cước|cccd|chứng minh nhân dân|cmnd|documento nacional de identidad|dni|carte nationale d identité|carte d identité|personalausweis',
  ),
  // "Visa" alone is mostly the name of a card.
  visa: genre(
    'entry visa|travel visa|tourist visa|student visa|work visa|business visa|schengen visa|immigrant visa|nonimmigrant visa|visa page|visa copy|visa scan|visa pdf|visa jpg|visa jpeg|visa png|visa heic|visa type|visa class|number of entries|thị thực|visado|visum',
  ),
  electric: genre(
    'electric bill|electricity bill|electric service|electricity|power bill|kwh|electric charges|electric company|power company|tiền điện|hóa đơn điện tháng|hóa đơn tiền điện|điện lực|evn|điện năng tiêu thụ|factura de luz|factura de electricidad|consumo eléctrico|facture d électricité|électricité|stromrechnung|strom|stromverbrauch',
  ),
  gas: genre(
    'gas bill|natural gas|gas service|gas charges|therms|therm|gas company|gas delivery|tiền gas|hóa đơn gas|factura de gas|gas natural|facture de gaz|gaz naturel|gasrechnung|erdgas',
  ),
  water: genre(
    'water bill|water service|water usage|water charges|sewer|sewer service|water and sewer|water district|tiền nước|hóa đơn nước|hóa đơn tiền nước|cấp nước|factura de agua|consumo de agua|facture d eau|consommation d eau|wasserrechnung|abwasser',
  ),
  internet: genre(
    'internet bill|internet charges|internet|broadband|internet service|high speed internet|wifi|fiber internet|modem rental|cước internet|hóa đơn internet|internet cáp quang|tiền mạng|factura de internet|facture internet|fibra óptica|internetrechnung|dsl',
  ),
  phone: genre(
    'phone bill|wireless bill|mobile bill|wireless service|cell phone bill|wireless statement|talk and text|data plan|telephone service|cước điện thoại|hóa đơn điện thoại|cước di động|trả sau|factura de teléfono|factura telefónica|facture de téléphone|facture mobile|telefonrechnung|mobilfunkrechnung|mobilfunk',
  ),
  rent: genre(
    'rent|rent receipt|rent invoice|rent due|monthly rent|rent statement|landlord|tenant|tiền thuê nhà|tiền nhà|tiền thuê|recibo de alquiler|alquiler|quittance de loyer|loyer|mietrechnung|miete',
  ),
  credit: genre(
    'credit card statement|credit card|minimum payment due|minimum payment|credit limit|available credit|cash advances|purchases apr|sao kê thẻ tín dụng|thẻ tín dụng|hạn mức tín dụng|thanh toán tối thiểu|tarjeta de crédito|pago mínimo|carte de crédit|kreditkarte|kreditkartenabrechnung',
  ),
  paystub: genre(
    'payslip|pay slip|pay stub|paystub|pay statement|earnings statement|payroll|net pay|gross pay|pay period|phiếu lương|bảng lương|lương thực nhận|thực lĩnh|nómina|recibo de nómina|salario neto|bulletin de paie|fiche de paie|bulletin de salaire|net à payer|gehaltsabrechnung|lohnabrechnung|nettolohn|entgeltabrechnung',
  ),
  receipt: genre(
    'receipt|sales receipt|payment receipt|change due|thank you for your purchase|thank you for shopping|cashier|biên lai|phiếu thu|phiếu tính tiền|recibo|ticket de compra|reçu|ticket de caisse|quittung|kassenbon',
  ),
  tax: genre(
    'tax return|form 1040|1040|w 2|w2|wage and tax statement|w 9|w9|1099|1099 nec|1099 misc|1099 int|schedule k 1|internal revenue service|employer identification number|property tax|tax year|vat return|tờ khai thuế|quyết toán thuế|khai thuế|thuế tncn|thông báo thuế|cục thuế|chi cục thuế',
    paperTitles('tax'),
  ),
  bank: genre(
    'bank statement|account statement|statement of account|checking account|savings account|routing number|voided check|direct deposit|direct deposit form|bank letter|wire instructions|beginning balance|ending balance|sao kê|sao kê ngân hàng|sao kê tài khoản|ngân hàng|chủ tài khoản|số tài khoản|sổ phụ|extracto bancario|extracto de cuenta|relevé de compte|relevé d identité bancaire|kontoauszug',
    paperTitles('bank'),
  ),
  invoice: genre(
    'invoice|tax invoice|commercial invoice|invoice number|invoice date|bill to|hóa đơn giá trị gia tăng|hóa đơn gtgt|hóa đơn bán hàng|hóa đơn điện tử|đơn vị bán hàng|factura|número de factura|facture|numéro de facture|rechnung|rechnungsnummer',
  ),
  insurance: genre(
    'insurance policy|insurance card|insurance|certificate of insurance|declarations page|policy number|member id|coverage|bảo hiểm|giấy chứng nhận bảo hiểm|hợp đồng bảo hiểm|bảo hiểm y tế|thẻ bảo hiểm y tế|póliza de seguro|police d assurance|attestation d assurance|versicherungsschein|versicherung',
  ),
  vehicle: genre(
    'vehicle registration|certificate of title|vehicle title|registration card|license plate|vehicle identification number|đăng ký xe|giấy đăng ký xe|đăng kiểm|biển số xe|permiso de circulación|carte grise|certificat d immatriculation|fahrzeugschein|zulassungsbescheinigung',
  ),
  lease: genre(
    'lease agreement|lease|rental agreement|residential lease|tenancy agreement|hợp đồng thuê nhà|hợp đồng thuê|contrato de arrendamiento|contrato de alquiler|contrat de location|mietvertrag',
  ),
  medical: genre(
    'medical record|lab results|laboratory report|discharge summary|patient|diagnosis|prescription|immunization record|bệnh án|kết quả xét nghiệm|đơn thuốc|toa thuốc|giấy ra viện|bệnh nhân|chẩn đoán',
    paperTitles('medical'),
  ),
  travel: genre(
    'boarding pass|e ticket|itinerary|flight|booking confirmation|reservation|check in|thẻ lên máy bay|vé máy bay|vé điện tử|xác nhận đặt phòng|mã đặt chỗ|tarjeta de embarque|carte d embarquement|bordkarte',
  ),
};

/**
 * The name and this many first lines form the head, where a phrase counts double.
 */
const HEAD_LINES = 3;
const BODY_LINES = 60;
/**
 * Characters, applied to the head and to the body separately and before folding, so that one
 * enormous line can't make the reading slow.
 */
const MOST_READ = 20_000;
/**
 * Takes the place of the score that the phrases gave and is not added to it. It equals five
 * phrases found in the head.
 */
const ZONE_SCORE = 10;

/** A document's genres, the strongest first. The zone is that of its passport, visa or card, where it has one. */
export function genresOf(name: string, lines: readonly string[], zone: MrzReading | null): string[] {
  // The space at either end lets a phrase match as the first or last word too, since holds looks
  // for it with a space on both sides.
  const head = ` ${plainWords([name, ...lines.slice(0, HEAD_LINES)].join('\n').slice(0, MOST_READ))} `;
  const body = ` ${plainWords(lines.slice(HEAD_LINES, BODY_LINES).join('\n').slice(0, MOST_READ))} `;
  const scores = new Map<string, number>();
  // Every word of head and body, for the quick test in mayHold. The outer spaces keep the last
  // word of the head apart from the first of the body.
  const said = new Set(`${head}${body}`.split(' '));
  for (const [id, phrases] of Object.entries(GENRE_DOC)) {
    let score = 0;
    for (const phrase of phrases) {
      // Most phrases stand in no document, and their first word tells.
      if (!mayHold(said, phrase)) continue;
      // A phrase counts once, by the best place it stands in. Phrases inside one another add up: a
      // file named "electricity bill.pdf" gets 2 for "electricity bill" and 2 for "electricity",
      // so 4 for 'electric'.
      score += holds(head, phrase) ? 2 : holds(body, phrase) ? 1 : 0;
    }
    if (score > 0) scores.set(id, score);
  }
  // Has to come after the loop, which would otherwise overwrite the zone's score with that of the
  // phrases.
  if (zone) scores.set(zoneGenre(zone), ZONE_SCORE);
  // Bills share many words, so each is measured against the strongest of them; without any bill
  // this is 0.
  const best = Math.max(0, ...BILL_GENRES.map((bill) => scores.get(bill) ?? 0));
  // To stay, a genre needs one phrase in the head or two in the body. A bill must also be within 2
  // of the best one: with a best of 6, a bill at 4 stays and one at 3 goes. The sort is stable, so
  // equal scores keep the order in which they entered the map, mostly that of GENRE_DOC.
  return [...scores]
    .filter(([id, score]) => score >= 2 && !(BILL_GENRES.includes(id) && score < best - 2))
    .sort(([, a], [, b]) => b - a)
    .map(([id]) => id);
}

/**
 * The type is compared as a whole, and whatever is neither 'P' nor 'V' counts as a card. 'licence'
 * can't come from here, so a licence is known by its phrases alone.
 */
function zoneGenre({ docType }: MrzReading): string {
  return docType === 'P' ? 'passport' : docType === 'V' ? 'visa' : 'idcard';
}

/**
 * Scripts that put no spaces between words. Hangul is not among them, so Korean phrases are
 * matched as whole words.
 */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u;
/**
 * Phrases in the form that holds searches for, worked out once for each. The keys come from
 * GENRE_DOC and not from documents, so the map stops growing.
 */
const SPACED = new Map<string, string>();

/**
 * The first word of each phrase. Null means that the phrase has no word to look up, and undefined
 * that it was not worked out yet, so the two must be kept apart.
 */
const FIRST = new Map<string, string | null>();

/**
 * A cheap test that may say yes wrongly but not no: "gas bill" passes on a text that has just
 * "gas", and holds then decides. A phrase in an unspaced script always passes, as its first word
 * can't be found by splitting at spaces.
 */
function mayHold(said: ReadonlySet<string>, phrase: string): boolean {
  let first = FIRST.get(phrase);
  if (first === undefined) FIRST.set(phrase, (first = UNSPACED.test(phrase) ? null : phrase.split(' ')[0]!));
  return first === null || said.has(first);
}

/** A phrase counts as whole words, where its script has any. */
function holds(words: string, phrase: string): boolean {
  // With its spaces, " gas " is not found in " gasoline ". A phrase with any unspaced character is
  // searched bare, since it may stand in the middle of a run of text.
  let form = SPACED.get(phrase);
  if (form === undefined) SPACED.set(phrase, (form = UNSPACED.test(phrase) ? phrase : ` ${phrase} `));
  return words.includes(form);
}

/** Folded words with one space between them. */
function plainWords(text: string): string {
  // Composing comes first, so that a letter typed as a base and a separate accent folds like the
  // single character. Marks count as parts of words, or one that is left over would cut its word
  // in two. Apostrophes and hyphens become spaces, which is why the phrases say "d eau" and "e
  // ticket".
  return fold(text.normalize('NFC'))
    .replace(/[^\p{L}\p{N}\p{M}]+/gu, ' ')
    .trim();
}
