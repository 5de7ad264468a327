// What a file holds that isn't everybody's business. Each label comes with tests that are run only when they are asked,
// so that a caller can stop at the first that says yes.

import { fold } from '#shared/text/fold.ts';
import { findIdentity } from '../blackout/identity-numbers.ts';
import type { SensitiveLabel } from '../records/doc-record.ts';
import { asciiDigits } from '../text/fold-map.ts';
import { ABOUT_PAPERS } from './about-papers.ts';
import { docKindTests } from './kinds/doc-kind-tests.ts';
import { PaperText } from './kinds/paper-text.ts';
import { hasBankAccount, hasCard, hasIban } from './signs/accounts-and-cards.ts';
import { hasIdNumber } from './signs/identity-numbers.ts';
import { hasSalary } from './signs/salaries.ts';
import { hasSecret } from './signs/secrets.ts';
import { hasSsn } from './signs/social-security.ts';
import { hasStudentRecord } from './signs/student-records.ts';
import { hasTaxId } from './signs/tax-numbers.ts';

export type SensitiveCheck = [label: SensitiveLabel, test: () => boolean];

/** How much of a file's text is read. */
export const MAX_SCAN = 200_000;
const LONGEST_NAME = 1024;

/** The tests of a file, in their order; null for a file that can't be tested, which then counts as private. */
export function sensitiveChecks(text: unknown, fileName: unknown): SensitiveCheck[] | null {
  let body: PaperText;
  let name: string;
  try {
    body = paperOf(text);
    name = fold(normalise(asText(fileName).slice(0, LONGEST_NAME)));
  } catch {
    return null;
  }
  const words = aboutPaperName(name) ? '' : name.replace(/_+/g, ' ');
  const kinds = docKindTests(body);
  const labelled = (label: SensitiveLabel, tests: (() => boolean)[]): SensitiveCheck[] =>
    tests.map((test) => [label, test]);
  return [
    ...labelled('tax-id', [() => hasTaxId(body, words), ...kinds.tax]),
    ...labelled('ssn', [() => hasSsn(body, words)]),
    ...labelled('bank-account', [() => hasBankAccount(body, words), ...kinds.bank]),
    ...labelled('iban', [() => hasIban(body)]),
    ...labelled('card', [() => hasCard(body), ...kinds.card]),
    ...labelled('id-number', [() => hasIdNumber(body, words) || hasHiddenIdentity(body), ...kinds.id]),
    ...labelled('salary', [() => hasSalary(body, words), ...kinds.payslip]),
    ...labelled('secret', [() => hasSecret(body, name)]),
    ...labelled('student-record', [() => hasStudentRecord(body, words)]),
    ...labelled('medical', kinds.medical),
    ...labelled('insurance', kinds.insurance),
    ...labelled('travel', kinds.boarding),
  ];
}

/** Its text as the tests read it. Fails for one that they can't read. */
export function paperOf(text: unknown): PaperText {
  return new PaperText(normalise(closeCjkGaps(asText(text).slice(0, MAX_SCAN))).slice(0, MAX_SCAN));
}

export interface SensitiveContext {
  fileName?: string;
}

/** The labels that a text earns. One that can't be tested counts as secret. */
export function detectSensitive({ fileName }: SensitiveContext, text: string): SensitiveLabel[] {
  const found = new Set<SensitiveLabel>();
  for (const [label, test] of sensitiveChecks(text, fileName) ??
    ([['secret', () => true]] satisfies SensitiveCheck[])) {
    if (!found.has(label) && test()) found.add(label);
  }
  return [...found];
}

/** Whatever a copy of the document would hide as the number of a person's paper. */
function hasHiddenIdentity({ text, folded }: PaperText): boolean {
  const written = text.split('\n');
  const lines = folded.split('\n').map((line, at) => ({ text: written[at]!, folded: line }));
  let isFound = false;
  const push = (): void => {
    isFound = true;
  };
  return lines.some((_, at) => {
    findIdentity(lines, at, push);
    return isFound;
  });
}

function asText(value: unknown): string {
  return typeof value === 'string' ? value : '';
}

/** One form for what is written in many: digits, spaces and hyphens become the plain ones, invisible marks go. */
function normalise(text: string): string {
  return asciiDigits(text.normalize('NFKC'))
    .replace(/[\u00ad\u200b-\u200f\u202a-\u202e\u2060-\u2064\ufeff]/g, '')
    .replace(/[\u2010-\u2015\u2212]/g, '-')
    .replace(/\r\n?/g, '\n');
}

/** Recognition puts spaces between the characters of Chinese and Japanese words. */
function closeCjkGaps(text: string): string {
  return text.replace(
    /(?<=[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}])[ \u3000]+(?=[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}])/gu,
    '',
  );
}

/** The name says that the file is about such papers, or a form still to be filled. */
function aboutPaperName(name: string): boolean {
  return ABOUT_PAPERS.test(name.replace(/[_-]+/g, ' '));
}
