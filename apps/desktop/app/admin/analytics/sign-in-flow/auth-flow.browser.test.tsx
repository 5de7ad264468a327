/*
 * Takes the sign-in sheet from its waiting state to an answer with both modes, then switches mode
 * and grouping as a user would. One held promise serves as the reply, and the choices made later
 * must show up in the address.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { AUTH_DIMENSIONS, type SignInMode } from '#shared/service/admin/analytics/sign-in-flow.ts';
import '../../../core/kit/look.css';
import { SysAdminAuthFlow } from './auth-flow.tsx';

afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
  history.replaceState(null, '', location.pathname);
});

const modeOf = (mode: SignInMode['mode'], attempts: number, completed: number): SignInMode => ({
  mode,
  attempts,
  completed,
  medianMs: null,
  groups: Object.fromEntries(
    AUTH_DIMENSIONS.map((dimension) => [dimension, [{ key: 'unknown', attempts, completed }]]),
  ) as SignInMode['groups'],
  errors: {},
  leftAt: { error: 1, method: 3 },
});

test('both ways in tell how they go, and the arrow keys lead from one to the other', async () => {
  const { promise, resolve } = Promise.withResolvers<Response>();
  // All calls share one response, whose body can be read only once. That is enough, as neither the
  // mode nor the grouping is part of the request's query.
  vi.stubGlobal('fetch', () => promise);
  await render(<SysAdminAuthFlow />);
  await expect.element(page.getByRole('tab', { name: 'Signing up …' })).toBeVisible();
  resolve(
    Response.json({
      window: { days: 30, since: '2026-03-01T00:00:00Z', until: '2026-03-30T12:00:00Z' },
      modes: [modeOf('signin', 1200, 900), modeOf('signup', 8, 4)],
    }),
  );
  await expect
    .element(page.getByRole('tab', { name: 'Signing up 8 attempts · 50% got an account' }))
    .toBeVisible();
  await expect.element(page.getByText(/^Signing up: of 8 attempts .* 4 got an account/)).toBeVisible();
  const stops = page.getByRole('region', { name: 'Where the others stop' });
  // 3 of the 4 counted in `leftAt` stopped at the method: 75%.
  await expect.element(stops.getByRole('listitem').first()).toHaveTextContent('With a method chosen3 · 75%');
  await expect.element(page.getByText('None in this window')).toBeVisible();

  // The click puts the focus on the tab that is chosen already, so that the arrow key has a tab to
  // start from.
  await page.getByRole('tab', { selected: true }).click();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByText(/^Signing in: of 1,200 attempts .* 900 got in/)).toBeVisible();
  await page.getByRole('combobox', { name: 'By' }).selectOptions('Country');
  await expect.element(page.getByRole('columnheader', { name: 'Country' })).toBeVisible();
  expect(location.search).toMatch(/mode=signin&by=country$/);
});
