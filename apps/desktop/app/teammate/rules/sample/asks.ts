// Sample asks of the last two weeks, on which rules are tried.

export interface SampleAsk {
  id: string;
  /** A name. */
  who: string;
  whoId: string;
  /** A teammate, and nobody from a client's firm. */
  team: boolean;
  firm?: string;
  topic: string;
  title: string;
  at: number;
}

const HALF_DAY_MS = 12 * 3600_000;
const ASKS = 30;

const BEN = { who: 'Ben Okafor', whoId: 'ben', team: true };
const CHIARA = { who: 'Chiara Rossi', whoId: 'chiara', team: true };
const DANA = { who: 'Dana Petrov', whoId: 'dana', team: true };
const FIRM = { who: 'Lena Vogt', whoId: 'lena', team: false, firm: 'Vogt & Partners' };

const ROWS: readonly Omit<SampleAsk, 'id' | 'at'>[] = [
  { ...BEN, topic: 'invoices', title: 'Invoice May' },
  { ...BEN, topic: 'invoices', title: 'Invoice April' },
  { ...CHIARA, topic: 'tax-forms', title: 'Wage statement 2025' },
  { ...CHIARA, topic: 'w9-ein', title: 'W-9, signed' },
  { ...BEN, topic: 'invoices', title: 'Invoice March' },
  { ...DANA, topic: 'contracts', title: 'Service agreement, port' },
  { ...FIRM, topic: 'bank-statements', title: 'Statement March' },
  { ...DANA, topic: 'family-photos', title: 'By the lake' },
  { ...BEN, topic: 'invoices', title: 'Invoice February' },
  { ...CHIARA, topic: 'receipts', title: 'Receipt, oak desk' },
  { ...DANA, topic: 'salary-hr', title: 'Payslip April' },
  { ...CHIARA, topic: 'invoices', title: 'Invoice January' },
];

export function buildAsks(now: number): SampleAsk[] {
  return Array.from({ length: ASKS }, (_, index) => ({
    ...ROWS[index % ROWS.length]!,
    id: `a-${index}`,
    at: now - (index + 1) * HALF_DAY_MS,
  }));
}
