/*
 * Measures single letters to tell which way a line runs and at which side it stands. The function
 * below replaces the page's body and returns distances from the block's left edge, which the two
 * tests compare.
 */
import { expect, test } from 'vitest';
import css from './doc-widget.css?raw';

const styles = new CSSStyleSheet();
styles.replaceSync(css.replaceAll(/@import[^;]+;/g, ''));
document.adoptedStyleSheets.push(styles);

/** Where the first letter and the full stop of a line stand, from the left edge of its block. */
function ends(html: string): { letter: number; stop: number; width: number } {
  document.body.innerHTML = `<article data-lx-doc><section data-lx-doc-tab>${html}</section></article>`;
  const line = document.querySelector('p, li')!;
  // The line must begin with bare text and end in its full stop, as the first and last characters
  // of this node are measured.
  const text = line.firstChild as Text;
  const { left, width } = line.getBoundingClientRect();
  const at = (index: number) => {
    const letter = document.createRange();
    letter.setStart(text, index);
    letter.setEnd(text, index + 1);
    return letter.getBoundingClientRect().left - left;
  };
  return { letter: at(0), stop: at(text.length - 1), width };
}

test('Hebrew and Arabic read from right to left, and stand at the right', () => {
  // The last one begins with a Latin letter, so there the dir attribute has to decide.
  for (const html of ['<p>שלום Ada שלום.</p>', '<p>مرحبا Ada.</p>', '<p dir="rtl">Ada שלום.</p>']) {
    const { letter, stop, width } = ends(html);
    expect(stop, html).toBeLessThan(letter);
    expect(letter, html).toBeGreaterThan(width / 2);
  }
});

test('other lines stay as they are, and rows stay beside their mark', () => {
  const english = ends('<p>Ada שלום.</p>');
  expect([english.letter, english.stop > 0]).toEqual([0, true]);
  const row = ends('<ul><li>שלום.</li></ul>');
  // The words run leftwards, so the stop is leftmost, yet it is at 0: the row keeps to the left,
  // by its mark.
  expect(row.stop).toBe(0);
  expect(row.letter).toBeGreaterThan(0);
});
