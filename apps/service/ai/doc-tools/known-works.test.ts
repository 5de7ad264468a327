import { expect, test } from 'vitest';
import { workFor } from './known-works.ts';

test.each([
  ['melville moby dick', 'Moby-Dick; or, The Whale'],
  ['Darwin 1859', 'On the Origin of Species'],
  ['https://www.port.example/guides/opening-hours.html', 'Opening hours'],
  ['https://port.example', 'port.example'],
  ['a book that nobody wrote', undefined],
  [' … ', undefined],
])('%s is %s', (query, title) => {
  expect(workFor(query)?.title).toBe(title);
});
