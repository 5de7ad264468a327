/*
 * Compares the bullets of three list items in a slide: an empty one, one that holds just a line
 * break, and one with words. The break tells an item that is being written from an untouched one.
 */
import { expect, test } from 'vitest';
import css from './presentation-widget.css?raw';

const styles = new CSSStyleSheet();
styles.replaceSync(css.replaceAll(/@import[^;]+;/g, ''));
document.adoptedStyleSheets.push(styles);

test('a list that nobody has written shows no bullet, one that is being written does', () => {
  document.body.innerHTML = `<div data-lx-visual="presentation@v1"><section data-lumivex-slide><div data-lumivex-box>
    <ul><li></li><li><br></li><li>Quay</li></ul></div></section></div>`;
  const marks = [...document.querySelectorAll('li')].map((line) => getComputedStyle(line).listStyleType);
  expect(marks).toEqual(['none', 'disc', 'disc']);
});
