// Decides for one value that would answer a question whether it must stay where it is.

import { fold } from '#shared/text/fold.ts';
import { fieldDef } from '../fields/field-table.ts';
import { digitsOf } from '../fields/value-forms.ts';
import type { SensitiveLabel } from '../records/doc-record.ts';
import { ssnValid } from './numbers/ssn.ts';
import { type SecretRun, secretRuns } from './secret-runs.ts';
import { SECRET_LINE_RE } from './secret-words.ts';

export interface GateRequest {
  /** The value that would be answered. */
  value: string;
  /** What the file is known to hold. */
  fileLabels: readonly SensitiveLabel[];
  /** The field that was asked for. */
  field?: string;
  /** The line that shows the value, and where it stands in it. */
  line?: string;
  span?: readonly [start: number, end: number];
  /** The line above. */
  above?: string;
}

/** Of these files only the whole is ever offered, never a value. */
export const FILE_ONLY: ReadonlySet<SensitiveLabel> = new Set<SensitiveLabel>([
  'secret',
  'student-record',
  'medical',
]);

/** Nine digits are what these fields have. */
const NINE_DIGIT_FIELDS = new Set(['us.routing', 'bank.account', 'passport.number']);

/** True when the value must not be answered. */
export function sensitiveGate({ value, fileLabels, field, line, span, above }: GateRequest): boolean {
  if (fileLabels.some((label) => FILE_ONLY.has(label))) return true;
  if (fieldDef(field)?.answerable === false) return true;
  const bare = value.trim();
  if (secretRuns(bare).length > 0) return true;
  if (ssnValid(bare) && !NINE_DIGIT_FIELDS.has(field ?? '')) return true;
  if (line && isInSecretRun(bare, line, span)) return true;
  if (line && isSecretLabel(line)) return true;
  return above !== undefined && isSecretLabel(above) && !/[:：]\s*\S/.test(line ?? '');
}

function isInSecretRun(value: string, line: string, span: GateRequest['span']): boolean {
  const runs = secretRuns(line);
  if (runs.length === 0) return false;
  const places = span ? [span] : placesOf(value, line, runs);
  return places.some(([start, end]) => runs.some(([from, to]) => start < to && from < end));
}

function placesOf(value: string, line: string, runs: readonly SecretRun[]): readonly SecretRun[] {
  const digits = digitsOf(value);
  const holding = digits.length < 3 ? [] : runs.filter((run) => digitsOf(line.slice(...run)).includes(digits));
  if (holding.length > 0 || !value) return holding;
  const places: SecretRun[] = [];
  for (let at = line.indexOf(value); at >= 0; at = line.indexOf(value, at + 1))
    places.push([at, at + value.length]);
  return places;
}

function isSecretLabel(line: string): boolean {
  return SECRET_LINE_RE.test(fold(line.normalize('NFC')));
}
