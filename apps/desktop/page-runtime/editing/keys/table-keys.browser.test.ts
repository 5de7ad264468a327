/*
 * Checks in a real browser where the caret lands when Tab or an arrow key leaves a table cell.
 * Each case opens a page from short markup, in which "^" marks the caret, presses the keys and
 * types a letter to show the place reached. Start and expected end go through the same table
 * shorthand before the page is compared with the latter.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openPage } from '../written-page.ts';

/** "[a,b/-c,d]" is a table of two rows, of which the second is hidden. */
function withTables(markup: string): string {
  // Commas part cells and slashes part rows, so a cell's own markup can hold neither; a lone
  // "<br>" is fine. Only the first hyphen is dropped.
  const row = (text: string) => {
    const cells = text.replace('-', '').split(',');
    return `<tr${text.startsWith('-') ? ' hidden=""' : ''}>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`;
  };
  // Brackets with an equals sign inside are left as they are.
  return markup.replace(
    /\[([^\]=]*)\]/g,
    (_, text: string) => `<table><tbody>${text.split('/').map(row).join('')}</tbody></table>`,
  );
}

/**
 * The paragraph inside would be a line to land on if its surroundings could be edited.
 */
const CLOSED = '<figure data-lx-object="draw" contenteditable="false"><svg></svg><p>no</p></figure>';
const BREAK = '<hr data-lx-break="page">';

// In the last case only a hidden row follows, so Tab adds a new one: "x" stands in its first cell
// and the second holds just a break.
test.each([
  // What holds no line is passed over.
  [`[a^,b]${CLOSED}<p>c</p>`, '{ArrowDown}x', `[a,b]${CLOSED}<p>x^c</p>`],
  [`<p>c</p>${CLOSED}[a,b^]`, '{ArrowUp}x', `<p>cx^</p>${CLOSED}[a,b]`],
  [`[a^,b]${BREAK}<p>c</p>`, '{ArrowDown}x', `[a,b]${BREAK}<p>x^c</p>`],
  [`<p>c</p>${BREAK}[a,b^]`, '{ArrowUp}x', `<p>cx^</p>${BREAK}[a,b]`],
  [`[a^,b]${CLOSED}`, '{ArrowDown}x', `[ax^,b]${CLOSED}`],
  // In the table below, one stays in the column.
  ['[a,b^][c,d/e,f]', '{ArrowDown}x', '[a,b][c,x^d/e,f]'],
  ['[c,d/e,f/-g,h][a^,b]', '{ArrowUp}x', '[c,d/ex^,f/-g,h][a,b]'],
  // Out of what holds the table.
  ['<blockquote>[a^,b]</blockquote><p>c</p>', '{ArrowDown}x', '<blockquote>[a,b]</blockquote><p>x^c</p>'],
  ['<p>c</p><blockquote>[a,b^]</blockquote>', '{ArrowUp}x', '<p>cx^</p><blockquote>[a,b]</blockquote>'],
  [
    '<figure>[a^,b]<figcaption>u</figcaption></figure><p>c</p>',
    '{ArrowDown}x{ArrowDown}y',
    '<figure>[a,b]<figcaption>xu</figcaption></figure><p>cy^</p>',
  ],
  [
    '<header data-lx-doc-header="">[a,b^]<p>h</p></header><p>c</p>',
    '{ArrowDown}x',
    '<header data-lx-doc-header="">[a,b]<p>hx^</p></header><p>c</p>',
  ],
  // Rows that a filter hides.
  ['[a^,b/-c,d/e,f]<p>g</p>', '{ArrowDown}x', '[a,b/-c,d/x^e,f]<p>g</p>'],
  ['<p>g</p>[a,b/-c,d/e,f^]', '{ArrowUp}x', '<p>g</p>[a,bx^/-c,d/e,f]'],
  ['[a,b^/-c,d/e,f]', '{Tab}x', '[a,b/-c,d/x^,f]'],
  ['[a,b/-c,d/e^,f]', '{Shift>}{Tab}{/Shift}x', '[a,x^/-c,d/e,f]'],
  ['[a,b^/-c,d]', '{Tab}x', '[a,b/-c,d/x^,<br>]'],
])('in a table and out of it, one types where one sees the caret: %s %s', async (start, keys, end) => {
  const page = openPage(withTables(start));
  await userEvent.keyboard(keys);
  expect(page.shown()).toBe(withTables(end));
});
