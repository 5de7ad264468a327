/*
 * Draws the figure 2140 once under a German and once under an English locale, and waits until its
 * count has arrived at the text with that language's thousands mark.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { I18nContext } from '../../words/provider.tsx';
import { LiveNumber } from './live-number.tsx';

test.each([
  ['de', '2.140'],
  ['en', '2,140'],
])('a figure is written as its window’s language writes it: %s', async (locale, shown) => {
  const words = { locale, t: (key: string) => key, setLocale() {}, applyUserLocale() {} };
  const screen = await render(
    <I18nContext value={words}>
      <LiveNumber value={2140} testId="figure" />
    </I18nContext>,
  );
  await expect.element(screen.getByTestId('figure')).toHaveTextContent(shown);
});
