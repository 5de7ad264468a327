/*
 * Parses small HTML snippets and compares the outline text read from them, line breaks included.
 * Whole pages go through `readPage`; the limit on length is tested with `readPageParts`, which
 * `readPage` calls without one.
 */
import { expect, it } from 'vitest';
import { parsePage } from '../../page/dom/parsed-html.ts';
import { readPage, readPageParts } from './read-page.ts';

it.each([
  ['<h1>Fair <b>plan</b></h1><p>One<br>two <a href="#">three</a></p>', '# Fair plan\nOne two three'],
  [
    '<ul><li>One<ul><li>Inner</li></ul></li><li><p>Two</p></li></ul><script>x()</script>',
    '- One\n- Inner\n- Two',
  ],
  ['<h2></h2><p>Look: <img alt="A map"> here</p>', '##\nLook:\n[image: A map]\nhere'],
  ['<table><tr><th>Day</th><td>Mon day</td></tr></table>loose words', '[table]\nDay | Mon day\nloose words'],
  [
    '<form><label>Name <input placeholder="Your name"></label><button>Send</button></form>',
    'Name\n[input: Your name]\n[button: Send]',
  ],
  [
    '<p>for <del data-lx-suggestion="s">10</del><ins data-lx-suggestion="s">12</ins> a day</p><h2>One<br>two</h2>',
    'for 10 a day\n## One two',
  ],
])('reads %s', (html, outline) => {
  expect(readPage(parsePage(html))).toBe(outline);
});

it('reads each tab as a part, and a long one not to its end', () => {
  // Two tabs are needed: with fewer, the body is read as one part without an opening line.
  const tabs = `<div data-lx-doc><section data-lx-doc-tab data-lx-doc-tab-title="Costs"><p>Rent</p></section>
    <section data-lx-doc-tab>${'<p>Some words of it</p>'.repeat(50)}</section></div>`;
  const [costs, long] = readPageParts(parsePage(tabs), 100);
  expect(costs).toMatchObject({ lines: ['--- tab 1: Costs', 'Rent'], cut: false, tab: true });
  // Each paragraph costs 17, its 16 characters and a break, so the sixth takes 100 down to -2 and
  // reading stops. With the uncounted opening line that makes seven.
  expect(long).toMatchObject({ cut: true, lines: { length: 7 } });
});
