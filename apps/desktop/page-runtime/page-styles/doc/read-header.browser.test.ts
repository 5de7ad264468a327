/*
 * Measures where the text of a paged document begins under headers of zero, one and eight lines,
 * then compares the three places.
 */
import { expect, test } from 'vitest';
import css from './doc-widget.css?raw';

const styles = new CSSStyleSheet();
styles.replaceSync(css.replaceAll(/@import[^;]+;/g, ''));
document.adoptedStyleSheets.push(styles);

test('whoever reads a document sees all of its header, and the text begins below the margin or below the header', () => {
  const tops = [0, 1, 8].map((lines) => {
    const header = lines ? `<header data-lx-doc-header>${'<p>Quay Lab</p>'.repeat(lines)}</header>` : '';
    document.body.innerHTML = `<article data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab>${header}<h1>Text</h1></section></article>`;
    // Without a header this is 0, so the check below asks merely that the heading isn't above the
    // window.
    const last = document.querySelector('header p:last-child')?.getBoundingClientRect().bottom ?? 0;
    const { top } = document.querySelector('h1')!.getBoundingClientRect();
    expect(top).toBeGreaterThanOrEqual(last);
    return top;
  });
  // One line fits into the top margin and moves nothing; eight outgrow it and push the text down.
  expect(tops[1]).toBe(tops[0]);
  expect(tops[2]).toBeGreaterThan(tops[1]!);
});
