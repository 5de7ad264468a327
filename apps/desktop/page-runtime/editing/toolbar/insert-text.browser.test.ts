import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performUndo } from '../../core/history/undo-history.ts';
import { openPage } from '../written-page.ts';
import { applyToolbarAction } from './dispatcher.ts';

test.each([
  ['<h2>on^e</h2><p>tw^o</p>', '{Delete}'],
  ['<ul><li>a^b</li><li>c^d<ul><li>e</li></ul></li></ul>', '{Delete}'],
  ['<p>a^b</p><table><tbody><tr><td>x^y</td><td>z</td></tr></tbody></table><p>e</p>', '{Delete}'],
  ['<p>x</p><p>^a</p><p>^b</p>', '{Delete}'],
  ['<p>x</p><p>^a</p><p>^b</p>', '{Control>}x{/Control}'],
  ['<p>a^bc^d</p>', '{Control>}x{/Control}'],
])('words of %s go from a menu as they do by %s', async (html, keys) => {
  const byKey = openPage(html);
  await userEvent.keyboard(keys);
  const shown = byKey.shown();
  const { tab, ...byMenu } = openPage(html);
  const withoutIds = () => tab.innerHTML.replaceAll(/ data-lumivex-ele-id="[^"]*"/g, '');
  const before = withoutIds();
  applyToolbarAction({ command: 'delete', ...(keys !== '{Delete}' && { value: 'cut' }) });
  expect(byMenu.shown()).toBe(shown);
  performUndo();
  expect(withoutIds()).toBe(before);
});

test.each(['{Control>}x{/Control}', 'menu'])(
  'a box stays when all that stands beside it is cut: %s',
  async (by) => {
    const option = (words: string) => `<label><input type="checkbox">${words}</label>`;
    const page = openPage(`<form>${option(' one')}${option(' two')}</form><p>x^</p>`);
    getSelection()!.selectAllChildren(page.tab.querySelector('label')!);
    if (by === 'menu') applyToolbarAction({ command: 'delete', value: 'cut' });
    else await userEvent.keyboard(by);
    expect(page.shown().replace('^', '')).toBe(`<form>${option('')}${option(' two')}</form><p>x</p>`);
  },
);
