/*
 * Checks, without a browser, how a kit's secondary value becomes text and how the addresses for
 * lists and previews are built.
 */
import { expect, test } from 'vitest';
import { secondaryText } from './facts.tsx';
import { fileUrl, listQuery } from './kit-requests.ts';

// Parts that aren't strings are skipped; with none left, the JSON stands in.
test.each([
  [null, ''],
  [0, '0'],
  ['a', 'a'],
  [{ display: 'Inter', body: 'Lora' }, 'Inter / Lora'],
  [{ display: 'Inter', body: 'Inter' }, 'Inter'],
  [{ display: 'Inter', body: 3 }, 'Inter'],
  [{ display: 3 }, '{"display":3}'],
  [['a'], '["a"]'],
  [true, 'true'],
])('%j reads %s', (value, text) => {
  expect(secondaryText(value)).toBe(text);
});

test('a list is asked for with what is chosen, and nothing else', () => {
  const all = { words: ' ', includeDisabled: false, chosen: {}, version: null };
  expect(listQuery(all)).toBe('limit=24');
  const chosen = { density: 'airy', register: 'bold' };
  // Words are trimmed and encoded. Register precedes density although `chosen` names them the
  // other way round.
  expect(listQuery({ words: ' a&b ', includeDisabled: true, chosen, version: '2' })).toBe(
    'q=a%26b&includeDisabled=true&register=bold&density=airy&version=2&limit=24',
  );
  expect(fileUrl('a/b', 'doc.html', '2')).toBe('/api/v1/templates/a%2Fb/preview?face=doc&version=2');
});
