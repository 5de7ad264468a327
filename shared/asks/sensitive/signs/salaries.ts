// What people are paid.

import type { PaperText } from '../kinds/paper-text.ts';
import { hasTerm, hasTwo, termList, textWords } from '../kinds/terms.ts';

const SALARY_STRONG = termList(
  'payroll register|payroll summary|payroll report|salary slip|salary certificate|salary statement|annual salary|base salary|monthly salary|gross salary|net salary|salary increase|' +
    'compensation statement|earnings statement|net pay|ytd gross|bảng lương|phiếu lương|lương thực nhận|lương cơ bản|mức lương|lương tháng|tiền lương|' +
    'nómina|salario bruto|salario neto|bulletin de paie|fiche de paie|salaire brut|salaire net|gehaltsabrechnung|lohnabrechnung|bruttogehalt|jahresgehalt|busta paga|retribuzione lorda|' +
    'holerite|salário bruto|loonstrook|brutosalaris|pasek płacowy|wynagrodzenie brutto|расчетный листок|оклад|maaş bordrosu|slip gaji|gaji pokok|قسيمة الراتب|الراتب الأساسي|वेतन पर्ची|' +
    '工资条|薪資單|基本工资|给与明细|給与明細|基本給|급여명세서|기본급',
);
/** Two of them, and an amount. */
const SALARY_WEAK = termList(
  'salary|wages|payroll|payslip|paystub|pay stub|pay slip|compensation|bonus|hourly rate|overtime pay|deductions|allowance|take home pay|' +
    'thưởng tết|tiền thưởng|phụ cấp|khấu trừ|thực lĩnh|sueldo|salario|salaire|prime|gehalt|lohn|zulage|stipendio|salário|salaris|wynagrodzenie|зарплата|премия|maaş|gaji|tunjangan|工资|薪資|奖金|給与|賞与|급여|상여금',
);
/** In the names of files only: a text that says "salary" mostly says "salaries", too. */
const SALARY_NAMES = termList(
  'salaries|wage|payslips|paystubs|pay stubs|pay slips|nóminas|salarios|sueldos|salaires|fiches de paie|bulletins de paie|bulletins de salaire|' +
    'gehälter|löhne|gehaltsliste|gehaltslisten|lohnliste|lohnlisten|gehaltsabrechnungen|lohnabrechnungen|stipendi|retribuzioni|buste paga|' +
    'salários|holerites|contracheques|salarissen|lonen|loonstroken|wynagrodzenia|зарплаты|оклады|maaşlar',
);

export function hasSalary(paper: PaperText, name: string): boolean {
  const nameWords = textWords(name);
  if ([SALARY_STRONG, SALARY_WEAK, SALARY_NAMES].some((list) => hasTerm(list, nameWords))) return true;
  return hasTerm(SALARY_STRONG, paper.words) || (hasTwo(SALARY_WEAK, paper.words) && paper.amounts.length > 0);
}
