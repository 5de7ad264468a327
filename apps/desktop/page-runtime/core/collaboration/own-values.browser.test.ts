/*
 * Sends newer page versions through the real message handler in a browser and checks which sheet
 * values survive when two people have changed the same place. Each test puts the person's own page
 * into the body, marks what counts as changed and delivers the colleague's version together with
 * an edit that leads back to the version both started from. The body has to be filled before
 * anything is marked, because elements that are no longer connected are skipped when changes are
 * gathered.
 */
import { afterEach, expect, test } from 'vitest';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { replaceHost } from '../frame/host-link.ts';
import { provideTextEditing } from '../neighbours/text-editing.ts';
import { installNewContent } from './new-content.ts';
import { noteChangedElement } from './own-changes.ts';

/** A sheet of two cells. The first is written as it is, or as "=result" with a formula. */
const sheet = (cell: string) =>
  '<section data-lumivex-ele-id="s" data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody data-lumivex-ele-id="b"><tr data-lumivex-ele-id="r">' +
  `<td data-lumivex-ele-id="c"${cell.startsWith('=') ? ' data-lx-grid-formula="=A1*2"' : ''}>${cell.replace('=', '')}</td>` +
  '<td data-lumivex-ele-id="d">x</td></tr></tbody></table></section>';
const OTHER =
  '<section data-lumivex-ele-id="o" data-lx-sheet-tab=""><table data-lumivex-ele-id="u" data-lx-grid=""><tbody data-lumivex-ele-id="v"><tr data-lumivex-ele-id="w"><td data-lumivex-ele-id="e">y</td></tr></tbody></table></section>';
const page = (cell: string) => `<!doctype html><title>t</title><body>${sheet(cell)}${OTHER}</body>`;
/**
 * Looks the element up afresh on each call, as a new version may have put another element with the
 * same id in its place.
 */
const at = (id: string) => document.querySelector<HTMLElement>(`[data-lumivex-ele-id="${id}"]`)!;

// The handlers are registered once; each test then delivers to them with the function that
// replaceHost returns.
installNewContent();
// The page has no scripts of its own.
for (const script of document.scripts) script.setAttribute(OVERLAY_ATTR, '');
afterEach(() => provideTextEditing({ editingElement: () => null }));

// The columns are the common version, the person's, the colleague's and the expected one. In the
// first row 982 was typed over the result 2 while the colleague's result became 1416: 982 stays
// whole. In the third, a typed number outweighs a result that was merely worked out anew. Only
// plain text, as in the last row, is joined from both sides.
test.each([
  ['a number over a result that changes', '=2', '982', '=1416', '982'],
  ['two numbers', '2', '982', '21', '982'],
  ['a result here, and a number there', '=2', '=1416', '982', '982'],
  ['nothing here, and another result there', '=2', '=2', '=1416', '=1416'],
  ['a formula here and there, and another result there', '2', '=2', '=1416', '=1416'],
  ['two who write on in one text', 'rent paid', 'the rent paid', 'rent paid late', 'the rent paid late'],
])(
  'a value that the shell hasn’t heard of isn’t mixed with a newer one: %s',
  (_, was, mine, theirs, wanted) => {
    // The cell is the selected one, or all of its sheet counts as changed while another is selected, there or elsewhere.
    for (const selected of ['c', 'd', 'e']) {
      const tell = replaceHost(() => {});
      document.body.innerHTML = sheet(mine) + OTHER;
      const cell = at(selected);
      // A table cell takes the focus only once it is editable.
      cell.contentEditable = 'true';
      cell.focus();
      getSelection()!.selectAllChildren(cell);
      getSelection()!.collapseToEnd();
      provideTextEditing({ editingElement: () => cell });
      // With "d" selected, the changed sheet holds the cell being typed in, so both become one
      // place; with "e" they stay two, in separate sheets.
      noteChangedElement(selected === 'c' ? cell : at('s'));
      // The edit runs backwards, from the colleague's page to the common one.
      tell('set-content', [page(theirs), { seq: 1, toBefore: computeMinimalEdit(page(theirs), page(was)) }]);
      const formula = at('c').hasAttribute('data-lx-grid-formula') ? '=' : '';
      expect([selected, formula + at('c').textContent]).toEqual([selected, wanted]);
    }
  },
);

/** Rows are written as "Bread|3"; their cells have no ids, as in a long sheet. */
test.each([
  [
    'put in',
    ['Bread|3', 'Milk|4'],
    ['|Bread|3', '|Milk|4'],
    ['Bread|887', 'Milk|4'],
    ['|Bread|887', '|Milk|4'],
  ],
  [
    'taken back',
    ['|Bread|3', '|Milk|4'],
    ['Bread|3', 'Milk|4'],
    ['|Bread|887', '|Milk|4'],
    ['Bread|887', 'Milk|4'],
  ],
])('a colleague’s number stays when the person has just %s a column', (_, was, mine, theirs, wanted) => {
  const inner = (rows: readonly string[]) => {
    // A leading bar gives an empty first cell: "|Bread|3" has three cells, "Bread|3" two.
    const cells = (row: string) => row.split('|').map((text) => `<td>${text}</td>`);
    const markup = rows.map((row, r) => `<tr data-lumivex-ele-id="r${r}">${cells(row).join('')}</tr>`).join('');
    return `<section data-lumivex-ele-id="s" data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody data-lumivex-ele-id="b">${markup}</tbody></table></section>`;
  };
  const text = (rows: readonly string[]) => `<!doctype html><title>t</title><body>${inner(rows)}</body>`;
  const tell = replaceHost(() => {});
  document.body.innerHTML = inner(mine);
  noteChangedElement(at('s'));
  tell('set-content', [text(theirs), { seq: 1, toBefore: computeMinimalEdit(text(theirs), text(was)) }]);
  const rows = [...document.querySelectorAll('tr')];
  expect(rows.map((row) => [...row.cells].map((cell) => cell.textContent).join('|'))).toEqual(wanted);
});

test('whoever stands in a formula whose row others have sorted has it name its new row, whatever it has shown meanwhile', () => {
  const tell = replaceHost(() => {});
  // The colleague's version differs only in the formula; the shown result is still 2.
  const [was, theirs] = [page('=2'), page('=2').replace('=A1*2', '=A12*2')];
  document.body.innerHTML = sheet('=1690') + OTHER;
  const cell = at('c');
  cell.contentEditable = 'true';
  cell.focus();
  // Nothing is marked as changed here, since the element being typed in counts as changed anyway.
  provideTextEditing({ editingElement: () => cell });
  tell('set-content', [theirs, { seq: 1, toBefore: computeMinimalEdit(theirs, was) }]);
  expect([at('c').dataset.lxGridFormula, at('c').textContent]).toEqual(['=A12*2', '2']);
});
