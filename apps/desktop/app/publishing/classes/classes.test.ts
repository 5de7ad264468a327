import { expect, test } from 'vitest';
import { normalizeAssignCode } from './assign-code.ts';
import { needsSystemFace } from './needs-system-face.ts';

test.each([
  [['Zoë Šimić', '“5 €”'], false],
  [['Zoë', 'Мия'], true],
  [['美亜'], true],
  [[], false],
])('%j needs the system face: %s', (texts, needs) => expect(needsSystemFace(...texts)).toBe(needs));

test('a code is the same however it is typed', () => {
  expect([' coast-7 ', 'COAST7', 'co ast 7'].map(normalizeAssignCode)).toEqual(Array(3).fill('COAST7'));
});
