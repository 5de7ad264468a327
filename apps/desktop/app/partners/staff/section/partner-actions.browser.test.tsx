/*
 * Plays a suspension and a reinstatement through `PartnerActions` in a real browser. Each call of
 * `act` is pushed onto `done`, so that array tells at every step what has really been sent:
 * nothing while the question is open, then the suspension, then the reinstatement. `act` changes
 * no status itself; the test renders again with the new one.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { PartnerActions } from './partner-actions.tsx';

test('whoever would lose something isn’t touched before staff have confirmed it', async () => {
  const done: string[] = [];
  const act = async (action: string) => void done.push(action);
  const shown = (status: string) => (
    <I18nProvider>
      <PartnerActions name="Chiara" status={status} act={act} onDone={() => {}} />
      <NoticeHost />
    </I18nProvider>
  );
  const { rerender } = await render(shown('APPROVED'));
  const suspend = page.getByRole('button', { name: 'Suspend Chiara' });
  await suspend.click();
  const question = page.getByRole('dialog');
  await expect.element(question).toBeVisible();
  expect(done).toEqual([]);
  await question.getByRole('button', { name: 'Suspend' }).click();
  await expect.poll(() => done).toEqual(['suspend']);

  // Whoever else was about to press it undoes nothing: "Reinstate" has a place of its own.
  const { x, y } = suspend.element().getBoundingClientRect();
  await rerender(shown('SUSPENDED'));
  const reinstate = page.getByRole('button', { name: 'Reinstate Chiara' });
  await expect.element(reinstate).toBeEnabled();
  // Looks 5 pixels inside the corner where "Suspend" was before the status changed. Finding the
  // same element there proves that no button has moved.
  const under = document.elementFromPoint(x + 5, y + 5);
  expect(under).toBe(suspend.element());
  // A plain DOM click reaches the button although it is `aria-disabled`, so the handler itself has
  // to ignore it.
  (under as HTMLElement).click();
  expect(page.getByRole('dialog').query()).toBeNull();
  await reinstate.click();
  await expect.poll(() => done).toEqual(['suspend', 'reinstate']);
});
