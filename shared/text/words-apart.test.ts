import { expect, test } from 'vitest';
import { withWordsApart } from './words-apart.ts';

test('words that have met are parted, and a text without spaces holds nobody up', () => {
  const data = 'abcdefghij'.repeat(20_000);
  const began = performance.now();
  const html = withWordsApart(`<p>newline ${data}X</p>`, `<p>new ${data}</p>`, '<p>line</p>');
  expect(html).toBe(`<p>new line ${data}X</p>`);
  expect(performance.now() - began).toBeLessThan(1000);
});
