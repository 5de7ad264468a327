// Papers of doctors, hospitals and laboratories.

import { ownPaperTitles, paperTitles } from '../../words/languages/paper-titles.ts';
import { family } from './identity-papers.ts';
import type { PaperText } from './paper-text.ts';
import { compile, hasTwo, termList } from './terms.ts';
import { hasTitleLine, titleList } from './title-lines.ts';

/**
 * Titles come first, then the fields. Pieces of the first list get their "|" from join, while
 * those of the second carry it at their own end: leave one out and two terms fuse into one.
 */
const MEDICAL = compile(
  [
    'medical record|medical records|patient record|discharge summary|discharge instructions|after visit summary|progress note|operative report|radiology report|pathology report',
    'laboratory report|lab results|lab report|test results|blood test results|blood work|quest diagnostics|labcorp|immunization record|vaccination record|prescription|referral letter|medical certificate|sick note|history and physical',
    'bệnh án|hồ sơ bệnh án|giấy ra viện|tóm tắt bệnh án|đơn thuốc|toa thuốc|kết quả xét nghiệm|phiếu xét nghiệm|phiếu khám bệnh|sổ khám bệnh|giấy chuyển viện|giấy chứng nhận nghỉ việc hưởng bhxh|phiếu siêu âm',
    ...paperTitles('medical'),
  ].join('|'),
  'patient|patient name|patient id|mrn|medical record number|diagnosis|diagnoses|chief complaint|allergies|medications|current medications|attending physician|physician|' +
    'ordering provider|provider|specimen|collected|reference range|dosage|refills|icd-10|blood pressure|impression|findings|assessment and plan|date of admission|date of discharge|' +
    'bệnh nhân|họ tên bệnh nhân|mã bệnh nhân|chẩn đoán|bác sĩ điều trị|bác sĩ|liều dùng|lý do vào viện|tiền sử bệnh|khoa điều trị|chỉ số bình thường|trị số tham chiếu|' +
    'paciente|diagnóstico|médico|alergias|diagnostic|médecin|patientin|diagnose|befund|medikation|hausarzt|diagnosi|medico curante|rozpoznanie|пациент|диагноз|лечащий врач|' +
    'hasta adı|tanı|nama pasien|diagnosa|患者|诊断|診断|診斷|病患|病人|主訴|환자명|진단명|المريض|التشخيص|रोगी|' +
    'diagnosen|therapie|anamnese|tratamiento|traitement|tratamento|terapia|anamnesi|behandeling|leczenie|лечение|анамнез|tedavi|العلاج|निदान|उपचार|治療|治疗|既往歴|既往史|치료',
);

/**
 * Titles that settle the matter alone when they head the paper. "Prescription" or "lab report" are
 * written here only in the wider list above, where they need fields or values beside them.
 */
const OWN_TITLES = titleList(
  'medical certificate|certificate of fitness|fit note|sick note|statement of fitness for work|discharge summary|vaccination record|immunization record',
  'giấy ra viện|đơn thuốc|toa thuốc|bệnh án|giấy chứng nhận nghỉ việc hưởng bhxh|giấy khám sức khỏe',
  ...ownPaperTitles('medical'),
);

/**
 * A title line answers at once. Otherwise terms and values must stand together in a block that is
 * not prose.
 */
export function isMedicalRecord(paper: PaperText): boolean {
  if (hasTitleLine(paper, OWN_TITLES)) return true;
  // Sums are left out of the values: here they only raise the number of fields that a title needs.
  const values = [...paper.dates, ...paper.ids].sort((a, b) => a - b);
  // A bill of a clinic names its patient once; it is known by its sums.
  const fieldsNeeded = paper.amounts.length >= 3 ? 2 : 1;
  // A title needs a value and one field, or two fields once the paper has three sums. So a bill
  // with a title, a date and "patient" is refused, and passes if "diagnosis" is there too. Two
  // titles with two fields need no value.
  return family(
    MEDICAL,
    paper,
    values,
    ({ titles, fields, values: held }) =>
      (titles > 0 && fields >= fieldsNeeded && held > 0) ||
      (fields >= 3 && held > 0) ||
      (titles > 1 && fields > 1),
  );
}

/**
 * Names of what a laboratory measures. One of them proves little, as "glucose" or "sodium" also
 * stand on food labels, so labLayout asks for two.
 */
export const ANALYTES = termList(
  'hemoglobin|haemoglobin|hematocrit|wbc|rbc|platelets|platelet count|glucose|creatinine|cholesterol|hdl|ldl|triglycerides|alt|ast|tsh|hba1c|a1c|sodium|potassium|urea|bun|egfr|' +
    'bilirubin|albumin|ferritin|vitamin d|crp|psa|uric acid|hgb|hct|plt|bạch cầu|hồng cầu|tiểu cầu|đường huyết|mỡ máu|axit uric|hemoglobina|glucosa|creatinina|colesterol|' +
    'hémoglobine|glycémie|créatinine|cholestérol|hämoglobin|leukozyten|thrombozyten|kreatinin|лейкоциты|гемоглобин|глюкоза|血红蛋白|白细胞|血糖|ヘモグロビン|白血球|혈색소|백혈구',
);
/** A measured value, its unit, and mostly the range that is normal. */
const RESULT_RE =
  /\d(?:[.,]\d{1,3})? {0,6}(?:mg\/dl|g\/dl|g\/l|mmol\/l|µmol\/l|umol\/l|μmol\/l|u\/l|iu\/l|miu\/l|ng\/ml|pg\/ml|ng\/dl|meq\/l|fl|pg|k\/ul|m\/ul|10\^\d|x10|t\/l|mm\/h|% {0,12}\(?\d[\d.]{0,5} ?[-–] ?\d)(?![a-z])/u;

/** A table of blood values without any heading. */
export function labLayout(paper: PaperText): boolean {
  // Lines beyond the first 4,000 and those over 400 characters are skipped, which bounds the work
  // on huge texts. "glucose 95 mg/dl" counts as a result. A percentage counts only with its range:
  // "14 % 12-16" does, "14 %" does not.
  const lines = paper.folded.split('\n', 4000).filter((line) => line.length <= 400 && RESULT_RE.test(line));
  // The names are looked for in the whole paper, so they may stand on other lines than the values,
  // as when a table was read column by column.
  return lines.length >= 3 && hasTwo(ANALYTES, paper.words);
}
