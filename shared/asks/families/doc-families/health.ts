/*
 * Ties the English and Vietnamese names of medical papers, from lab results to a pet's vaccination
 * book, to the ids of their families. The array is built once, on import, and DOC_FAMILIES spreads
 * it between IDENTITY and HOME. From there familyById finds an entry by its id, and defs() takes
 * the names apart into aliases. Neither language has a style of its own in STYLE, so both end up
 * in the 'strict' group.
 */
import { english, fam } from '../doc-family.ts';

/**
 * An id must not occur in another list either: BY_ID is a Map, and the later of two equal ids
 * would hide the earlier. For Vietnamese one placing of the tone mark is enough, since eitherTone
 * derives the other: "sức khỏe" gives "sức khoẻ" and the reverse, so names listed both ways add no
 * new spelling. The bar separates names and can't be part of one.
 */
export const HEALTH = [
  fam('medical-record', 'health', {
    en: english(
      'medical record|health record|medical history|patient record|medical file|hospital record|discharge summary|visit summary|medical report|doctor report|clinical note|discharge paper',
    ),
    vi: 'hồ sơ bệnh án|bệnh án|sổ khám bệnh|hồ sơ y tế|giấy ra viện|giấy xuất viện|tóm tắt bệnh án|sổ khám|phiếu khám bệnh|giấy khám sức khỏe|giấy khám sức khoẻ|giấy khám bệnh',
  }),
  fam('lab-results', 'health', {
    en: english(
      'lab result|blood test|blood test result|test result|lab report|blood work|lab work|biopsy result|urine test|pathology report|covid test',
    ),
    vi: 'kết quả xét nghiệm|xét nghiệm máu|phiếu xét nghiệm|giấy xét nghiệm|kết quả khám|kết quả máu|kqxn|xét nghiệm nước tiểu',
  }),
  fam('prescription', 'health', {
    en: english('prescription|rx|medication list|med list|glasses prescription|eye prescription|medicine list'),
    vi: 'đơn thuốc|toa thuốc|đơn kính|toa kính|danh sách thuốc',
  }),
  fam('vaccination', 'health', {
    en: english(
      'vaccination record|vaccine record|vaccine card|vaccination card|immunization record|immunisation record|shot record|covid card|vaccination certificate',
    ),
    vi: 'sổ tiêm chủng|sổ tiêm|phiếu tiêm chủng|giấy tiêm chủng|chứng nhận tiêm chủng|sổ chích ngừa|giấy chứng nhận tiêm',
  }),
  fam('health-insurance', 'health', {
    en: english(
      'health insurance card|insurance card|health insurance|medical insurance card|medicare card|medicaid card|health card|dental insurance card|health plan card',
    ),
    vi: 'thẻ bảo hiểm|thẻ bảo hiểm y tế|thẻ bhyt|bảo hiểm y tế|bhyt|thẻ bảo hiểm sức khỏe|bảo hiểm sức khỏe|bảo hiểm sức khoẻ',
  }),
  fam('medical-imaging', 'health', {
    en: english(
      'x-ray|mri|ct scan|cat scan|ultrasound|mri scan|mammogram|radiology report|echocardiogram|sonogram|dental x-ray',
    ),
    vi: 'phim x quang|x-quang|phim chụp|kết quả siêu âm|siêu âm|phim mri|phim ct|chụp cộng hưởng từ|kết quả chụp ct|kết quả x quang',
  }),
  fam('medical-bill', 'health', {
    en: english(
      'medical bill|hospital bill|doctor bill|dental bill|dentist bill|explanation of benefits|eob|medical invoice|hospital invoice',
    ),
    vi: 'hóa đơn viện phí|viện phí|bảng kê viện phí|hóa đơn bệnh viện|hóa đơn khám bệnh|bảng kê chi phí khám chữa bệnh',
  }),
  fam('sick-note', 'health', {
    en: english(
      "doctor's note|doctors note|doctor note|sick note|medical certificate|fit note|medical leave form|health certificate",
    ),
    vi: 'giấy nghỉ ốm|giấy chứng nhận nghỉ việc hưởng bhxh|giấy nghỉ bệnh|giấy bác sĩ|giấy chứng nhận sức khỏe',
  }),
  fam('pet-record', 'health', {
    en: english(
      'vet record|vet bill|pet record|pet passport|rabies certificate|pet vaccination record|adoption paper|veterinary record',
    ),
    vi: 'sổ tiêm chó|sổ tiêm mèo|sổ khám thú y|hồ sơ thú cưng|giấy thú y|sổ tiêm thú cưng',
  }),
];
