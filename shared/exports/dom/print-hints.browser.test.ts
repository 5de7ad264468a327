import { expect, test } from 'vitest';
import { applyBreakHintsInPage, pageDesignsItsOwnPrint } from './print-hints.ts';

test.each([
  ['@media screen { @page { margin: 0 } }', '', true],
  ['@media print { @media (min-width: 1px) { p { break-before: page } } }', '', true],
  ['p { break-before: page }', 'print', true],
  ['p { break-before: page }', '', false],
  ['@media not print { p { break-before: page } }', '', false],
  ['@media print { p { color: red } }', '', false],
])('%s for "%s": designed for print: %s', (css, media, isDesigned) => {
  const style = Object.assign(document.createElement('style'), { textContent: css, media });
  document.head.append(style);
  expect(pageDesignsItsOwnPrint('break-before')).toBe(isDesigned);
  style.remove();
});

test('small blocks stay whole, tall ones may be parted, and a short line stays with its heading', () => {
  document.body.innerHTML = `<i style="height:400px"></i><i style="height:600px"></i><i></i>
    <p id="kicker">Chapter 1</p><h2>Salt</h2><p id="long">${'word '.repeat(14)}</p><h2>Bread</h2><h3>Rye</h3>`;
  for (const block of document.querySelectorAll('i')) block.style.display = 'block';
  const report = applyBreakHintsInPage({ usableHeightPx: 1000, maxFraction: 0.5, selector: 'i' });
  expect(report).toEqual({ pinned: 1, released: 2, keptWithHeading: 2 });
  const after = (id: string) => document.getElementById(id)!.style.breakAfter;
  expect([after('kicker'), after('long')]).toEqual(['avoid', '']);
});
