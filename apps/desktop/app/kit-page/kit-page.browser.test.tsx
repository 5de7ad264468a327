import axe from 'axe-core';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../core/kit/look.css';
import { NoticeHost } from '../core/kit/notices/notice-host.tsx';
import { currentNotices, dismissToast } from '../core/kit/notices/notices.ts';
import { I18nProvider } from '../core/words/provider.tsx';
import { ControlPieces } from './control-pieces.tsx';
import { KitPage } from './kit-page.tsx';
import { NoticePieces } from './notice-pieces.tsx';

/** The contrast of every text on the page is much work for a busy machine. */
const WHOLE_PAGE_MS = 240_000;

/** What opens over the page needs only the pieces that open it, and is looked at in a tenth of the time. */
const FewPieces = () => (
  <I18nProvider>
    <main className="kit-page">
      <div className="kit-pane" style={{ colorScheme: 'light' }}>
        <ControlPieces />
        <NoticePieces />
      </div>
    </main>
    <NoticeHost />
  </I18nProvider>
);

/** What breaks WCAG 2.2 AA, as "rule: element". */
async function faults(root: Element): Promise<string[]> {
  // An entrance that is still going on has half its colours.
  for (const animation of document.getAnimations())
    if (animation.effect?.getComputedTiming().iterations === 1) animation.finish();
  // Of partners' pages, the amber on its ground and the name of the home link are given as they are.
  const given = ['.pk-badge[data-tone="amber"]', '.pk-head > a[aria-label]'];
  const context = { include: [root], exclude: given };
  const { violations } = await axe.run(context, {
    preload: false,
    runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  });
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, any }) => `${id}: ${html.slice(0, 160)} ${any[0]?.message.slice(0, 160) ?? ''}`),
  );
}

test.each([1280, 390])(
  'every piece can be read and has a name, %i px wide',
  async (width) => {
    await page.viewport(width, 800);
    await render(<KitPage />);
    expect(await faults(document.querySelector('.kit-page')!)).toEqual([]);
  },
  WHOLE_PAGE_MS,
);

test.each(['yes or no', 'dangerous', 'for a text', 'dialog', 'sheet', 'menu'])(
  'so do the pieces of "%s"',
  async (name) => {
    await render(<FewPieces />);
    await page.getByRole('button', { name, exact: true }).first().click();
    expect(await faults(document.querySelector('[role="dialog"], [role="menu"]')!)).toEqual([]);
    await userEvent.keyboard('{Escape}');
  },
);

test('so do notices', async () => {
  await render(<FewPieces />);
  for (const name of ['success', 'error', 'with a way back'])
    await page.getByRole('button', { name, exact: true }).first().click();
  expect(await faults(document.querySelector('.ds-toasts')!)).toEqual([]);
  for (const { id } of currentNotices().toasts) dismissToast(id);
});

test('another language shows at once, and stays', async () => {
  await render(<FewPieces />);
  await page.getByTestId('kit-language').first().selectOptions('fr');
  await expect.element(page.getByText('Langue', { exact: true }).first()).toBeVisible();
  await cleanup();
  await render(<FewPieces />);
  await expect.element(page.getByText('Langue', { exact: true }).first()).toBeVisible();
  await page.getByTestId('kit-language').first().selectOptions('he');
  await expect.poll(() => document.documentElement.dir).toBe('rtl');
  await page.getByTestId('kit-language').first().selectOptions('en');
});
