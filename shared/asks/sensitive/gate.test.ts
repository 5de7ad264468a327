import { expect, test } from 'vitest';
import { type GateRequest, sensitiveGate } from './gate.ts';
import { secretRuns } from './secret-runs.ts';

test.each([
  ['Straße 5, IBAN DE89 3704 0044 0532 0130 00.', ['DE89 3704 0044 0532 0130 00']],
  ['SSN 219-09-7777, card 4539 1488 0343 6467 09/27', ['219-09-7777', '4539 1488 0343 6467']],
  ['DE88 3704 0044 0532 0130 00 and 4539 1488 0343 6468', []],
  ['MST 0100109106-001, phone 090-123-4567, A-219-09-7777', []],
])('the secret numbers of a line are found where they stand: %s', (line, found) => {
  expect(secretRuns(line).map((run) => line.slice(...run))).toEqual(found);
});

const REFUSED: Partial<GateRequest>[] = [
  { value: 'A+', fileLabels: ['tax-id', 'student-record'] },
  { value: '219-09-7777', field: 'us.ssn' },
  { value: '4539148803436467' },
  { value: '219097777' },
  { value: '6467', line: 'Card 4539 1488 0343 6467' },
  { value: 'DE', line: 'IBAN DE89 3704 0044 0532 0130 00 (DE)' },
  { value: 'hunter', line: 'Wi-Fi password: hunter' },
  { value: 'hoa hồng', line: 'Mật khẩu hoa hồng' },
  { value: '4417', line: '4417', above: 'PIN:' },
];
const ANSWERED: Partial<GateRequest>[] = [
  { value: '219097777', field: 'bank.account', line: 'Account 219097777' },
  { value: '021000021', field: 'us.routing', fileLabels: ['bank-account'] },
  { value: '12-3456789', field: 'us.ein', line: 'EIN 12-3456789   SSN 219-09-7777' },
  { value: '6467', line: '6467: card 4539 1488 0343 6467', span: [0, 4] },
  { value: 'Ann', line: 'Name: Ann', above: 'Password' },
  { value: 'C12', line: 'Pinned to the board: C12' },
];

test('what is secret, or stands beside a secret label, is refused; the rest is answered', () => {
  const isRefused = (request: Partial<GateRequest>) => sensitiveGate({ value: '', fileLabels: [], ...request });
  expect(REFUSED.filter((request) => !isRefused(request))).toEqual([]);
  expect(ANSWERED.filter(isRefused)).toEqual([]);
});
