import { beforeAll, expect, test, vi } from 'vitest';
import { performUndo } from '../../core/history/undo-history.ts';
import { openPage } from '../../editing/written-page.ts';
import { installMargins } from './install-margins.ts';
import { lineNumberOps, linesOf, paintLineNumbers } from './line-numbers.ts';

beforeAll(() => {
  openPage('');
  installMargins();
});

const GAP = '[data-lxp-page-gap]';
const root = () => document.querySelector('[data-lx-doc]')!;
const numbers = (tab: Element) =>
  [...tab.querySelectorAll('.lx-doc-linenos > span')].map((number) => number.textContent).join(' ');

test('every line that is seen has one number, and each page begins anew when asked to', () => {
  const { tab } = openPage(
    '<h1>Title</h1><p style="width: 7em; font: 16px monospace">aaaaaa <b>bbbbbb</b> cccccc</p><p> </p>' +
      '<div data-lxp-page-gap style="height: 20px"></div><ul><li>one</li></ul><table><tr><td>x</td></tr></table>',
  );
  expect(linesOf(tab.querySelector('p')!)).toHaveLength(3);
  paintLineNumbers(tab, GAP);
  expect(numbers(tab)).toBe('');
  root().setAttribute('data-lx-line-numbers', 'continuous');
  paintLineNumbers(tab, GAP);
  paintLineNumbers(tab, GAP);
  expect(numbers(tab)).toBe('1 2 3 4 5');
  root().setAttribute('data-lx-line-numbers', 'page');
  paintLineNumbers(tab, GAP);
  expect(numbers(tab)).toBe('1 2 3 4 1');
  const line = tab.querySelector('li')!.getBoundingClientRect();
  const drawn = tab.querySelector('.lx-doc-linenos > span:last-child')!.getBoundingClientRect();
  expect(Math.abs((drawn.top + drawn.bottom - line.top - line.bottom) / 2)).toBeLessThan(2);
  tab.style.display = 'none';
  paintLineNumbers(tab, GAP);
  expect(numbers(tab)).toBe('');
});

test.each([
  [null, 'off', undefined],
  ['page', 'page', undefined],
  ['page', 'off', null],
  [null, 'continuous', 'continuous'],
])('numbering %s set to %s', (before, mode, after) => {
  openPage('<p>x</p>');
  if (before) root().setAttribute('data-lx-line-numbers', before);
  expect(lineNumberOps(root(), mode).map(([, , value]) => value)).toEqual(after === undefined ? [] : [after]);
});

test.each([
  ['a4', 'cm', 'left', 40, /^margin-left: 28\.35pt;/],
  ['letter', 'in', 'first', 50, /^text-indent: 36pt;/],
  ['letter', 'in', 'right', -95, /^margin-right: 72pt;/],
  ['letter', 'in', 'margin-left', 46, null],
])('on %s paper the ruler measures in %s; dragging "%s"', async (size, unit, handle, by, style) => {
  const page = openPage('<p>one^</p>');
  page.tab.style.cssText = 'width: 600px; padding: 96px';
  root().setAttribute('data-lx-page-size', size);
  root().setAttribute('data-lx-doc-mode', 'paged');
  page.hear('doc:typing-prefs', { ruler: true });
  const mark = await vi.waitFor(() => {
    const el = document.querySelector<HTMLElement>(`.lx-ruler [data-handle="${handle}"]`);
    if (!el || el.hidden || !el.getBoundingClientRect().left) throw new Error('no ruler');
    return el;
  });
  const send = (type: string, clientX: number) =>
    mark.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX, button: 0 }));
  const { left } = mark.getBoundingClientRect();
  send('pointerdown', left);
  send('pointermove', left + by);
  expect(document.querySelector('.lx-ruler-tip')!.textContent).toMatch(new RegExp(`\\d ${unit}$`));
  send('pointerup', left + by);
  if (style) expect(page.tab.querySelector('p')!.getAttribute('style')).toMatch(style);
  else expect(root().getAttribute('data-lx-page-margin')).toBe('1.5in');
  performUndo();
  expect(page.tab.querySelector('p')!.hasAttribute('style')).toBe(false);
  expect(root().hasAttribute('data-lx-page-margin')).toBe(false);
  page.hear('doc:typing-prefs', { ruler: false });
  await vi.waitFor(() => expect(document.querySelector('.lx-ruler')).toBeNull());
});
