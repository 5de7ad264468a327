import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { I18nContext } from '../../core/words/provider.tsx';
import { SheetBar } from './sheet-bar.tsx';

test('however long a language’s words are, every button of the bar is in sight', async () => {
  await page.viewport(1024, 768);
  const words = { locale: 'el', t: () => 'Διαγράμματα πίνακα', setLocale() {}, applyUserLocale() {} };
  const screen = await render(
    <I18nContext value={words}>
      <div style={{ display: 'flex', width: 640 }}>
        <SheetBar send={() => {}} />
      </div>
    </I18nContext>,
  );
  const buttons = screen.getByRole('button').elements();
  const { right } = screen.getByTestId('sheet-bar').element().getBoundingClientRect();
  expect(buttons).toHaveLength(5);
  expect(buttons.filter((button) => button.getBoundingClientRect().right > right + 1)).toEqual([]);
});
