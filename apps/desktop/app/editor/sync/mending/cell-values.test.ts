/*
 * Puts values, formulas and amounts in euros into the cells of a small sheet, and checks which one
 * is left when two people write at once or one writes over another's. Cells are given in a short
 * form that the helper turns into markup. Because whole sheets are compared, the text of a cell,
 * its formula and the number in its tag have to belong together. Some cases also run with one
 * person cut off, whose page then meets the state of the room.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { twoWriters } from '../test-two-writers.ts';

/** A cell is written as it is, or as "=result" with a formula. One in euros has its number in its tag as well. */
const sheet = (...cells: string[]) => {
  const written = cells.map((cell, at) => {
    // The short forms can be combined: "=€14" gives a cell with a formula, the currency format, 14
    // as its value, and "€14" as its text.
    const formula = cell.startsWith('=') ? ' data-lx-grid-formula="=A1*2"' : '';
    const euros = /€(\d+)/.exec(cell)?.[1];
    const format = euros ? ` data-lx-grid-format="currency" data-lx-grid-value="${euros}"` : '';
    return `<td data-lumivex-ele-id="c${at}"${formula}${format}>${cell.replace('=', '')}</td>`;
  });
  return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody><tr data-lumivex-ele-id="r">${written.join('')}</tr></tbody></table></section>`;
};

test.each([
  ['a number over a result that changes', '=2', '982', '=1416', ['982']],
  ['a number that ends as the result did', '=16', '916', '=1416', ['916']],
  ['two numbers', '2', '982', '21', ['982', '21']],
  ['two numbers with a unit', '5 km', '15 km', '25 km', ['15 km', '25 km']],
  ['two results', '=2', '=982', '=21', ['=982', '=21']],
  ['a formula over a number', '2', '=982', '21', ['21']],
  ['a number that was the result already, and another result', '=2', '2', '=1416', ['2']],
  ['two numbers in euros', '€2', '€982', '€21', ['€982', '€21']],
  ['a number in euros over a result that changes', '=€2', '€982', '=€1416', ['€982']],
  ['a formula in euros over a number', '€2', '=€982', '€21', ['€21']],
  ['a number and nothing', '2', '982', '', ['982']],
  ['into an empty cell', '', '982', '417', ['982', '417']],
  ['two who write on in one text', 'rent paid', 'the rent paid', 'rent paid late', ['the rent paid late']],
])('of two values in one cell, one stays: %s', (_, before, one, other, ends) => {
  // Each time, the two write under other numbers, which decide what comes first.
  for (const isAway of Array.from({ length: 20 }, (_, round) => round % 2 > 0)) {
    // The cells with 7 and 8 are there to show that the neighbours stay as they were.
    const { doc, people, shared, sent, shown, write, exchange } = twoWriters(sheet('7', before, '8'));
    if (isAway) people[1].drop();
    write(0, sheet('7', one, '8'));
    write(1, sheet('7', other, '8'));
    if (isAway) {
      // What was sent while away is thrown out, so this person's value can come only from their
      // own text, once the state of the room is applied to it.
      sent[1]!.length = 0;
      for (const update of sent[0]!.splice(0)) Y.applyUpdate(doc, update);
      people[1].applyRoomState(Y.encodeStateAsUpdate(doc));
    }
    exchange();
    const end = shared();
    // Usually either value may win, but not a mixture: for 982 and 417 in an empty cell, "982417"
    // is in neither sheet.
    expect(ends.map((cell) => sheet('7', cell, '8'))).toContain(end);
    expect(shown).toEqual([end, end]);
  }
});

test.each([
  ['10', {}],
  ['=10', {}],
  ['=10', { hasRow: true }],
  ['=100', { hasRow: true }],
  ['=1', { hasRow: true }],
  ['=30', { hasRow: true }],
  ['=10', { isAhead: true }],
  ['=100', { hasRow: true, isAhead: true }],
])('what is filled in over a typed number stays: %s %j', (cell, how) => {
  const { hasRow = false, isAhead = false } = how as { hasRow?: boolean; isAhead?: boolean };
  const { people, shared, shown, write, exchange } = twoWriters(sheet('7', '2', '8'));
  write(0, sheet('7', '10', '8'));
  exchange();
  // What a colleague writes in another cell can be seen before the text comes.
  const last = isAhead ? '9' : '8';
  if (isAhead) write(1, sheet('7', '10', last));
  const row = '<tr data-lumivex-ele-id="n"><td data-lumivex-ele-id="n0">5</td></tr></tbody>';
  // With a row, the fill changes two places in one go: the cell, and the end of the table.
  const filled = sheet('7', cell, last).replace('</tbody>', hasRow ? row : '</tbody>');
  // The page is set by hand because updateContent is called directly here, to give it a second
  // page. When the colleague is ahead, that one has their 9 already, although nothing has been
  // exchanged since they wrote it.
  shown[0] = filled;
  people[0].updateContent(filled, isAhead ? sheet('7', '10', last) : null);
  exchange();
  // The colleague goes on from the page that they see now, so a filled value that had not reached
  // them would be missing at the end.
  write(1, shown[1]!.replace('>7<', '>6<'));
  exchange();
  expect(shared()).toBe(filled.replace('>7<', '>6<'));
});

test.each([
  ['a formula over a number', ['', '€100', '=€14']],
  ['a number over a formula with a format', ['=2', '=€2', '€7']],
  ['the result in place of its formula', ['=2', '=€2', '€2']],
])('a cell in euros keeps the number behind it: %s', (_, cells) => {
  for (const isAway of [true, false]) {
    const { doc, people, shared, sent, shown, write, exchange } = twoWriters(sheet('7', cells[0]!));
    write(0, sheet('7', cells[1]!));
    exchange();
    if (isAway) people[0].drop();
    const wanted = sheet('7', cells[2]!);
    write(0, wanted);
    if (isAway) {
      // The last change is not sent, and the room still has the value before it. Applying that
      // state must not bring the old one back.
      sent[0]!.length = 0;
      people[0].applyRoomState(Y.encodeStateAsUpdate(doc));
    }
    exchange();
    expect([shared(), ...shown]).toEqual(Array(3).fill(wanted));
  }
});
