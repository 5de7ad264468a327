import { expect, test } from 'vitest';
import { type ShownCell, writtenMoment } from './written-days.ts';

const APRIL_5 = 45_752;

test.each<[text: string, others: ShownCell[]]>([
  // What stands in the column for its number says in which order the country writes its days.
  ['05/04/2025', [['03/04/2025', '45750']]],
  ['05-04-2025', [['03-04-2025', '45750']]],
  ['5/4/2025', [['31/12/2024']]],
  ['4/5/2025', [['4/3/2025', '45750']]],
  ['4/5/2025', []],
  ['2025-04-05', []],
  ['2025/04/05', []],
  ['2025. 04. 05.', []],
  ['05. 04. 2025.', []],
  ['5 April 2025', []],
])('%s below %j is 5 April', (text, others) => {
  expect(writtenMoment(text, others)).toBe(APRIL_5);
  expect(writtenMoment(`${text} 12:00`, others)).toBe(APRIL_5 + 0.5);
});

test.each(['1.2.10', '5/2025', '2025-13-40', 'Room 4-5-2025', ''])('%j is no day', (text) => {
  expect(writtenMoment(text, [])).toBeNull();
});
