// How papers introduce the number of a passport or of an identity card: "Passport no.", "n° de passeport", "паспорт серия".

import { termSource } from '../term-patterns.ts';

const PASSPORTS =
  'passport|pasaporte|passeport|reisepass|reisepasses|passaporto|passaporte|paspoort|paszport|paszportu|paszportem|' +
  'паспорт|паспорта|паспортом|загранпаспорт|загранпаспорта|pasaport|pasaportu|paspor|hộ chiếu|جواز السفر|جواز سفر|الجواز|पासपोर्ट|旅券|パスポート|여권|护照|護照';
const IDENTITY_CARDS =
  'identity card|id card|documento de identidad|documento nacional de identidad|cédula de identidad|cédula de ciudadanía|carte d’identité|carte nationale d’identité|cni|' +
  'personalausweis|personalausweises|ausweis|carta d’identità|c.i.|carteira de identidade|cartão de cidadão|bilhete de identidade|identiteitskaart|identiteitsbewijs|id-kaart|' +
  'dowód osobisty|dowodu osobistego|dowodem osobistym|удостоверение личности|удостоверения личности|kimlik|kimlik kartı|nüfus cüzdanı|ktp|kartu tanda penduduk|căn cước|' +
  'بطاقة الهوية|الهوية الوطنية|هوية|पहचान पत्र|आधार|在留カード|個人番号カード|身份证|身份證|身分證|주민등록증|신분증';
const NUMBERS =
  'number|no|n|n°|nº|№|nr|num|numero|nummer|numer|numerze|номер|серия|серии|серия и номер|серии и номером|numara|numarası|nomor|nomer|số|رقم|संख्या|नंबर|नं|番号|番號|號碼|号码|號|号|字號|번호';
/** "n° de passeport", "nummer van het paspoort" */
const LINKS = "(?:(?:(?:of|de|du|del|do|di|des|van|het|la|the|his|her|my) |d['’]){0,2})";
const GAP = '[^\\p{L}\\p{N}]{0,6}';

/** At the end of what stands before a number. */
const numberOf = (papers: string): RegExp => {
  const paper = termSource(papers);
  const number = termSource(NUMBERS);
  // "Reisepass von Anna Berger, Nummer"
  const between = `(?:${GAP}|[^\\d.!?。]{0,40}(?<!\\p{L}))`;
  return new RegExp(`(?:${paper}(?:${between}${number})?|${number}${GAP}${LINKS}${paper})${GAP}$`, 'u');
};

export const PASSPORT_NUMBER_OF = numberOf(PASSPORTS);
export const IDENTITY_NUMBER_OF = numberOf(IDENTITY_CARDS);
/** "U12482915 numaralı pasaport" */
export const NUMBER_OF_PASSPORT = /^ (?:numaral[ıi]|no['’]lu|nolu) (?:\p{L}+ )?pasaport/u;
