/*
 * Runs the page commands through the toolbar dispatcher in a browser and compares the text that
 * comes out with the markup expected. In these strings ^ stands for the caret, and two of them for
 * the ends of a selection. A page is opened from such a string and shown again in the same
 * notation, so each comparison checks where the caret has landed together with the markup. Most
 * cases are about breaks; the last ones put in a header or footer and type into it.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openPage } from '../../editing/written-page.ts';
import { installPageCommands } from './page-commands.ts';

// The dispatcher finds a command by its name, so these are registered once, before any test asks
// for one.
installPageCommands();

const BREAK = '<hr data-lx-break="page">';

// Numbers go on over the break: in the list that starts at 4, two rows stay before it, so the next
// list starts at 6. Where nothing stands behind the caret, an empty line or row is expected to
// take it. A table isn't parted: its cell keeps both letters, and the break comes after it.
test.each([
  ['<p>one^ two</p>', `<p>one</p>${BREAK}<p>^&nbsp;two</p>`],
  ['<p>one</p><h2>^Two</h2>', `<p>one</p>${BREAK}<h2>^Two</h2>`],
  ['<p>one^</p><p>two</p>', `<p>one</p>${BREAK}<p>^<br></p><p>two</p>`],
  [
    '<ol start="4"><li>a</li><li>b^c</li><li>d</li></ol>',
    `<ol start="4"><li>a</li><li>b</li></ol>${BREAK}<ol start="6"><li>^c</li><li>d</li></ol>`,
  ],
  ['<ul><li>a^</li><li>b</li></ul>', `<ul><li>a</li></ul>${BREAK}<ul><li>^<br></li><li>b</li></ul>`],
  ['<ul><li>a</li><li>b^</li></ul><p>c</p>', `<ul><li>a</li><li>b</li></ul>${BREAK}<p>^<br></p><p>c</p>`],
  [
    '<ol><li>a<ol><li>b</li><li>^c</li></ol></li><li>d</li></ol>',
    `<ol><li>a<ol><li>b</li></ol></li></ol>${BREAK}<ol start="2"><ol start="2"><li>^c</li></ol><li>d</li></ol>`,
  ],
  [
    '<ol><li>a</li><ol><li>b^</li></ol><li>c</li></ol>',
    `<ol><li>a</li><ol><li>b</li></ol></ol>${BREAK}<ol start="2"><li>^<br></li><li>c</li></ol>`,
  ],
  [
    '<ul><li>a^b<ul><li>c</li></ul></li></ul>',
    `<ul><li>a</li></ul>${BREAK}<ul><li>^b<ul><li>c</li></ul></li></ul>`,
  ],
  [
    '<div data-lx-doc-columns="2"><p>a</p><p>^b</p></div>',
    `<div data-lx-doc-columns="2"><p>a</p></div>${BREAK}<div data-lx-doc-columns="2"><p>^b</p></div>`,
  ],
  [
    '<table><tbody><tr><td>a^b</td></tr></tbody></table>',
    `<table><tbody><tr><td>ab</td></tr></tbody></table>${BREAK}<p>^<br></p>`,
  ],
])('behind a page break, what stood behind the caret goes on: %s', (html, expected) => {
  const page = openPage(html);
  applyToolbarAction({ command: 'insertBreak', value: 'page' });
  expect(page.shown()).toBe(expected);
});

test.each([
  ['insertBreak', 'page', BREAK],
  ['insertHorizontalRule', undefined, '<hr>'],
])(
  'from a footnote, %s comes below the line with its mark; from a header, no page ends',
  (command, value, rule) => {
    const notes = '<section data-lx-footnotes=""><p data-lx-fn-note="a">note^</p></section>';
    const marked = '<p>one<sup data-lx-fn="a" contenteditable="false"></sup> two</p>';
    const page = openPage(`${marked}<p>three</p>${notes}`);
    applyToolbarAction({ command: command as CommandName, value });
    expect(page.shown()).toBe(`${marked}${rule}<p>^<br></p><p>three</p>${notes.replace('^', '')}`);
    // The header is tried with the page break alone; there the markup and the caret must both stay
    // as they were.
    if (command !== 'insertBreak') return;
    const header = '<header data-lx-doc-header=""><p>a^b</p></header><p>one</p>';
    const headed = openPage(header);
    applyToolbarAction({ command, value });
    expect(headed.shown()).toBe(header);
  },
);

test('who suggests has the selected words struck before a page break', () => {
  const page = openPage('<p>a^bc^d</p>');
  applyToolbarAction({ command: 'docSuggesting', value: '{"on":true,"by":"Ann"}' });
  applyToolbarAction({ command: 'insertBreak', value: 'page' });
  applyToolbarAction({ command: 'docSuggesting', value: '{"on":false}' });
  // The struck words carry attributes besides their tag, which are taken off before comparing.
  expect(page.shown().replaceAll(/(<del)[^>]*/g, '$1')).toBe(`<p>a<del>bc</del></p>${BREAK}<p>^d</p>`);
});

test('numbers behind a page break follow the rows before it', async () => {
  const page = openPage('<ol><li>a</li><li>b^</li><li>c</li></ol>');
  applyToolbarAction({ command: 'insertBreak', value: 'page' });
  // The caret goes behind the a of the first row, and Enter makes a row with x there. Three rows,
  // a, x and b, then stand before the break, so c must count as 4 where it was 3.
  getSelection()!.collapse(page.tab.querySelector('li')!.firstChild, 1);
  await userEvent.keyboard('{Enter}x');
  expect(page.tab.querySelectorAll('ol')[1]!.start).toBe(4);
});

test('a column break where there are no columns takes no words away, and says what is missing', () => {
  const page = openPage('<p>a^b^c</p>');
  applyToolbarAction({ command: 'insertBreak', value: 'column' });
  expect(page.shown()).toBe('<p>a^b^c</p>');
  expect(document.body.textContent).toContain('in columns first');
});

test.each([
  ['insertRunningHeader', '<header data-lx-doc-header=""><p>one^</p></header><p>two</p>'],
  [
    'insertRunningFooter',
    '<p>two</p><footer data-lx-doc-footer=""><p>one^<span data-lx-field="page" contenteditable="false">1</span></p></footer>',
  ],
])('who has just put it in writes there: %s', async (command, expected) => {
  const page = openPage('<p>two^</p>');
  applyToolbarAction({ command: command as CommandName });
  await userEvent.keyboard('one');
  expect(page.shown()).toBe(expected);
});
