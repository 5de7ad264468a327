/*
 * Renders the dialog with a stubbed page and checks which language it offers first for a given
 * interface locale and document language. Each row also settles the translate button: enabled at
 * once where a language is chosen, otherwise disabled until one is picked.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { I18nContext } from '../../../core/words/provider.tsx';
import { translateStandalone } from '../../../core/words/translate.ts';
import type { DocumentToolProps } from '../document-tools.tsx';
import { TranslateDialog } from './translate-dialog.tsx';

afterEach(cleanup);

test.each([
  ['fr', 'en', 'fr'],
  ['en', 'sv', 'en'],
  ['de', 'de', 'en'],
  ['vi', 'en', ''],
])('whoever uses the program in “%s” has a document in “%s” translated into “%s”', async (locale, lang, to) => {
  const words = { locale, t: translateStandalone, setLocale() {}, applyUserLocale() {} };
  // Only what the dialog reads before a translation is given. There are no `doors`, so a test with
  // this page cannot click through to the result.
  const page = { filePath: 'a/b.html', readText: () => `<html lang="${lang}">` };
  const screen = await render(
    <I18nContext value={words}>
      <TranslateDialog {...({ page, onClose() {} } as unknown as DocumentToolProps)} />
    </I18nContext>,
  );
  const [choice, button] = [screen.getByTestId('translate-to'), screen.getByTestId('translate')];
  await expect.element(choice).toHaveValue(to);
  if (to) return expect.element(button).toBeEnabled();
  await expect.element(button).toBeDisabled();
  await userEvent.selectOptions(choice, 'ko');
  await expect.element(button).toBeEnabled();
});
