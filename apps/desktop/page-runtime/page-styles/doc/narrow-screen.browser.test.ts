/*
 * Lays documents out at a phone's width of 390 px and measures whether text and tables stay inside
 * it. The viewport outlasts a test, so the tests set it before they measure, and it is put back at
 * the end.
 */
import { afterAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { buildPageTable } from '../../editing/tables/page-table.ts';
import css from './doc-widget.css?raw';

const styles = new CSSStyleSheet();
styles.replaceSync(css.replaceAll(/@import[^;]+;/g, ''));
document.adoptedStyleSheets.push(styles);

afterAll(() => page.viewport(800, 600));

test.each([
  ['', '', true],
  ['data-lx-doc-mode="paged" data-lx-page-size="a4"', '', true],
  ['data-lx-doc-mode="paged" data-lx-page-size="a4"', 'data-lxp-on-stage', false],
])('a document with "%s" that is shown "%s" fits a phone: %s', async (doc, tab, fits) => {
  await page.viewport(390, 800);
  document.body.innerHTML = `<article data-lx-doc ${doc}><section data-lx-doc-tab ${tab}><p>${'word '.repeat(200)}</p></section></article>`;
  const { left, right } = document.querySelector('p')!.getBoundingClientRect();
  // With margins of 16 px, text may reach from 16 to 374. In the case that doesn't fit, this and
  // the scroll width below must both fail.
  expect(left >= 16 && right <= 390 - 16).toBe(fits);
  expect(document.scrollingElement!.scrollWidth <= 390).toBe(fits);
});

test('a table of four columns, as the editor makes it, fits a phone', async () => {
  await page.viewport(390, 800);
  document.body.innerHTML = '<article data-lx-doc><section data-lx-doc-tab></section></article>';
  const table = buildPageTable(document, 2, 4);
  document.querySelector('section')!.append(table);
  // Empty cells would hardly press on the widths of the columns; an amount in each does.
  for (const cell of table.querySelectorAll('td')) cell.textContent = '1240.50';
  expect(table.getBoundingClientRect().right).toBeLessThanOrEqual(390 - 16);
});
