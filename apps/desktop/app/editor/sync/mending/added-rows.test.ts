import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { twoWriters } from '../test-two-writers.ts';

/** Rows are written as "fig|2|=B2*2". Their ids follow from their places, in every window alike. */
function sheet(...rows: string[]): string {
  const written = rows.map((words, r) => {
    const cells = words.split('|').map((word, c) => {
      const formula = word.startsWith('=') ? ` data-lx-grid-formula="${word}"` : '';
      return `<td data-lumivex-ele-id="t-${r}-${c}"${formula}>${formula ? '' : word}</td>`;
    });
    return `<tr data-lumivex-ele-id="t-${r}">${cells.join('')}</tr>`;
  });
  return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${written.join('\n')}\n</tbody></table></section>`;
}

function rowsOf(html: string): string[] {
  return Array.from(html.matchAll(/<tr.*?<\/tr>/g), ([row]) =>
    Array.from(
      row.matchAll(/<td[^>]*?(?:formula="([^"]*)")?>([^<]*)/g),
      ([, formula, word]) => formula ?? word,
    ).join('|'),
  );
}

test.each([
  ['other rows', ['fig|2|=B2*2'], ['plum|3|=B2*2', 'lime|4|'], ['fig|2|=B2*2', 'plum|3|=B3*2', 'lime|4|']],
  ['the other half of a row', ['fig||'], ['|3|'], ['fig|3|']],
  ['the same row', ['fig|2|'], ['fig|2|'], ['fig|2|']],
])('who was cut off while others added rows to the same sheet has added %s', (_, theirs, mine, together) => {
  const before = ['name|1|'];
  const { doc, people, sent, shown, shared, write, exchange } = twoWriters(sheet(...before));
  people[1].drop();
  for (const at of mine.keys()) write(1, sheet(...before, ...mine.slice(0, at + 1)));
  sent[1]!.splice(0);
  write(0, sheet(...before, ...theirs));
  exchange();
  people[1].applyRoomState(Y.encodeStateAsUpdate(doc));
  exchange();
  // Whose come first depends on chance.
  const [first] = rowsOf(shared()).slice(1);
  const wanted = first === together[0] ? together : ['plum|3|=B2*2', 'lime|4|', 'fig|2|=B4*2'];
  expect(rowsOf(shared())).toEqual([...before, ...wanted]);
  expect(shown).toEqual([shared(), shared()]);
});
