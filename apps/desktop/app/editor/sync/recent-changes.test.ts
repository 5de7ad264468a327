/*
 * Lets twelve windows in turn put a row into one sheet and take it out again, then checks the text
 * and what is left beside it.
 */
import { expect, test } from 'vitest';
import { meet } from './test-people.ts';

const row = (id: string) => `<tr data-lumivex-ele-id="${id}"><td data-lumivex-ele-id="${id}-0">1</td></tr>`;
const sheet = (...rows: string[]) =>
  `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${rows.map(row).join('\n')}\n</tbody></table></section>`;

test('a sheet in which many windows have put in and deleted rows doesn’t keep what each of them knew', () => {
  const names = Array.from({ length: 12 }, (_, at) => `window${at}`);
  const { doc, people, exchange, shared } = meet(names, sheet('a', 'b'));
  for (const person of people) {
    person.write(sheet('a', 'n', 'b'));
    person.write(sheet('a', 'b'));
    // The next window can clear only entries that have reached it.
    exchange();
  }
  expect(shared()).toBe(sheet('a', 'b'));
  // Entries are kept by window number: twelve would stay if whoever writes one didn't first delete
  // up to two of others.
  expect(doc.getMap('known').size).toBe(1);
});
