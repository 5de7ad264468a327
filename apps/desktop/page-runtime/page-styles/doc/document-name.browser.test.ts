/*
 * Puts tabs with different beginnings into the page and reads the computed size of their first h1.
 * Cases replace the body, so the sheet adopted here stays for all of them.
 */
import { expect, test } from 'vitest';
import css from './doc-widget.css?raw';

const styles = new CSSStyleSheet();
// A constructed style sheet can't take imports, so they are cut out first.
styles.replaceSync(css.replaceAll(/@import[^;]+;/g, ''));
document.adoptedStyleSheets.push(styles);

const HEADER = '<header data-lx-doc-header><p>Draft</p></header>';
const COLUMNS = '<div data-lx-doc-columns="2"><h1>x</h1><p>y</p></div>';

test.each([
  ['<h1>x</h1>', true],
  [`${HEADER}<h1>x</h1>`, true],
  [COLUMNS, true],
  [HEADER + COLUMNS, true],
  [`<p>Before</p>${COLUMNS}`, false],
  ['<p>Before</p><table><tbody><tr><td><h1>x</h1></td></tr></tbody></table>', false],
  ['<p>Before</p><h1>x</h1>', false],
])('%s: only what begins the text is as large as a name', (html, isName) => {
  document.body.innerHTML = `<article data-lx-doc><section data-lx-doc-tab>${html}</section></article>`;
  const size = Number.parseFloat(getComputedStyle(document.querySelector('h1')!).fontSize);
  // Above 30 px, a heading counts as a name.
  expect(size > 30).toBe(isName);
});
