// Numbers by which states know people. Those with a label are hidden in every language that has a word for them; those
// for which a file counts as private are hidden without one, too.

import { fold } from '#shared/text/fold.ts';
import { CARD_TEXT, nationalNumbersIn } from '../sensitive/kinds/national-numbers.ts';
import {
  DL_CTX,
  NATIONAL_ID_CTX,
  PASSPORT_CTX,
  SPANISH_ID,
  VN_ID_CTX,
} from '../sensitive/signs/identity-numbers.ts';
import {
  IDENTITY_NUMBER_OF,
  NUMBER_OF_PASSPORT,
  PASSPORT_NUMBER_OF,
} from '../sensitive/signs/paper-numbers.ts';
import { termSource } from '../sensitive/term-patterns.ts';
import type { ReadLine } from './find-lines.ts';
import type { Finder, HideKind } from './finders.ts';

/** These name nothing else, and firms print none of them on their invoices. */
const OF_PEOPLE =
  'unique taxpayer reference|utr|svnr|sv-nr|sv-nummer|rentenversicherungsnummer|krankenversichertennummer|kvnr|numéro fiscal|cpr-nummer|cpr-nr|henkilötunnus|hetu|rodné číslo|r.č.|cnp|αμκα|' +
  'fødselsnummer|fødselsnr|personnr|егн|jmbg|јмбг|emšo|isikukood|personas kods|asmens kodas|рнокпп|іпн|иин|полис омс|adóazonosító|adóazonosító jel|cuil|cnic|emirates id|iqama|mykad|' +
  'ת.ז.|תעודת זהות|基礎年金番号|健保卡號|เลขประจำตัวประชาชน';
/** So are offices. */
const OF_OFFICES =
  'ahv|avs|rijksregister|rijksregisternummer|registre national|niss|insz|sécurité sociale|sécu|seguridad social|nuss|nin';
const RIGHT_BEFORE = (names: string): RegExp =>
  new RegExp(
    `${termSource(names)}(?:[\\s-]?(?:number|no|nr|nummer|numer|numero|n[°º]|номер)(?!\\p{L}))?[\\s:：.)#]{0,4}$`,
    'u',
  );

const LABELS: readonly [kind: HideKind, label: RegExp, shape?: RegExp][] = [
  ['passport', PASSPORT_CTX],
  ['licence', DL_CTX],
  ['citizen', VN_ID_CTX],
  ['citizen', NATIONAL_ID_CTX],
  // Right before the number only, for both say other things, too.
  ['citizen', /(?<!\p{L})(?:rg|sin)[\s:.]{0,4}$/u],
  // Firms have such numbers, too, in figures.
  ['citizen', /(?<!\p{L})c\.? ?f\.?[\s:]{0,4}$/u, /^[a-z]{6}\d/],
  ['citizen', /(?<!\p{L})pan(?: (?:no|number|card))?[\s:.]{0,4}$/u, /^[a-z]{5}\d{4}[a-z]$/],
  ['citizen', RIGHT_BEFORE(OF_PEOPLE)],
  // People, offices, courses and products are called so, too: the number must look like one of theirs, and not like a telephone's.
  ['citizen', RIGHT_BEFORE('nino|ni|national insurance'), /^[a-z]{2} ?\d{2} ?\d{2} ?\d{2} ?[a-d]$/],
  ['citizen', RIGHT_BEFORE('pps|ppsn'), /^\d{7}[a-z]{1,2}$/],
  ['citizen', RIGHT_BEFORE('taj|taj-szám'), /^\d{3}([ -]?)\d{3}\1\d{3}$/],
  ['citizen', RIGHT_BEFORE('cpr'), /^\d{6}[ -]?\d{4}$/],
  ['citizen', RIGHT_BEFORE('idnr|steuer-idnr|steuer-id-nr|identifikationsnummer'), /^\d(?: ?\d){10}$/],
  ['citizen', RIGHT_BEFORE(OF_OFFICES), /^(?:\D*\d){11}/],
  ['passport', PASSPORT_NUMBER_OF],
  ['citizen', IDENTITY_NUMBER_OF],
];
/** "12.345.678-9", "RSSMRA85T10A562S", "1 85 05 78 006 084 36". No amount, and no date. */
const NUMBER =
  /(?<![\p{L}\p{N}]|\d[.,/-])(?!\d{1,2}([./-])\d{1,2}\1\d{2,4}(?!\d)|\d{4}([./-])\d{1,2}\2\d{1,2}(?!\d))[a-z]{0,6}\d(?:(?:[ .-]?[a-z]{0,2}| [a-z] )\d){5,17}(?:-?[a-z]{1,2}|\([a\d]\))?(?![\p{L}\p{N}]|[.,/]\d)/gu;
/**
 * "QQ 12 34 56 C", of Britain, "GOMC800403MDFNRR07", of Mexico, "45 08 № 123456", of Russia, and "X4RTBPFW4", as France and
 * others have it. What looks like a date or a fraction: "85.03.14-123.45", "855412/1234" and "28/48291577/30", of Belgium,
 * Czechia and Spain.
 */
const WITH_LETTERS =
  /(?<![\p{L}\p{N}])(?:[a-z]{2} ?\d{2} ?\d{2} ?\d{2} ?[a-d]|[a-z]{4}\d{6}[a-z]{6}[a-z\d]\d|\d{2}\.\d{2}\.\d{2}-\d{3}\.\d{2}|\d{6}\/\d{3,4}|\d{2}\/\d{8}\/\d{2}|\d{2} ?\d{2},? (?:№|no|номер) ?\d{6}|(?=[a-z]*\d[a-z]*\d)(?=\d*[a-z])[a-z\d]{8,10})(?![\p{L}\p{N}])/gu;
const WINDOW = 48;

/** A number belongs to the label before it, unless another number stands between them. */
export const findIdentity: Finder = (lines, line, push) => {
  const { folded } = lines[line]!;
  if (!/\d/.test(folded)) return;
  for (const { 0: number, index } of [...folded.matchAll(WITH_LETTERS), ...folded.matchAll(NUMBER)]) {
    const end = index + number.length;
    const said = labelOf(lines, line, index);
    const label = fold(said);
    const kind = SPANISH_ID.test(said)
      ? 'citizen'
      : LABELS.find(([, pattern, shape]) => pattern.test(label) && (!shape || shape.test(number)))?.[0];
    if (kind) push(kind, line, index, end);
    else if (NUMBER_OF_PASSPORT.test(folded.slice(end, end + WINDOW))) push('passport', line, index, end);
  }
};

/** As it is written. */
function labelOf(lines: readonly ReadLine[], line: number, at: number): string {
  const before = lines[line]!.text.slice(Math.max(0, at - WINDOW), at);
  const label = before.slice(before.search(/\D*$/));
  if (/[\p{L}\d]/u.test(before)) return label;
  const above = lines[line - 1]?.text.slice(-WINDOW) ?? '';
  return above.slice(above.search(/\D*$/));
}

/** Every number that proves itself by its check digits, as far as the file is private for it. */
export function provenNumbers(lines: readonly ReadLine[]): [line: number, start: number, end: number][] {
  const length = lines.reduce((sum, { text }) => sum + text.length + 1, -1);
  return lines.flatMap(({ text }, line) =>
    Array.from(nationalNumbersIn(text, length <= CARD_TEXT), ([start, end]): [number, number, number] => [
      line,
      start,
      end,
    ]),
  );
}
