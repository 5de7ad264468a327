import { expect, test } from 'vitest';
import { fileNameFrom, fileNameLike } from './file-name-from.ts';
import { nameProblem } from './local-key.ts';

test.each([
  ['Budget 2024/25?', 'Budget 2024-25'],
  ['Plan: the start', 'Plan - the start'],
  ['  a\\b:c  ', 'a-b-c'],
  ['..hidden.', 'hidden'],
  ['con', 'con_'],
  ['\u200fPlan - עותק', 'Plan - עותק'],
  ['?*', ''],
  ['50% off', '50% off'],
])('what is typed as "%s" is called "%s"', (typed, name) => {
  expect(fileNameFrom(typed)).toBe(name);
});

test('a long name leaves room for its ending', () => {
  expect(new TextEncoder().encode(`${fileNameFrom('é'.repeat(300))} (2).html`).length).toBeLessThan(200);
});

test.each([
  ['Really?.pdf', 'Really.pdf'],
  ['12:30 notes.tar.gz', '12-30 notes.tar.gz'],
  ['two  spaces.txt', 'two  spaces.txt'],
  ['aux.txt', 'aux_.txt'],
  ['What: a "day".', 'What - a day'],
  ['???', 'file'],
  [`${'long '.repeat(60)}.docx`, expect.stringMatching(/long\.docx$/)],
])('a file called "%s" comes as "%s"', (given, name) => {
  expect(fileNameLike(given)).toEqual(name);
  expect(nameProblem(fileNameLike(given))).toBeNull();
});
