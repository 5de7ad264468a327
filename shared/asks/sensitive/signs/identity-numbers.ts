// Numbers of passports, driving licences and identity cards.

import type { PaperText } from '../kinds/paper-text.ts';
import { termRe } from '../term-patterns.ts';
import { isNear } from './near.ts';

const ID_NAME_RE = termRe(
  'passport|passports|driver license|driver’s license|drivers license|driving licence|driving license|identity card|id card|national id|green card|visa page|birth certificate|' +
    'hộ chiếu|căn cước|cccd|cmnd|chứng minh nhân dân|bằng lái|bằng lái xe|gplx|giấy phép lái xe|giấy khai sinh|sổ hộ khẩu|pasaporte|dni|nie|permiso de conducir|' +
    'passeport|carte d’identité|cni|permis de conduire|reisepass|personalausweis|führerschein|geburtsurkunde|passaporto|carta d’identità|passaporte|paspoort|paszport|паспорт|pasaport|ktp|护照|身份证|旅券|免許証|여권|주민등록증|' +
    'pasaportes|passeports|cartes d’identité|reisepässe|ausweis|ausweise|personalausweise|geburtsurkunden|passaporti|carte d’identità|passaportes|paspoorten|paszporty|паспорта',
);
/** The first letters of a zone that machines read; the rest is looked at with the papers. */
const MRZ_RE = /(?<![\p{L}\p{N}])p[a-z<][a-z]{3}[a-z]{1,30}<<[a-z<]{10,}/u;
const PASSPORT_NUM_RE = /(?<![\p{L}\p{N}]|\d[.,-])(?:[a-z]{1,2} ?\d{6,8}|\d{9})(?![\p{L}\p{N}]|[.,-]\d)/gu;
export const PASSPORT_CTX = termRe(
  'passport no|passport number|passport #|passport nr|passport card no|số hộ chiếu|hộ chiếu số|số hc|pasaporte n|número de pasaporte|pasaporte no|numéro de passeport|passeport n|' +
    'reisepassnummer|passnummer|pass-nr|reisepass nr|numero di passaporto|número do passaporte|paspoortnummer|numer paszportu|номер паспорта|pasaport no|nomor paspor|护照号|護照號碼|旅券番号|여권번호|رقم الجواز',
);
const VN_ID_RE = /(?<![\p{L}\p{N}]|\d[.,-])(\d{12}|\d{9})(?![\p{L}\p{N}]|[.,-]\d)/gu;
export const VN_ID_CTX = termRe(
  'cccd|cmnd|cmt|căn cước|căn cước công dân|chứng minh nhân dân|chứng minh thư|số định danh|số định danh cá nhân',
);
const DL_NUM_RE =
  /(?<![\p{L}\p{N}]|\d[.,-])((?=[a-z\d])[a-z]{0,6}\d(?:[ -]?[a-z]{0,2}\d){3,15}[a-z]{0,2})(?![\p{L}\p{N}]|[.,]\d)/gu;
export const DL_CTX = termRe(
  'driver license|driver’s license|drivers license|driving licence|driving license|dl no|dl number|dl #|dln|license no dl|số gplx|gplx|số bằng lái|giấy phép lái xe|permiso de conducir|' +
    'licencia de conducir|permis de conduire|führerscheinnummer|führerschein nr|patente di guida|carta de condução|cnh|rijbewijs|prawo jazdy|водительское удостоверение|ehliyet no|nomor sim|驾驶证号|免許証番号|운전면허번호',
);
export const NATIONAL_ID_CTX = termRe(
  'national id|national id no|national identity|identity card no|identity number|identity no|id card no|citizen id|personal id no|personal number|personnummer|national insurance number|ni number|' +
    'social insurance number|sin no|medicare number|nhs number|nhs no|nif|curp|cédula|rut|cpf|rg n|numéro de sécurité sociale|n° de sécurité sociale|n° sécurité sociale|insee|nir|personalausweisnummer|ausweisnummer|ausweis-nr|' +
    'sozialversicherungsnummer|steuer-id|codice fiscale|tfn|tax file number|sin number|bsn|burgerservicenummer|pesel|снилс|tc kimlik|t.c. kimlik no|kimlik no|nik|no ktp|aadhaar|aadhar|pan no|nric|fin no|hkid|' +
    '身份证号|身分證字號|マイナンバー|個人番号|주민등록번호|رقم الهوية|الرقم القومي|الهوية الوطنية|आधार संख्या',
);

/** "nie" is a word of German and Polish, and "dni" one of Polish: in small letters, they only count right before the number. */
export const SPANISH_ID =
  /(?<!\p{L})(?:(?:DNI|NIE)(?!\p{L})|(?:[Dd]ni|[Nn]ie)[\s:.]{0,3}(?:[Nn](?:[úu]m(?:ero|\.)?|[.º°o]{0,2}))?[\s:.]{0,3}$)/u;

export function hasIdNumber({ text, folded }: PaperText, name: string): boolean {
  if (ID_NAME_RE.test(name) || MRZ_RE.test(folded)) return true;
  if (folded.matchAll(PASSPORT_NUM_RE).some((number) => isNear(folded, number, [80, 20], PASSPORT_CTX)))
    return true;
  if (folded.matchAll(VN_ID_RE).some((number) => isNear(folded, number, [80, 20], VN_ID_CTX))) return true;
  return folded.matchAll(DL_NUM_RE).some((number) => {
    const digits = number[1]!.replace(/\D/g, '').length;
    if (digits < 5) return false;
    return (
      isNear(folded, number, [60, 10], DL_CTX) ||
      (digits >= 7 &&
        (isNear(folded, number, [60, 10], NATIONAL_ID_CTX) || isNear(text, number, [60, 10], SPANISH_ID)))
    );
  });
}
