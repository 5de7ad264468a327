/*
 * Checks that readJson gives what was put into the text, refuses a text that is cut off, and lets
 * other tasks run in between.
 */
import { expect, test, vi } from 'vitest';
import { nextTask } from './next-task.ts';
import { readJson } from './read-json.ts';

/**
 * Brackets, commas, quotes and a backslash inside a text look like the borders of records, but
 * mustn't be taken for them.
 */
const words = 'a page },{ with [{"marks":1}] and "quotes" \\ in it';
const records = Array.from({ length: 8000 }, (_, id) => ({ id, name: `${words} ${id}`, may: { read: true } }));

test.each<[string, unknown]>([
  ['a list', records],
  ['a list in an answer', { success: true, tree: records, next: null }],
  [
    'plain records',
    { tree: records.map(({ id }) => ({ id, name: `Letter ${id} of the year, to everybody who reads` })) },
  ],
  ['records with lists of their own', { tree: [{ children: records }, { children: records.slice(9) }] }],
  ['two lists', { tree: records, others: records }],
  ['a text that holds a list', { content: JSON.stringify(records) }],
  ['texts around a list', { before: 'x[{', tree: records, after: '}]y' }],
  ['its own mark', { tree: records, note: ['The list is here'] }],
])('%s is read as JSON.parse reads it', async (_, value) => {
  expect(await readJson(JSON.stringify(value))).toEqual(value);
});

test('half an answer is refused', async () => {
  // This cuts off just the closing "]}": each record is whole, and only the end is missing.
  const text = JSON.stringify({ tree: records });
  await expect(readJson(text.slice(0, -2))).rejects.toThrow(SyntaxError);
});

test('others have their turn while a long list is read', async () => {
  let now = 0;
  // Each look at the clock finds it 10 milliseconds later, so the result doesn't hang on the speed
  // of the computer.
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 10));
  const reading = readJson(
    JSON.stringify({ tree: records.map(({ id }) => ({ id, name: 'Letter'.repeat(20) })) }),
  );
  let isRead = false;
  void reading.then(() => (isRead = true));
  let turns = 0;
  // Each round waits for one new task, so the count tells how often others had their turn before
  // the reading was done.
  for (; !isRead; turns++) await nextTask();
  vi.restoreAllMocks();
  expect(turns).toBeGreaterThan(10);
});
