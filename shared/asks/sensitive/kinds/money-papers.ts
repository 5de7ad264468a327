// Tax papers, papers of a bank and payslips.

import { ownPaperTitles, paperTitles } from '../../words/languages/paper-titles.ts';
import { family } from './identity-papers.ts';
import type { PaperText } from './paper-text.ts';
import { compile, hasTerm, SKELETON_MAX_TEXT, skeletonWords } from './terms.ts';
import { hasTitleLine, titleList } from './title-lines.ts';

/**
 * Short fields such as "pan" or "nip" are also ordinary words or names, so no field decides by
 * itself: it takes a title beside it, or two more fields, and a value in either case.
 */
const TAX = compile(
  [
    'form w-2|w-2 wage and tax statement|wage and tax statement|form w-9|request for taxpayer identification number|form w-4|form w-8ben|form 1040|u.s. individual income tax return|individual income tax return',
    'form 1099|form 1099-nec|form 1099-misc|form 1099-int|form 1099-div|nonemployee compensation|schedule k-1|form 1098|form 941|form 1120|corporation income tax return|notice of assessment',
    'self assessment tax return|p60 end of year certificate|p45|property tax bill|property tax statement|tax return transcript|account transcript',
    'tờ khai thuế|tờ khai quyết toán thuế|tờ khai thuế giá trị gia tăng|quyết toán thuế thu nhập cá nhân|chứng từ khấu trừ thuế|giấy nộp tiền vào ngân sách nhà nước|thông báo nộp thuế|thông báo mã số thuế',
    ...paperTitles('tax'),
  ].join('|'),
  'taxpayer identification number|employer identification number|employer’s federal id number|social security number|federal income tax withheld|wages, tips, other compensation|' +
    'wages tips other compensation|taxable income|adjusted gross income|tax year|filing status|refund|amount you owe|payer’s tin|recipient’s tin|dependents|employee’s social security number|' +
    'mã số thuế|kỳ tính thuế|người nộp thuế|thu nhập chịu thuế|số thuế phải nộp|cơ quan thuế|số thuế đã khấu trừ|' +
    'ejercicio|base imponible|nif|revenu fiscal de référence|numéro fiscal|steuernummer|steueridentifikationsnummer|zu versteuerndes einkommen|codice fiscale|anno d’imposta|' +
    'belastingjaar|nip|инн|налоговый период|vergi kimlik numarası|npwp|tahun pajak|pan|assessment year|纳税人识别号|统一编号|支払金額|源泉徴収税額|납세자',
);

/**
 * These need no number beside them when they stand as a title line. "Form 1099" and "p45" are
 * written only in the wider list above, where a value is needed too.
 */
const OWN_TAX_TITLES = titleList(
  'self assessment tax return|individual income tax return|u.s. individual income tax return|form 1040 u.s. individual income tax return|form 1040|form w-2|w-2 wage and tax statement|wage and tax statement|notice of assessment',
  'tờ khai quyết toán thuế thu nhập cá nhân|quyết toán thuế thu nhập cá nhân|chứng từ khấu trừ thuế|thông báo nộp thuế',
  ...ownPaperTitles('tax'),
);

/**
 * The title line is tried first because it can answer without looking for numbers or blocks.
 */
export function isTaxPaper(paper: PaperText): boolean {
  if (hasTitleLine(paper, OWN_TAX_TITLES)) return true;
  // Unlike in isIdDocument, numbers are not passed through canBePersonal: "tax" and "ma so thue"
  // are among the words it rejects, so the taxpayer's own number would be lost. Dates are no
  // values here.
  const values = [...paper.ids, ...paper.amounts].sort((a, b) => a - b);
  // "Form 1099" with $5,000.00 alone is one title and one value, which is too little. A second sum
  // or the field "tax year" makes it a tax paper. Without a title, three fields and one value are
  // needed.
  return family(
    TAX,
    paper,
    values,
    ({ titles, fields, values: held }) =>
      (titles > 0 && held > 0 && (fields > 0 || held >= 2)) || (fields >= 3 && held > 0),
  );
}

/**
 * The fields are words that bills and letters use as well when they ask for a payment, such as
 * "iban" or "account number". They therefore count for little until a title or several others
 * stand with them.
 */
const BANK = compile(
  [
    'bank statement|account statement|statement of account|checking account statement|savings account statement|credit card statement|voided check|direct deposit authorization|direct deposit form|wire instructions|loan agreement|promissory note',
    'sao kê tài khoản|sao kê ngân hàng|sổ phụ tài khoản|sao kê thẻ tín dụng|giấy báo có|giấy báo nợ|ủy nhiệm chi|sổ tiết kiệm|hợp đồng tín dụng|xác nhận số dư',
    ...paperTitles('bank'),
  ].join('|'),
  'account number|account no|routing number|sort code|iban|opening balance|beginning balance|closing balance|ending balance|available balance|deposits and additions|deposits and credits|withdrawals|' +
    'withdrawals and debits|statement period|account holder|minimum payment due|credit limit|số tài khoản|số dư đầu kỳ|số dư cuối kỳ|chủ tài khoản|phát sinh nợ|phát sinh có|ghi nợ|ghi có|' +
    'saldo inicial|saldo final|titular|numéro de compte|solde|titulaire|kontonummer|kontostand|alter saldo|neuer saldo|saldo iniziale|saldo finale|beginsaldo|eindsaldo|rekeninghouder|rekeningnummer|' +
    'saldo początkowe|saldo końcowe|остаток|владелец счёта|номер счёта|dönem başı bakiye|bakiye|saldo awal|saldo akhir|余额|餘額|残高|예금주|잔액|الرصيد|खाता संख्या|शेष राशि|結餘|戶口號碼',
);

/**
 * "Wire instructions", "loan agreement" and "voided check" are written only in the wider list
 * above. As a heading they are not enough; they also need a field and a value.
 */
const OWN_BANK_TITLES = titleList(
  'bank statement|account statement|checking account statement|savings account statement|credit card statement',
  'sao kê tài khoản|sao kê ngân hàng|sổ phụ tài khoản|sao kê thẻ tín dụng|sổ tiết kiệm|xác nhận số dư',
  ...ownPaperTitles('bank'),
);

export function isBankPaper(paper: PaperText): boolean {
  if (hasTitleLine(paper, OWN_BANK_TITLES)) return true;
  // Sums and long numbers count alike, so an account number can be the value that a title needs.
  // Dates don't count, and a statement period alone proves nothing.
  const values = [...paper.amounts, ...paper.ids].sort((a, b) => a - b);
  // Without a title this asks for two values, where a tax paper needs one: "iban", "sort code" and
  // "account holder" with a single number are how anyone asks for a transfer.
  return family(
    BANK,
    paper,
    values,
    ({ titles, fields, values: held }) => (titles > 0 && fields > 0 && held > 0) || (fields >= 3 && held >= 2),
  );
}

/** What only a payslip says. "Pay stub" also stands in lists of what to bring. */
const PAYSLIP = compile(
  'earnings statement|statement of earnings and deductions|payroll advice|net pay|gross pay|ytd gross|year to date earnings|total deductions ytd|payslip for|pay slip for the month|salary slip|' +
    'phiếu lương|lương thực nhận|lương thực lĩnh|thực lĩnh|thực nhận trong tháng|tổng thu nhập trước thuế|' +
    'recibo de nómina|recibo de salarios|líquido a percibir|total devengado|salario neto|bulletin de paie|bulletin de salaire|net à payer avant impôt|net imposable|salaire brut|' +
    'gehaltsabrechnung|lohnabrechnung|entgeltabrechnung|verdienstabrechnung|gesamtbrutto|auszahlungsbetrag|nettoverdienst|busta paga|netto in busta|cedolino paga|holerite|contracheque|recibo de vencimento|' +
    'loonstrook|salarisstrook|pasek płacowy|lista płac|расчетный листок|расчётный листок|maaş bordrosu|ücret bordrosu|slip gaji|gaji bersih|قسيمة الراتب|वेतन पर्ची|' +
    '给与明细|工资条|工资单|薪資單|薪資明細|給与明細|給与支給明細書|差引支給額|급여명세서|실수령액',
  '',
);

/**
 * One phrase anywhere is enough here. There is no block, no count of fields and no check for
 * prose, so a phrase added to the list must be one that other papers don't use.
 */
export function isPayslip(paper: PaperText): boolean {
  // A longer text without any sum is no payslip, even if it speaks of "net pay". Up to 600
  // characters the sums may have been cut off with the rest of the paper, so the phrase alone may
  // decide.
  if (paper.amounts.length === 0 && !paper.isShort) return false;
  if (hasTerm(PAYSLIP.titles, paper.words)) return true;
  // Second try, for words misread from a picture, as in "ldentity card" with a small L. Skeletons
  // make different words look alike, and long texts offer more of them, so this is done only up to
  // a set length and after the exact search has failed.
  return (
    paper.folded.length <= SKELETON_MAX_TEXT && hasTerm(PAYSLIP.titleSkeletons, skeletonWords(paper.words))
  );
}
