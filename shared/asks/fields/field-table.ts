// The values that can be asked for, each with the labels that introduce it in documents, the shape that it has, and the
// words by which people ask for it. Other places know a field by its id alone.

import { MONTH_NAME } from '../documents/literals/month-keys.ts';

/**
 * How a raw match is rewritten before it is checked. Two of the forms mean more than that to the
 * extractors: a 'text' field refuses a value that is shaped like a date, and a hit of a 'date'
 * field carries the order of day and month by which it was read.
 */
export type FieldForm = 'ein' | 'vn-mst' | 'digits' | 'date' | 'money' | 'text';
/**
 * The test that a normalized value has to pass. 'ein' also makes the extractors refuse digits
 * grouped 3-2-4, as a social security number is. 'none' keeps a field for which `hasCheck` finds
 * nothing out of the hits from form fields, while lines and XML can still give it.
 */
export type FieldCheck = 'ein' | 'vn-mst' | 'aba' | 'cccd' | 'money' | 'date' | 'none';

/**
 * One entry serves several readers. The line reader goes by its labels, its pattern and its
 * layout, the form reader holds the labels against the keys of a form, and the XML reader goes by
 * the tags. A changed label therefore changes what is found on lines and in forms, but nothing of
 * what an electronic invoice gives.
 */
export interface FieldDef {
  /**
   * Hits carry this id, and the extractors compare it as it is written: 'bank.account' gets a bank
   * looked up for it, and sets of ids say whose value must be a person's. An id that changes here
   * has to change there. It must be unique, too, or the lookup by id loses an entry.
   */
  id: string;
  /** The value itself may travel as an answer; otherwise only its file is offered. */
  answerable: boolean;
  /** The longest value in characters. */
  maxLen: number;
  /** What the owner is cautioned about before it is sent. */
  sensitive?: 'tax-id' | 'bank-account' | 'id-number';
  /** Labels that introduce the value. */
  anchors: { en: string[]; vi: string[] };
  /** Labels that make a nearby value another field's. */
  negAnchors: string[];
  /** Phrases that rule a value out when they follow it. */
  negAfter?: string[];
  /** Labels that count only by themselves, and with one of the phrases near. */
  gatedAnchors?: { anchors: string[]; near: string[] };
  /**
   * The steps that a value on a line goes through: `re` cuts it out, `normalize` rewrites it, and
   * `validate` accepts or refuses the result. Values from XML and forms are handed over whole,
   * without being cut out first, so the later steps can't count on a text that already has the
   * right shape.
   */
  value: {
    /** The pattern of a value; it is compiled for Unicode, and for dates without regard to case. */
    re: string;
    /**
     * Chosen apart from the check, and neither follows from the other: a routing number is
     * 'digits' with 'aba', a card number 'digits' with 'none', and an IBAN 'text' with 'none'.
     */
    normalize: FieldForm;
    /**
     * Judges the normalized value, not the printed one. A value that fails gives no hit at all
     * instead of a weaker one. Where a field has a check, its hits score 15 more than those of an
     * unchecked field from the same source.
     */
    validate: FieldCheck;
    /** Its digits may be printed in boxes. */
    boxSplit: boolean;
  };
  /** The value is the block of text that follows its label. */
  layout?: 'block3';
  /** The value belongs to a seller, a buyer or a person. */
  partyBound: boolean;
  /** Where the value stands in an electronic invoice: a tag, or a seller's ("NBan") or buyer's ("NMua"). */
  xmlTags?: string[];
  /**
   * Kept apart from `anchors` because people and papers use different words: "company tax number"
   * asks for an EIN but is no label of it here, and "payer's tin" is a label that isn't among the
   * questions.
   */
  ask: { en: string[]; vi: string[] };
}

/**
 * The name of a month with or without a dot behind it. It is pasted into longer patterns, so
 * `MONTH_NAME` has to keep its alternatives in a group; bare bars would cut the forms below in
 * pieces.
 */
const MONTH = `${MONTH_NAME}\\.?`;
/**
 * Five forms: year first, numbers with the year last, Vietnamese words, month before day, and day
 * before month. The bounds are put around each form before they are joined, so they hold for all
 * of them. "05/03/20245" is refused because a digit follows the year, "115/03/2024" because its
 * day has three digits, and "05/03/24" because the year needs four. Which of 05 and 03 is the
 * month isn't decided here, but when the value is normalized.
 */
const DATE = [
  '\\d{4}-\\d{1,2}-\\d{1,2}',
  '\\d{1,2}[/.-]\\d{1,2}[/.-]\\d{4}',
  '(?:ngày\\s{0,2})?\\d{1,2}\\s{0,2}tháng\\s{0,2}\\d{1,2}\\s{0,2}năm\\s{0,2}\\d{4}',
  `${MONTH}\\s{1,2}\\d{1,2},?\\s{1,2}\\d{4}`,
  `\\d{1,2}(?:\\.|er|[º°ª])?\\s{1,2}(?:de\\s|di\\s)?${MONTH},?\\s{1,2}(?:del?\\s)?\\d{4}`,
]
  .map((form) => `(?<![\\p{L}\\p{N}])${form}(?!\\d)`)
  .join('|');
/**
 * An amount with or without a currency on either side. "1.500.000 VND" is "1", two groups of a
 * mark and three digits, and the currency; "$1,234.50" is the sign, "1", ",234" and the decimals
 * ".50". Digits without marks fit as well, so a plain "42" is an amount, and the label has to tell
 * whether it is meant. The bounds keep a part of a number from being taken for the whole: "1,2345"
 * gives nothing, since after "1,234", "1,23", "1,2" and "1" the number goes on, and "2345" has a
 * comma before it.
 */
const MONEY =
  '(?<![\\p{L}\\p{N}.,])(?:[$€£₫]\\s?|(?:USD|EUR|GBP|VND)\\s)?\\d{1,3}(?:(?:[.,]\\d{3}){1,4}|\\d{0,10})(?:[.,]\\d{1,2})?(?:\\s?(?:USD|EUR|GBP|VND|VNĐ|vnđ|vnd|đồng|đ|₫|€|£))?(?![\\p{L}\\p{N}]|[.,]\\d)';
/**
 * The bounds differ on purpose in how they treat a hyphen. One before the value refuses it, but
 * one behind it does so only where a letter or digit follows: "12-3456789 -" and "12-3456789-"
 * still give an EIN, while "12-3456789-01" is a longer number and gives none.
 */
const ALONE = { before: '(?<![\\p{L}\\p{N}-])', after: '(?![\\p{L}\\p{N}]|-[\\p{L}\\d])' };
/**
 * The group is needed for patterns with alternatives, such as that of the social security number:
 * without it the first bound would hold for the first alternative only, and the last bound for the
 * last. With nine digits asked for, "0210000211" gives nothing: from the first digit a tenth
 * follows, and from the second a digit stands before.
 */
const alone = (pattern: string): string => `${ALONE.before}(?:${pattern})${ALONE.after}`;
/**
 * A code of capitals and digits, with at least one digit: "HO-4471". Its groups may stand apart where nothing else follows them:
 * "KH 77 120 455". Where it can't be told how it goes on, it is none: half a number is a wrong one.
 */
export const CODE = (() => {
  // The opening group has 2 to 28 characters and both begins and ends with a capital or a digit,
  // so the full stop in "HO-4471." stays outside. A digit by itself may open a code only where a
  // blank and two more digits follow, as in "1 234 567"; a letter by itself can't.
  const first = '(?:[A-Z0-9][A-Z0-9/._-]{0,26}[A-Z0-9]|\\d(?= \\d\\d))';
  // A further group behind one blank, up to 13 characters long and with a digit after at most
  // eight letters or marks. In "INV-2024/0042 FINAL" the word has no digit, so the code ends
  // before it. The first two conditions keep out a neighbour that only looks like a part of the
  // code: the beginning of a date, "05/03/2024", and an amount with two decimals, "250.00".
  const next =
    ' (?!\\d{1,4}[/.-]\\d{1,2}[/.-]|\\d+[.,]\\d\\d(?!\\d))(?=[A-Z/.-]{0,8}\\d)[A-Z0-9][A-Z0-9/.-]{0,12}';
  // Where a code of several groups may stop: at the end of the text, at a comma, semicolon or bar,
  // or at a gap of two blanks, with a full stop or closing bracket allowed before them. A single
  // blank with a word behind it isn't enough, because the groups could then belong to the
  // sentence.
  const end = '(?=[.)]?\\s*(?:$|[,;|]|\\s{2}))';
  // Digits in groups of three show by themselves where they end, so they need no such stop: "12
  // 345 678 paid" gives "12 345 678". There must be three to five groups, and no further digit may
  // follow, directly or behind a blank; "12 345 678 90" isn't taken by this form.
  const threes = '\\d{1,3}(?: \\d{3}){2,4}(?! ?\\d)';
  // Groups of three are tried first. Otherwise a digit must come after at most twelve letters or
  // marks and one blank, which lets "KH 77 120 455" open with "KH". Then either one to five groups
  // follow up to a proper stop, or no further group follows at all. "AB12 34 56 paid" fits
  // neither, so it doesn't give "AB12" as if that were the code. The pattern has no outer bounds
  // of its own; `alone` adds them.
  return `(?:${threes}|(?=[A-Z/._-]{0,12} ?\\d)${first}(?:(?:${next}){1,5}${end}|(?!${next})))`;
})();

/**
 * One object shared by all the date fields, so a change here reaches each of them. The printed
 * text can be longer than their `maxLen` of 10, as "ngày 5 tháng 3 năm 2024" has 23 characters;
 * that limit fits a normalized date and not the match.
 */
const dates = { re: DATE, normalize: 'date', validate: 'date', boxSplit: false } as const;
/**
 * Nothing checks such a value after the pattern, so the label and the bounds have to be right. The
 * pattern fits "22/05/2019" as well, which is why the line reader refuses dates for 'text' fields.
 * Lower case is no code, because only dates are compiled without regard to case. Plates take over
 * the rest but have a pattern of their own, which refuses a bare year such as "2024".
 */
const codes = { re: alone(CODE), normalize: 'text', validate: 'none', boxSplit: false } as const;

/** What questions are answered with from the whole paper. Nothing else looks for it, so it needs no labels here. */
const answered = (id: string, maxLen: number, value: FieldDef['value']): FieldDef => ({
  id,
  answerable: true,
  maxLen,
  anchors: { en: [], vi: [] },
  negAnchors: [],
  value,
  partyBound: false,
  ask: { en: [], vi: [] },
});

/**
 * Hits come out in this order. Labels may overlap: "tax id" introduces both `us.ein` and `vn.mst`,
 * and the shape decides, since "12-3456789" has nine digits and the Vietnamese code needs ten.
 * Where shapes are alike, `negAnchors` part the fields: "customer account" is a label of
 * `customer.number` and speaks against `bank.account`. A new label should be held against those of
 * its neighbours for this reason. Social security, ITIN and card numbers are the three that aren't
 * `answerable`, so for them only the file is offered.
 */
const FIELDS: readonly FieldDef[] = [
  {
    id: 'us.ein',
    answerable: true,
    maxLen: 10,
    sensitive: 'tax-id',
    anchors: {
      en: [
        'ein',
        'fein',
        'employer identification number',
        'employer id number',
        'employer id',
        'federal tax id',
        'federal tax identification number',
        'federal id number',
        'federal ein',
        'tax id',
        'tax id number',
        'taxpayer identification number',
        'tin',
        "employer's identification number",
        "payer's tin",
        "payer's federal identification number",
      ],
      vi: ['mã số thuế mỹ', 'mã số ein'],
    },
    negAnchors: ['ssn', 'social security', 'itin', 'state id', 'phone', 'account number', 'routing', 'mst'],
    negAfter: ['state id', 'ssn'],
    gatedAnchors: {
      anchors: ['identification number', 'id number', 'number'],
      near: ['employer', 'ein', 'irs', 'form w-9', 'form ss-4'],
    },
    value: { re: alone('\\d{2}[-–\\s]?\\d{7}'), normalize: 'ein', validate: 'ein', boxSplit: true },
    partyBound: true,
    ask: {
      en: [
        'ein',
        'fein',
        'ein number',
        'tax id',
        'tax id number',
        'tax identification number',
        'employer identification number',
        'federal tax id',
        'tin',
        'company tax number',
      ],
      vi: ['ein', 'mã ein', 'số ein', 'mã số thuế mỹ', 'mã số thuế bên mỹ'],
    },
  },
  {
    id: 'us.routing',
    answerable: true,
    maxLen: 9,
    sensitive: 'bank-account',
    anchors: {
      en: [
        'routing number',
        'routing no',
        'routing',
        'aba',
        'aba number',
        'aba routing number',
        'routing transit number',
        'rtn',
        'ach routing',
        'ach routing number',
        'wire routing number',
      ],
      vi: ['số routing', 'mã routing'],
    },
    negAnchors: ['account number', 'ssn', 'ein', 'phone'],
    value: { re: alone('\\d{9}'), normalize: 'digits', validate: 'aba', boxSplit: false },
    partyBound: false,
    ask: {
      en: ['routing number', 'routing no', 'routing', 'aba number', 'aba', 'ach number', 'wire routing number'],
      vi: ['số routing', 'mã routing', 'routing'],
    },
  },
  {
    id: 'bank.account',
    answerable: true,
    maxLen: 24,
    sensitive: 'bank-account',
    anchors: {
      en: [
        'account number',
        'account no',
        'account #',
        'acct number',
        'acct no',
        'acct',
        'a/c no',
        'a/c',
        'bank account',
        'bank account number',
        'checking account',
        'savings account',
        'beneficiary account',
        'beneficiary account number',
        'deposit account number',
      ],
      vi: ['số tài khoản', 'số tk', 'stk', 'tài khoản số', 'tài khoản ngân hàng', 'tk ngân hàng', 'tài khoản'],
    },
    negAnchors: [
      'routing',
      'customer account',
      'utility account',
      'loan account',
      'account manager',
      'phone',
      'mst',
      'mã số thuế',
    ],
    gatedAnchors: {
      anchors: ['account', 'number', 'stk'],
      near: ['bank', 'ngân hàng', 'swift', 'routing', 'iban'],
    },
    value: {
      re: '(?<![\\p{L}\\p{N}.,/-])\\d(?:[\\s-]?\\d){5,19}(?![\\p{L}\\p{N}/]|[.,]\\d)',
      normalize: 'digits',
      validate: 'none',
      boxSplit: false,
    },
    partyBound: true,
    xmlTags: ['NBan/STKNHang', 'NMua/STKNHang'],
    ask: {
      en: [
        'bank account number',
        'account number',
        'bank account',
        'acct number',
        'account no',
        'bank details',
        'banking details',
        'wire details',
        'checking account number',
        'savings account number',
      ],
      vi: ['số tài khoản', 'stk', 'số tk', 'tài khoản ngân hàng', 'tk ngân hàng', 'số tài khoản ngân hàng'],
    },
  },
  {
    id: 'bank.iban',
    answerable: true,
    maxLen: 42,
    sensitive: 'bank-account',
    anchors: {
      en: ['iban', 'iban number', 'iban no', 'international bank account number'],
      vi: ['mã iban', 'số iban'],
    },
    negAnchors: [],
    value: {
      re: alone('[A-Z]{2}\\d{2}(?:\\s?[A-Z0-9]{4}){2,7}(?:\\s?[A-Z0-9]{1,3})?'),
      normalize: 'text',
      validate: 'none',
      boxSplit: false,
    },
    partyBound: true,
    ask: { en: ['iban', 'iban number', 'iban code'], vi: ['iban', 'mã iban', 'số iban'] },
  },
  {
    id: 'bank.swift',
    answerable: true,
    maxLen: 11,
    anchors: {
      en: ['swift', 'swift code', 'bic', 'bic code', 'swift/bic', 'bic/swift', 'swift bic'],
      vi: ['mã swift', 'mã bic'],
    },
    negAnchors: [],
    value: {
      re: alone('[A-Z]{6}[A-Z0-9]{2}(?:[A-Z0-9]{3})?'),
      normalize: 'text',
      validate: 'none',
      boxSplit: false,
    },
    partyBound: false,
    ask: { en: ['swift code', 'swift', 'bic', 'bic code'], vi: ['mã swift', 'swift', 'swift code', 'mã bic'] },
  },
  {
    id: 'vn.mst',
    answerable: true,
    maxLen: 14,
    sensitive: 'tax-id',
    anchors: {
      en: [
        'tax code',
        'vat code',
        'vat number',
        'tax identification number',
        'tax id',
        'tax registration number',
      ],
      vi: ['mã số thuế', 'mst', 'ma so thue', 'mã số doanh nghiệp', 'msdn', 'mã số thuế/cccd'],
    },
    negAnchors: ['ein', 'ssn', 'số tài khoản', 'stk', 'điện thoại', 'phone', 'fax', 'hotline'],
    value: {
      re: alone('\\d(?:[\\s.]?\\d){9}(?:\\s?-?\\s?\\d{3})?'),
      normalize: 'vn-mst',
      validate: 'vn-mst',
      boxSplit: true,
    },
    partyBound: true,
    xmlTags: ['NBan/MST', 'NMua/MST'],
    ask: {
      en: ['vietnamese tax code', 'tax code', 'vat number'],
      vi: ['mã số thuế', 'mst', 'mã số doanh nghiệp', 'mã số thuế công ty', 'msdn'],
    },
  },
  {
    id: 'vn.cccd',
    answerable: true,
    maxLen: 12,
    sensitive: 'id-number',
    anchors: {
      en: [
        'citizen identity number',
        'citizen id',
        'personal identification number',
        'id card number',
        'identity card no',
      ],
      vi: [
        'số cccd',
        'cccd',
        'căn cước công dân',
        'căn cước',
        'số căn cước',
        'số căn cước công dân',
        'số định danh cá nhân',
        'số định danh',
        'cccd số',
        'cmnd/cccd',
        'cccd/hộ chiếu',
      ],
    },
    negAnchors: ['mã số thuế', 'mst', 'số tài khoản', 'stk', 'điện thoại'],
    gatedAnchors: {
      anchors: ['số', 'số no', 'no', 'number'],
      near: ['căn cước', 'căn cước công dân', 'cccd', 'citizen identity card', 'identity card'],
    },
    value: { re: alone('\\d{3}(?:\\s?\\d{3}){3}'), normalize: 'digits', validate: 'cccd', boxSplit: true },
    partyBound: true,
    xmlTags: ['NMua/CCCDan'],
    ask: {
      en: [
        'citizen id number',
        'vietnamese id number',
        'citizen identity number',
        'cccd',
        'national id number',
      ],
      vi: [
        'số cccd',
        'cccd',
        'số căn cước',
        'căn cước công dân',
        'số căn cước công dân',
        'số định danh',
        'số chứng minh',
        'số cmnd',
        'cmnd',
      ],
    },
  },
  {
    id: 'us.ssn',
    answerable: false,
    maxLen: 11,
    sensitive: 'id-number',
    anchors: {
      en: ['ssn', 'social security number', 'social security no', 'social security', "employee's ssn"],
      vi: ['số an sinh xã hội', 'số ssn'],
    },
    negAnchors: ['ein', 'routing', 'account number', 'phone'],
    value: {
      re: alone('\\d{3}[-\\s]\\d{2}[-\\s]\\d{4}|\\d{9}'),
      normalize: 'digits',
      validate: 'none',
      boxSplit: false,
    },
    partyBound: true,
    ask: {
      en: ['ssn', 'social security number', 'social security', 'social'],
      vi: ['số an sinh xã hội', 'số ssn', 'ssn'],
    },
  },
  {
    id: 'us.itin',
    answerable: false,
    maxLen: 11,
    sensitive: 'tax-id',
    anchors: { en: ['itin', 'individual taxpayer identification number'], vi: ['số itin', 'mã itin'] },
    negAnchors: ['ein', 'routing', 'account number'],
    value: {
      re: alone('9\\d{2}[-\\s]?\\d{2}[-\\s]?\\d{4}'),
      normalize: 'digits',
      validate: 'none',
      boxSplit: false,
    },
    partyBound: true,
    ask: { en: ['itin', 'itin number', 'individual taxpayer number'], vi: ['itin', 'số itin'] },
  },
  {
    id: 'card.number',
    answerable: false,
    maxLen: 23,
    sensitive: 'bank-account',
    anchors: {
      en: ['card number', 'card no', 'credit card', 'credit card number', 'debit card', 'debit card number'],
      vi: ['số thẻ', 'số thẻ tín dụng', 'số thẻ ngân hàng', 'số thẻ atm'],
    },
    negAnchors: ['gift card', 'library card', 'member', 'loyalty', 'insurance'],
    value: {
      re: alone('\\d(?:[\\s-]?\\d){12,18}'),
      normalize: 'digits',
      validate: 'none',
      boxSplit: false,
    },
    partyBound: false,
    ask: {
      en: ['credit card number', 'card number', 'debit card number', 'credit card details', 'card details'],
      vi: ['số thẻ', 'số thẻ tín dụng', 'số thẻ ngân hàng', 'số thẻ visa', 'số thẻ atm'],
    },
  },
  {
    id: 'passport.number',
    answerable: true,
    maxLen: 12,
    sensitive: 'id-number',
    anchors: {
      en: ['passport number', 'passport no', 'passport #', 'passport'],
      vi: ['số hộ chiếu', 'hộ chiếu số', 'hộ chiếu'],
    },
    negAnchors: ['phone', 'account number', 'application number'],
    value: {
      re: alone('(?=(?:[A-Z ]{0,4}\\d){5})[A-Z\\d](?: ?[A-Z\\d]){5,9}'),
      normalize: 'text',
      validate: 'none',
      boxSplit: false,
    },
    partyBound: true,
    ask: {
      en: ['passport number', 'passport no', 'passport num'],
      vi: ['số hộ chiếu', 'số passport', 'hộ chiếu số mấy'],
    },
  },
  {
    id: 'licence.number',
    answerable: true,
    maxLen: 22,
    sensitive: 'id-number',
    anchors: {
      en: [
        'driver license number',
        "driver's license number",
        'driving licence number',
        'license number',
        'licence number',
        'license no',
        'licence no',
        'lic no',
        'lic#',
        'dl#',
        'dl no',
        'dl number',
        'dln',
      ],
      vi: ['số giấy phép lái xe', 'số gplx', 'số bằng lái', 'gplx số'],
    },
    negAnchors: ['plate', 'business license', 'software', 'medical license', 'biển số'],
    value: codes,
    partyBound: true,
    ask: {
      en: [
        'drivers license number',
        "driver's license number",
        'driver license number',
        'driving licence number',
        'license number',
        'licence number',
        'dl number',
      ],
      vi: ['số bằng lái', 'số giấy phép lái xe', 'số gplx', 'số bằng lái xe'],
    },
  },
  {
    id: 'invoice.number',
    answerable: true,
    maxLen: 30,
    anchors: {
      en: ['invoice number', 'invoice no', 'invoice #', 'invoice id', 'inv no', 'inv #', 'invoice'],
      vi: ['số hóa đơn', 'số hoá đơn', 'hóa đơn số', 'hoá đơn số', 'số hđ'],
    },
    negAnchors: ['invoice date', 'order number', 'customer number', 'ngày hóa đơn', 'ký hiệu'],
    value: codes,
    partyBound: false,
    xmlTags: ['SHDon'],
    ask: {
      en: ['invoice number', 'invoice no', 'invoice id', 'invoice num'],
      vi: ['số hóa đơn', 'số hoá đơn', 'mã hóa đơn', 'hóa đơn số mấy'],
    },
  },
  {
    id: 'invoice.date',
    answerable: true,
    maxLen: 10,
    anchors: {
      en: [
        'invoice date',
        'date of invoice',
        'issue date',
        'date of issue',
        'date issued',
        'issued on',
        'billing date',
      ],
      vi: ['ngày hóa đơn', 'ngày hoá đơn', 'ngày lập', 'ngày lập hóa đơn', 'ngày xuất hóa đơn'],
    },
    negAnchors: ['due date', 'payment due', 'date of birth', 'hạn thanh toán'],
    value: dates,
    partyBound: false,
    xmlTags: ['NLap'],
    ask: {
      en: ['invoice date', 'date of the invoice', 'issue date', 'billing date'],
      vi: ['ngày hóa đơn', 'ngày lập hóa đơn', 'ngày xuất hóa đơn', 'ngày hoá đơn'],
    },
  },
  {
    id: 'due.date',
    answerable: true,
    maxLen: 10,
    anchors: {
      en: ['due date', 'payment due', 'payment due date', 'due by', 'due on', 'pay by', 'please pay by', 'due'],
      vi: ['hạn thanh toán', 'ngày đến hạn', 'hạn nộp', 'hạn chót', 'hạn đóng tiền', 'thanh toán trước ngày'],
    },
    negAnchors: ['invoice date', 'amount due', 'date of birth', 'statement date'],
    value: dates,
    partyBound: false,
    ask: {
      en: ['due date', 'payment due date', 'payment date', 'deadline to pay'],
      vi: ['hạn thanh toán', 'ngày đến hạn', 'hạn nộp', 'hạn đóng tiền', 'hạn chót'],
    },
  },
  {
    id: 'total',
    answerable: true,
    maxLen: 40,
    anchors: {
      en: [
        'total',
        'grand total',
        'total due',
        'total amount',
        'total amount due',
        'amount due',
        'balance due',
        'amount payable',
        'total payable',
        'invoice total',
      ],
      vi: [
        'tổng cộng',
        'tổng tiền',
        'tổng số tiền',
        'tổng cộng tiền thanh toán',
        'tổng tiền thanh toán',
        'số tiền thanh toán',
        'thành tiền',
      ],
    },
    negAnchors: ['subtotal', 'sub total', 'total tax', 'total hours', 'cộng tiền hàng', 'tiền thuế'],
    value: { re: MONEY, normalize: 'money', validate: 'money', boxSplit: false },
    partyBound: false,
    xmlTags: ['TgTTTBSo'],
    ask: {
      en: ['total', 'total amount', 'amount due', 'invoice total', 'grand total', 'balance due', 'total due'],
      vi: ['tổng tiền', 'tổng cộng', 'tổng số tiền', 'số tiền phải trả', 'số tiền thanh toán'],
    },
  },
  {
    id: 'birth.date',
    answerable: true,
    maxLen: 10,
    sensitive: 'id-number',
    anchors: {
      en: ['date of birth', 'birth date', 'birthdate', 'dob', 'd.o.b', 'born', 'born on'],
      vi: ['ngày sinh', 'ngày tháng năm sinh', 'sinh ngày'],
    },
    negAnchors: ['expiry', 'issue date', 'date of issue', 'ngày cấp'],
    value: dates,
    partyBound: true,
    ask: {
      en: ['date of birth', 'birth date', 'birthdate', 'dob', 'birthday'],
      vi: ['ngày sinh', 'ngày tháng năm sinh', 'sinh ngày nào', 'sinh nhật'],
    },
  },
  {
    id: 'policy.number',
    answerable: true,
    maxLen: 30,
    anchors: {
      en: ['policy number', 'policy no', 'policy #', 'policy id', 'insurance policy number'],
      vi: ['số hợp đồng bảo hiểm', 'số đơn bảo hiểm', 'mã hợp đồng bảo hiểm', 'số giấy chứng nhận bảo hiểm'],
    },
    negAnchors: ['group number', 'claim number', 'phone'],
    value: codes,
    partyBound: false,
    ask: {
      en: ['policy number', 'insurance policy number', 'insurance number', 'policy no'],
      vi: ['số hợp đồng bảo hiểm', 'mã hợp đồng bảo hiểm', 'số bảo hiểm', 'số đơn bảo hiểm'],
    },
  },
  {
    id: 'customer.number',
    answerable: true,
    maxLen: 30,
    anchors: {
      en: [
        'customer number',
        'customer no',
        'customer id',
        'customer #',
        'client number',
        'client id',
        'customer account',
        'customer account number',
      ],
      vi: ['mã khách hàng', 'mã kh', 'số khách hàng', 'mã số khách hàng'],
    },
    negAnchors: ['invoice number', 'phone', 'order number'],
    value: codes,
    partyBound: false,
    xmlTags: ['NMua/MKHang'],
    ask: {
      en: ['customer number', 'customer id', 'client number', 'client id', 'customer no'],
      vi: ['mã khách hàng', 'số khách hàng', 'mã số khách hàng', 'mã kh'],
    },
  },
  {
    id: 'phone',
    answerable: true,
    maxLen: 24,
    anchors: {
      en: [
        'phone',
        'phone number',
        'telephone',
        'tel',
        'mobile',
        'mobile number',
        'cell',
        'cell phone',
        'contact number',
      ],
      vi: ['điện thoại', 'số điện thoại', 'sđt', 'đt', 'di động', 'hotline'],
    },
    negAnchors: ['fax'],
    value: {
      re: '(?<![\\p{L}\\p{N}+])(?:\\+|\\()?\\d(?:[\\s().-]{0,2}\\d){6,14}(?![\\p{L}\\p{N}])',
      normalize: 'text',
      validate: 'none',
      boxSplit: false,
    },
    partyBound: true,
    xmlTags: ['NBan/SDThoai', 'NMua/SDThoai'],
    ask: {
      en: [
        'phone number',
        'phone',
        'telephone number',
        'mobile number',
        'cell number',
        'cell phone number',
        'cell',
      ],
      vi: ['số điện thoại', 'sđt', 'sdt', 'số đt', 'số phone', 'điện thoại'],
    },
  },
  {
    id: 'email',
    answerable: true,
    maxLen: 120,
    anchors: {
      en: ['email', 'e-mail', 'email address', 'e-mail address'],
      vi: ['thư điện tử', 'địa chỉ email'],
    },
    negAnchors: [],
    value: {
      re: '(?<![\\p{L}\\p{N}._%+-])[\\p{L}\\p{N}._%+-]{1,64}@[\\p{L}\\p{N}-]{1,63}(?:\\.[\\p{L}\\p{N}-]{1,63}){1,5}',
      normalize: 'text',
      validate: 'none',
      boxSplit: false,
    },
    partyBound: true,
    xmlTags: ['NBan/DCTDTu', 'NMua/DCTDTu'],
    ask: { en: ['email address', 'e-mail address'], vi: ['địa chỉ email', 'địa chỉ mail', 'địa chỉ gmail'] },
  },
  {
    id: 'address',
    answerable: true,
    maxLen: 240,
    anchors: {
      en: [
        'address',
        'mailing address',
        'billing address',
        'shipping address',
        'street address',
        'registered address',
        'property address',
        'home address',
      ],
      vi: [
        'địa chỉ',
        'đ/c',
        'trụ sở',
        'trụ sở chính',
        'địa chỉ thường trú',
        'nơi thường trú',
        'hộ khẩu thường trú',
      ],
    },
    negAnchors: ['email address', 'e-mail address', 'ip address', 'web address', 'địa chỉ email'],
    value: {
      re: '(?<![\\p{L}\\p{N}])[\\p{L}\\p{N}][^\\r\\n]{4,239}',
      normalize: 'text',
      validate: 'none',
      boxSplit: false,
    },
    layout: 'block3',
    partyBound: true,
    xmlTags: ['NBan/DChi', 'NMua/DChi'],
    ask: {
      en: ['address', 'home address', 'mailing address', 'billing address', 'street address', 'office address'],
      vi: ['địa chỉ', 'địa chỉ nhà', 'địa chỉ công ty', 'địa chỉ thường trú', 'đ/c'],
    },
  },
  answered('expiry.date', 10, dates),
  answered('plate.number', 16, {
    ...codes,
    re: alone(
      '(?!(?:19|20)\\d\\d(?! ?[A-Z]))(?=[A-Z]{0,4}[ -]?[A-Z]{0,4}[ -]?\\d)[A-Z\\d]{1,8}(?:[ -][A-Z\\d]{1,5}){0,2}(?:\\.\\d{2})?(?![/.]\\d)',
    ),
  }),
  answered('vehicle.number', 17, codes),
  answered('member.number', 30, codes),
  answered('booking.number', 30, codes),
  // What only the paper has a name for: "Meter number".
  answered('other', 60, codes),
];

/**
 * Built once when the module loads, so a field added to the table later wouldn't be found. Of two
 * entries with the same id the map keeps the last, while a walk through the table would still meet
 * both.
 */
const BY_ID = new Map(FIELDS.map((field) => [field.id, field]));

/** The fields, in the order in which they are looked for. */
export function fieldDefs(): readonly FieldDef[] {
  // Hands out the table itself and no copy; `readonly` binds only the type checker, so a caller
  // that changes an entry changes it for all. The entries made by `answered` come along, with
  // empty lists of labels, and whoever walks through the table has to cope with them.
  return FIELDS;
}

/** The field of an id; nothing for what is no id of the table. */
export function fieldDef(id: unknown): FieldDef | undefined {
  // Takes `unknown`, so callers can pass on input that they haven't checked: a number or
  // `undefined` gives no field instead of an error. The id must fit as a whole, "us" finds
  // nothing, and a map, unlike a plain object, has no inherited keys that "constructor" could hit.
  return typeof id === 'string' ? BY_ID.get(id) : undefined;
}
