// What kind of private paper a text is. Each kind has tests of its own, which the caller runs as it needs them.

import { idLayout, recordLayout } from './identity-layouts.ts';
import { isIdDocument } from './identity-papers.ts';
import { isMedicalRecord, labLayout } from './medical-papers.ts';
import { isBankPaper, isPayslip, isTaxPaper } from './money-papers.ts';
import { hasCheckedNationalNumber } from './national-numbers.ts';
import { PaperText } from './paper-text.ts';
import { isPaymentCard } from './payment-cards.ts';
import { boardingLayout, isBoardingPass, isInsuranceCard } from './travel-and-insurance.ts';
import { hasMrz } from './zone-lines.ts';

export type PrivatePaper = 'id' | 'boarding' | 'insurance' | 'medical' | 'tax' | 'payslip' | 'bank' | 'card';

/** The tests share what they need of the text, and work it out only when one of them is run. */
export function docKindTests(text: string | PaperText): Record<PrivatePaper, (() => boolean)[]> {
  const paper = typeof text === 'string' ? new PaperText(text) : text;
  return {
    id: [
      () => hasMrz(paper.text),
      () => hasCheckedNationalNumber(paper.text),
      () => isIdDocument(paper),
      () => idLayout(paper),
      () => recordLayout(paper),
    ],
    boarding: [() => isBoardingPass(paper), () => boardingLayout(paper)],
    insurance: [() => isInsuranceCard(paper)],
    medical: [() => isMedicalRecord(paper), () => labLayout(paper)],
    tax: [() => isTaxPaper(paper)],
    payslip: [() => isPayslip(paper)],
    bank: [() => isBankPaper(paper)],
    card: [() => isPaymentCard(paper)],
  };
}
