/*
 * Runs withoutFence and unquoted over pairs of what a model wrote and what should be left of it,
 * including text that has to stay as it is.
 */
import { expect, test } from 'vitest';
import { unquoted, withoutFence } from './model-talk.ts';

// In the sixth case the inner fence closes the outer one early, and the B left behind it keeps the
// whole text as written.
test.each([
  ['list.csv', '```csv\nItem,Price\nTea,5\n```', 'Item,Price\nTea,5'],
  ['page.html', '```html\n<p>a</p>\n```\n', '<p>a</p>'],
  ['plan.md', '```markdown\n# Plan\n```', '# Plan'],
  ['steps.md', '```sh\nnpm start\n```', '```sh\nnpm start\n```'],
  ['notes.md', '# Steps\n```sh\nnpm start\n```', '# Steps\n```sh\nnpm start\n```'],
  ['plan.md', '```markdown\n# A\n```sh\nx\n```\nB\n```', '```markdown\n# A\n```sh\nx\n```\nB\n```'],
  ['list.csv', 'Item,Price', 'Item,Price'],
])('%s is made of %j', (name, written, kept) => {
  expect(withoutFence(written, name)).toBe(kept);
});

// Quotes go only when none are left inside; the apostrophe in Anna's doesn't count, as no space
// comes before it.
test.each([
  ['„Sommerfest“', 'Sommerfest'],
  ['« Fête »', 'Fête'],
  ['《春节》', '春节'],
  ['"Anna\'s party"', "Anna's party"],
  ['"Yes" or "no"', '"Yes" or "no"'],
  ['‘Yes’ or ‘no’', '‘Yes’ or ‘no’'],
  ['"', '"'],
])('%j without its quotes', (text, words) => {
  expect(unquoted(text)).toBe(words);
});
