// Passports, identity cards, driving licences and birth certificates, by what is printed on them.

import { canBePersonal, withoutDates } from './identity-layouts.ts';
import type { PaperText } from './paper-text.ts';
import { bestBlock, type TermBlock } from './term-blocks.ts';
import { compile, hitsOf, type Vocabulary } from './terms.ts';

/** What may also be written about such a paper ("bring your passport") is no title. */
export const ID_DOC = compile(
  'identity card|national identity card|national id card|identification card|permanent resident card|resident alien|employment authorization card|' +
    'certificate of naturalization|certificate of birth|certification of birth|certified birth record|travel document|voter identity card|' +
    'unique identification authority of india|election commission of india|republic of singapore identity card|' +
    'căn cước công dân|thẻ căn cước|chứng minh nhân dân|giấy chứng minh nhân dân|citizen identity card|giấy khai sinh|trích lục khai sinh|' +
    'giấy phép lái xe driver’s license|hộ chiếu passport|sổ hộ khẩu|' +
    'documento nacional de identidad|cédula de ciudadanía|cédula de identidad|credencial para votar|permiso de residencia|partida de nacimiento|acta de nacimiento|' +
    'carte nationale d’identité|carte nationale d identité|titre de séjour|extrait d’acte de naissance|acte de naissance|' +
    'personalausweis|aufenthaltstitel|geburtsurkunde|fiktionsbescheinigung|carta d’identità|bilhete de identidade|cartão de cidadão|carteira de identidade|' +
    'identiteitskaart|dowód osobisty|паспорт гражданина|свидетельство о рождении|nüfus cüzdanı|türkiye cumhuriyeti kimlik kartı|kartu tanda penduduk|' +
    '居民身份证|中华人民共和国护照|机动车驾驶证|國民身分證|香港永久性居民身份證|運転免許証|在留カード|個人番号カード|日本国旅券|주민등록증|자동차운전면허증|대한민국 여권|' +
    'بطاقة الهوية الوطنية|بطاقة الرقم القومي|رخصة القيادة|भारत सरकार government of india|आधार',
  'surname|given name|given names|nationality|date of birth|dob|place of birth|date of expiry|date of expiration|expiry date|card expires|resident since|' +
    'issuing authority|authority|holder’s signature|signature of holder|passport no|passport number|document no|document number|card no|id no|personal no|sex|height|eyes|' +
    'country of birth|driver license|driver’s license|driving licence|passport|class|restrictions|endorsements|' +
    'họ và tên|họ, chữ đệm và tên|họ chữ đệm và tên|ngày sinh|giới tính|quốc tịch|quê quán|nơi thường trú|nơi cư trú|có giá trị đến|đặc điểm nhận dạng|đặc điểm nhân dạng|nơi sinh|hộ chiếu số|nơi cấp|' +
    'apellidos|nacionalidad|fecha de nacimiento|lugar de nacimiento|fecha de caducidad|fecha de expedición|valido hasta|sexo|domicilio|clave de elector|curp|' +
    'prénom|prénoms|nationalité|date de naissance|lieu de naissance|né le|née le|date d’expiration|sexe|taille|' +
    'vorname|vornamen|staatsangehörigkeit|geburtsdatum|geburtsort|geburtstag|gültig bis|ausstellende behörde|größe|augenfarbe|' +
    'cognome|luogo di nascita|cittadinanza|naturalidade|data de nascimento|geboortedatum|geboorteplaats|nazwisko|obywatelstwo|data urodzenia|' +
    'фамилия|отчество|дата рождения|место рождения|soyadı|doğum tarihi|uyruğu|tempat/tgl lahir|kewarganegaraan|' +
    '出生|民族|公民身份号码|签发机关|有效期限|氏名|生年月日|国籍|有效期至|交付|성명|생년월일|국적|주민등록번호',
);

/** The headings of cards that hold little else, with a long number behind them. */
const ID_CARD = compile(
  'identity card|identification card|id card|national id|driver license|driver’s license|drivers license|driving licence|driving license|passport card|passport|' +
    'căn cước|căn cước công dân|chứng minh nhân dân|giấy phép lái xe|hộ chiếu|dni|documento nacional de identidad|permiso de conducción|licencia de conducir|pasaporte|' +
    'carte nationale d’identité|permis de conduire|passeport|personalausweis|führerschein|reisepass|' +
    'carta d’identità|patente di guida|passaporto|carteira de identidade|cartão de cidadão|carteira nacional de habilitação|passaporte|identiteitskaart|rijbewijs|paspoort|dowód osobisty|prawo jazdy|paszport|' +
    'удостоверение личности|водительское удостоверение|паспорт|kimlik kartı|sürücü belgesi|pasaport|kartu tanda penduduk|surat izin mengemudi|paspor|بطاقة الهوية|رخصة القيادة|جواز السفر|جواز سفر|पहचान पत्र|ड्राइविंग लाइसेंस|पासपोर्ट|' +
    '旅券|在留カード|個人番号カード|여권|护照|護照|驾驶证|駕駛執照|身份證|身份证|身分證|運転免許証|주민등록증|운전면허증',
  '',
);
/**
 * Below this length a heading and one number behind it are enough; from here on a paper has to
 * show more.
 */
const ID_CARD_SHORT = 220;
/** "L01X00T47" has letters among its digits. */
const PERSONAL_NUMBER =
  /(?<![\p{L}\p{N}+])(?:[a-z]{0,3}\d(?:[ -]?\d){6,14}|(?=[a-z]*\d[a-z]*\d)(?=\d*[a-z])[a-z\d]{8,10})(?![\p{L}\p{N}])/gu;

/** "Passport of our client Emil Haas" is a person's; "client no." is not. */
const NAMED_PERSON =
  /(?<!\p{L})(?:client|customer|patient)(?=,? \p{L})(?! (?:no|nr|num|number|id|code|ref)(?!\p{L}))/gu;

/** The numbered fields that driving licences have all over the world: "4a" and "4b" with days, "4d" with the number. */
const ISO_DL_RE =
  /(?<![\p{L}\p{N}])(4[ab](?=[.:]? {0,3}(?:iss|exp|issued|expires)?[ :]{0,3}\d{2}[ ./-]\d{2})|4d(?=[.:]? {0,3}[a-z]{0,8}[ :]{0,3}[a-z]{0,5}\d{4}))/gu;

/**
 * Three ways lead to a yes, the least demanding first: a short card with heading and number, the
 * numbered fields of a driving licence, then titles, fields and values that stand together in one
 * block. A failure of one way only passes the paper on to the next.
 */
export function isIdDocument(paper: PaperText): boolean {
  const { folded, dates, ids } = paper;
  if (folded.length < ID_CARD_SHORT && idCardRx(paper)) return true;
  // A set, so that "4a" printed twice still counts once. "4a 12.08.2020 4b 12.08.2030" gives two
  // heads and has dates, which is enough without any title.
  const heads = new Set(Array.from(folded.matchAll(ISO_DL_RE), ([, head]) => head));
  if (heads.size >= 2 && dates.length > 0) return true;
  // Dates count as they are, but a number only if no word such as "invoice" or "phone" stands in
  // the 24 characters before it. The two lists are merged into one in order of place.
  const values = [...dates, ...ids.filter((at) => canBePersonal(folded, at))].sort((a, b) => a - b);
  // A title needs a field and a value beside it, or else two values. Without a title, three fields
  // and one value do: "surname", "nationality" and "sex" with a birthday pass, two of them with
  // the birthday don't.
  return family(
    ID_DOC,
    paper,
    values,
    ({ titles, fields, values: held }) =>
      (titles > 0 && held > 0 && fields > 0) || (titles > 0 && held >= 2) || (fields >= 3 && held > 0),
  );
}

/** Whether a block that is no running text meets the rule. */
export function family(
  vocabulary: Vocabulary,
  paper: PaperText,
  values: readonly number[],
  meets: (block: TermBlock) => boolean,
): boolean {
  // The hits are places in the folded text, while the block is cut from the text as written. That
  // works only because folding keeps each character's place. One block that meets the rule is
  // enough, and a block of prose never does, however many terms it holds.
  return bestBlock(paper.text, hitsOf(vocabulary, paper.words), values).some(
    (block) => !block.prose && meets(block),
  );
}

/**
 * For cards that hold little besides a heading and a number. The number must come after the
 * heading; fields and dates are not asked for.
 */
function idCardRx(paper: PaperText): boolean {
  const { folded, words } = paper;
  // In small letters, "dni" are days in Poland.
  const first = hitsOf(ID_CARD, words).find(
    ({ at, term }) => term !== 'dni' || paper.text.startsWith('DNI', at),
  );
  // A "dni" in small letters was passed over above and the search went on, so a later heading can
  // still be the first one that counts.
  if (!first) return false;
  // Dates are blanked before the cut, or the eight digits of "12 03 1980" would pass for the
  // card's number. matchAll gives an iterator, not an array: it can be walked once, and calling
  // some on it needs a runtime with iterator helpers.
  const numbers = withoutDates(folded).slice(first.at).matchAll(PERSONAL_NUMBER);
  // "client" is among the words that disown a number. In "passport of our client emil haas
  // 220001293" it stands 17 characters before the number and would reject it, so it is blanked
  // here, at equal length to keep the places right.
  const unnamed = folded.replace(NAMED_PERSON, (word) => ' '.repeat(word.length));
  // The index counts from the heading, so the heading's place is added back. The look behind the
  // number goes through the whole text, 32 characters instead of the usual 24, so a word like
  // "order" just before the heading still rejects it.
  return numbers.some(({ index }) => canBePersonal(unnamed, first.at + index, 32));
}
