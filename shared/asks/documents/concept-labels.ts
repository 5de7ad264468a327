// The labels by which documents introduce what people ask for. Some count on every paper, some only on one of a genre:
// "No." is the number of a card on the card alone.

import { fold } from '#shared/text/fold.ts';
import { fieldDef } from '../fields/field-table.ts';
import type { LabelledConcept } from './value-shapes.ts';

/**
 * A genre's labels add to those in `any` and don't replace them. One that is short or has several
 * meanings belongs under its genre: "4b" introduces an expiry on a licence, and "until" does so on
 * a visa.
 */
export interface ConceptLabels {
  any: readonly string[];
  /**
   * Keyed by genre. A genre with no labels of its own for the concept has no key, so looking it up
   * gives undefined and not an empty list.
   */
  byGenre: Readonly<Record<string, readonly string[]>>;
}

/**
 * Empty pieces are dropped, so a stray bar at an end or between two labels adds no empty label.
 * Pieces aren't trimmed: a space beside a bar would become part of the label. A label can't hold a
 * bar itself.
 */
const listed = (text: string): string[] => text.split('|').filter(Boolean);

/** A field's own labels, and more of them. */
const anchorsOf = (id: string, more = ''): string[] => {
  // The `!` only quiets the type check. `CONCEPT_LABELS` calls this while the module loads, so if
  // an id had no field definition, taking `anchors` from it would throw there, and everything that
  // imports this module would fail with it. An id renamed in the field table must be renamed in
  // the calls below, too.
  const { en, vi } = fieldDef(id)!.anchors;
  // The field's English labels come first, then its Vietnamese ones, then those given here. The
  // result is a new array, so the field table's own lists stay as they are. A label that is in two
  // of the lists stays in twice; only `KNOWN_LABELS`, being a set, drops the repeat.
  return [...en, ...vi, ...listed(more)];
};

/**
 * Turns the short notation of the table into lists. `any` may be text with bars or a list that
 * `anchorsOf` has already built, which is kept as it is; the labels of a genre are given as text
 * alone. So `{ insurance: 'policy' }` becomes `{ insurance: ['policy'] }`, and a concept without a
 * second argument, such as `iban`, gets an empty `byGenre`.
 */
const labels = (any: string | string[], byGenre: Record<string, string> = {}): ConceptLabels => ({
  any: typeof any === 'string' ? listed(any) : any,
  byGenre: Object.fromEntries(Object.entries(byGenre).map(([genre, text]) => [genre, listed(text)])),
});

/** By these words people ask for a value, and papers label it: Spanish, French, German, Italian, Dutch and Portuguese. */
export const SAID_ALIKE = {
  policy:
    'número de póliza|nº de póliza|póliza|numéro de police|numéro de contrat|n° de contrat|versicherungsnummer|versicherungsschein-nr|policennummer|numero polizza|numero di polizza|numero della polizza|polisnummer|número da apólice|n.º da apólice|apólice n.º|apólice nº|số giấy chứng nhận',
  member:
    'número de afiliado|numéro adhérent|numéro d’assuré|mitgliedsnummer|versichertennummer|numero tessera|lidnummer|número de sócio',
  customer:
    'número de cliente|nº de cliente|nº cliente|numéro client|numéro de client|n° client|n° de client|kundennummer|kunden-nr|codice cliente|numero cliente|klantnummer|número do cliente|n.º de cliente|n.º do cliente',
  invoice:
    'número de factura|nº de factura|factura nº|numéro de facture|numéro de la facture|n° de facture|facture n°|rechnungsnummer|rechnungs-nr|rechnung nr|numero fattura|numero della fattura|factuurnummer|número da fatura|n.º da fatura',
  confirmation:
    'número de reserva|código de reserva|localizador|numéro de réservation|référence de réservation|buchungsnummer|buchungscode|codice prenotazione|codice di prenotazione|numero di prenotazione|boekingsnummer|reserveringsnummer|número da reserva|código da reserva',
  account:
    'número de cuenta|nº de cuenta|numéro de compte|n° de compte|kontonummer|konto-nr|numero di conto|numero del conto|rekeningnummer|número da conta|número da minha conta|n.º da conta',
  plate:
    'matrícula|plaque d’immatriculation|immatriculation|amtliches kennzeichen|kennzeichen|targa|kenteken|placa',
  phone:
    'número de teléfono|teléfono|móvil|numéro de téléphone|téléphone|portable|telefonnummer|telefon|handynummer|handy|mobil|numero di telefono|telefono|cellulare|telefoonnummer|telefoon|mobiel|número de telefone|telefone|telemóvel|celular',
  birth:
    'fecha de nacimiento|cumpleaños|date de naissance|anniversaire|geburtsdatum|geburtstag|data di nascita|compleanno|geboortedatum|verjaardag|data de nascimento|aniversário',
} as const;

/**
 * The `Record` type demands an entry for each labelled concept, so a new concept fails the type
 * check until it has labels here. A label needn't belong to one concept: "account number" is the
 * `number` of an electricity bill and the `account` of a bank's paper, so it can be read only once
 * concept and genre are known. What is added here also enters `KNOWN_LABELS`, whatever its genre,
 * except labels without a letter, such as "5" and "3" on a licence: those would make a bare figure
 * count as a label.
 */
export const CONCEPT_LABELS: Readonly<Record<LabelledConcept, ConceptLabels>> = {
  number: labels(
    'document number|document no|số giấy tờ|número de documento|numéro du document|dokumentennummer',
    {
      passport:
        'passport number|passport no|passport #|số hộ chiếu|hộ chiếu số|passeport n°|n° de passeport|numéro de passeport|número de pasaporte|nº de pasaporte|pasaporte nº|pasaporte no|pasaporte|passnummer|pass-nr|reisepass-nr',
      licence:
        "license number|licence number|license no|licence no|driver license no|driver's license number|driving licence no|4d dl no|4d dln|4d dl|4d lic no|lic no|dl no|dln|dl|4d|5|số giấy phép lái xe|số gplx|số|no|numéro de permis|número de permiso|führerscheinnummer|führerschein-nr",
      idcard:
        'id number|id no|identity card number|identity card no|card number|card no|personal number|số căn cước công dân|số căn cước|số cccd|số cmnd|số định danh cá nhân|số định danh|số|no|número de dni|dni|n° de carte|numéro de la carte|ausweisnummer|ausweis-nr',
      visa: 'visa number|visa no|control number|số thị thực|thị thực số|numéro de visa|visa n°|número de visado|visumnummer|visum-nr',
      electric:
        'account number|account no|bill number|invoice number|customer number|mã khách hàng|số hóa đơn|danh bộ',
      gas: 'account number|account no|bill number|invoice number|customer number|mã khách hàng|số hóa đơn',
      water:
        'account number|account no|bill number|invoice number|customer number|mã khách hàng|danh bộ|số hóa đơn',
      internet: 'account number|account no|bill number|invoice number|customer number|mã khách hàng|số hóa đơn',
      phone: 'account number|account no|bill number|invoice number|customer number|mã khách hàng|số hóa đơn',
      receipt:
        'receipt number|receipt no|receipt #|order number|order no|transaction id|số biên lai|số phiếu|số hóa đơn',
      insurance: `policy number|policy no|policy #|số hợp đồng|số đơn bảo hiểm|${SAID_ALIKE.policy}`,
      vehicle: 'registration number|registration no|title number|số đăng ký|biển số đăng ký',
      travel: 'confirmation number|confirmation code|booking reference|ticket number|mã đặt chỗ|số vé',
    },
  ),
  expiry: labels(
    "date of expiry|expiry date|expiration date|date of expiration|expires on|expires|expiry|valid until|valid through|valid thru|exp date|ngày hết hạn|có giá trị đến|giá trị đến|hết hạn ngày|ngày hết hiệu lực|có hiệu lực đến hết ngày|có hiệu lực đến|hiệu lực đến|fecha de caducidad|validez|fecha de vencimiento|fecha de expiración|válido hasta|válida hasta|caduca el|date d'expiration|valable jusqu'au|expire le|gültig bis|ablaufdatum|cover ends|coverage ends|term ends|ends|end date|ends on|valid to|hasta|vencimiento|ablauf|fine|échéance|fin du bail|fin de contrat|versicherungsende|mietende|vertragsende|scadenza|data di scadenza|valido fino al|einddatum|geldig tot|vervaldatum|termo|validade|válido até|hiệu lực đến",
    {
      licence: '4b exp|4b expires|exp|4b',
      idcard: 'exp',
      visa: 'until',
      lease: 'lease end date|lease ends|end of term|ending on|ends on|ngày kết thúc|đến ngày',
      insurance: 'policy end date|coverage ends|coverage end date|policy expires|renewal date|ngày kết thúc',
      vehicle: 'exp|registration expires|valid to|hạn đăng kiểm',
    },
  ),
  birth: labels(
    `date of birth|birth date|birthdate|dob|d.o.b|ngày tháng năm sinh|ngày sinh|sinh ngày|née le|né le|geboren am|birthday|${SAID_ALIKE.birth}`,
    { licence: '3 dob|3 date of birth|3' },
  ),
  issued: labels(
    "date of issue|issue date|date issued|issued on|issued|ngày cấp|ngày lập|ngày phát hành|fecha de expedición|fecha de emisión|date de délivrance|date d'émission|délivré le|ausstellungsdatum|ausgestellt am|datum der ausstellung",
    { licence: '4a iss|4a issued|iss|4a' },
  ),
  account: labels(
    anchorsOf('bank.account', SAID_ALIKE.account),
    // A bank's papers speak of accounts all over; the number stands behind these.
    {
      bank: `account number|account no|account #|acct number|acct no|a/c no|số tài khoản|số tk|stk|${SAID_ALIKE.account}`,
    },
  ),
  iban: labels(anchorsOf('bank.iban')),
  routing: labels(anchorsOf('us.routing', 'routing #|aba #|transit number')),
  ein: labels(anchorsOf('us.ein')),
  mst: labels(anchorsOf('vn.mst')),
  policy: labels(anchorsOf('policy.number', SAID_ALIKE.policy), { insurance: 'policy' }),
  member: labels(
    `member id|member number|member no|membership number|member #|subscriber id|subscriber number|id thành viên|mã số thẻ|số thẻ bảo hiểm|mã thẻ|${SAID_ALIKE.member}`,
    { insurance: 'mã số|số|id|id number|id no' },
  ),
  customer: labels(anchorsOf('customer.number', SAID_ALIKE.customer)),
  confirmation: labels(
    `confirmation number|confirmation code|confirmation #|confirmation no|booking reference|booking number|booking code|record locator|reservation number|reservation code|pnr|mã đặt chỗ|mã đặt phòng|mã xác nhận|${SAID_ALIKE.confirmation}`,
  ),
  plate: labels(
    `license plate number|license plate|licence plate|plate number|plate no|plate|registration plate|biển số xe|biển số|biển kiểm soát|biển số đăng ký|biển đăng ký|${SAID_ALIKE.plate}`,
    { insurance: 'registration|registration number' },
  ),
  invoice: labels(anchorsOf('invoice.number', SAID_ALIKE.invoice)),
  phone: labels(anchorsOf('phone', SAID_ALIKE.phone)),
};

/** Labels that stand beside these and have no concept of their own. */
const OTHER_LABELS =
  "surname|last name|family name|given names|given name|first name|middle name|name|full name|holder's name|nationality|country code|country of birth|place of birth|place of origin|place of residence|sex|gender|height|eyes|hair|authority|issuing authority|place of issue|type|code|class|restrictions|endorsements|address|signature|holder's signature|employer|employee|employee id|department|pay period|pay date|check number|" +
  'họ và tên|họ tên|họ|tên|giới tính|quốc tịch|quê quán|nơi sinh|nơi cấp|nơi thường trú|nơi cư trú|dân tộc|đặc điểm nhận dạng|hạng|loại|mã số|' +
  'apellidos|apellido|nombre|nombres|nacionalidad|sexo|lugar de nacimiento|domicilio|nom|prénom|prénoms|nationalité|sexe|lieu de naissance|autorité|nachname|vorname|vornamen|staatsangehörigkeit|geburtsort|geschlecht|behörde|anschrift|' +
  'amount due|total due|balance due|total amount due|due date|statement date|billing date|service address|previous balance|payments|new charges|current charges|minimum payment due|minimum payment|new balance|credit limit|net pay|gross pay|deductions|taxes|total';

/** "Date d’expiration" and "Date d'expiration" are one label. */
export function plainApostrophes(text: string): string {
  // One character takes the place of one, so the text keeps its length, and a position found in
  // the result holds in the original as well. Only the curly closing mark is changed; other marks
  // that look like an apostrophe stay and would still keep two spellings apart.
  return text.replaceAll('’', "'");
}

/** The form in which a line is looked up among the known labels. */
export function labelForm(line: string): string {
  // After folding, each run of anything but letters and digits becomes one space, and the ends are
  // trimmed: "d.o.b" gives "d o b", and "passport #" gives "passport". The set below is built
  // through this same function, so a line must pass through it before it is looked up, or a colon
  // at its end would be enough to miss. A combining mark still there after folding would count as
  // a gap and split its word. A line of signs alone gives an empty string, which the set never
  // holds, since its entries need a letter.
  return fold(line)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
}

/** Lines that are labels whatever their form, also in capitals. */
export const KNOWN_LABELS: ReadonlySet<string> = new Set(
  [
    ...Object.values(CONCEPT_LABELS).flatMap(({ any, byGenre }) => [...any, ...Object.values(byGenre).flat()]),
    ...listed(OTHER_LABELS),
  ]
    .map(labelForm)
    .filter((label) => /\p{L}/u.test(label)),
);
