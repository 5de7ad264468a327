/*
 * Renders the bar with one long word for every label, first in a narrow box and then in a wide
 * one, and measures what can be seen.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { I18nContext } from '../../core/words/provider.tsx';
import { SheetBar } from './sheet-bar.tsx';

test('however long a language’s words are, every button of the bar is in sight, with a word that can be read or none', async () => {
  await page.viewport(1400, 768);
  const words = { locale: 'el', t: () => 'Διαγράμματα πίνακα', setLocale() {}, applyUserLocale() {} };
  const screen = await render(
    <I18nContext value={words}>
      <div style={{ display: 'flex', width: 640 }}>
        <SheetBar send={() => {}} />
      </div>
    </I18nContext>,
  );
  const bar = screen.getByTestId('sheet-bar').element();
  const buttons = screen.getByRole('button', { name: words.t() }).elements();
  // A button's last span is its word, since the one for numbers starts with the sign "123". A
  // hidden word has no width.
  const wordsRead = () =>
    [...bar.querySelectorAll('button > span:last-of-type')].filter((word) => word.clientWidth > 0).length;
  // Four buttons that open menus and the one for charts.
  expect(buttons).toHaveLength(5);
  const { right } = bar.getBoundingClientRect();
  expect(buttons.filter((button) => button.getBoundingClientRect().right > right + 1)).toEqual([]);
  expect(wordsRead()).toBe(0);
  bar.parentElement!.style.width = '1200px';
  // The bar measures itself again from a `ResizeObserver`, which reports after layout, so the
  // result is polled.
  await expect.poll(wordsRead).toBe(5);
});
