import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { translateStandalone } from '../../../core/words/translate.ts';
import { LoginItemStep } from './login-item-step.tsx';

afterEach(() => {
  delete window.teammateW3;
});

test('the answer is kept by the computer, and the run goes on also when it refuses', async () => {
  const invoke = vi.fn(async (): Promise<unknown> => ({}));
  // Has to be there before the first press, since the step's answer goes out through it.
  window.teammateW3 = { invoke, on: () => () => {} };
  const end = vi.fn();
  const env = { t: translateStandalone } as never;
  const { unmount } = await render(
    <>
      <LoginItemStep t={translateStandalone} env={env} end={end} />
      <NoticeHost />
    </>,
  );
  const go = page.getByRole('button', { name: 'Continue' });
  await go.click();
  expect(invoke.mock.calls).toEqual([['w3:menubar:login-set', { on: true }]]);
  await page.getByRole('switch').click();
  // Stays in force from here on, so the third press is refused too.
  invoke.mockRejectedValue(new Error('refused'));
  await go.click();
  expect(invoke.mock.lastCall).toEqual(['w3:menubar:login-set', { on: false }]);
  expect(end).toHaveBeenCalledTimes(2);
  await expect.element(page.getByText('This computer didn’t take the setting.')).toBeVisible();

  // Back in the step, nothing is turned on again by going on.
  await unmount();
  // A fresh mount, yet the switch is still off, because the store outlives the component.
  await render(<LoginItemStep t={translateStandalone} env={env} end={end} />);
  await go.click();
  expect(invoke.mock.lastCall).toEqual(['w3:menubar:login-set', { on: false }]);
  expect(end).toHaveBeenCalledTimes(3);
});
