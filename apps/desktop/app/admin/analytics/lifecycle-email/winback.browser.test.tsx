/*
 * Drives the win-back panel in a browser against a stubbed `fetch`, and checks the pure helpers
 * `isPace` and `ago` beside it. The tests steer the server through two shared variables: the
 * default `answer` returns whatever `state` holds, and a test may replace `answer` itself.
 * Requests other than GET are noted in `asked`, so what was sent can be checked as well as what is
 * shown. `beforeEach` resets all three before it renders, so the first read already meets them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { CampaignState } from '#shared/service/admin/analytics/lifecycle-email.ts';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { ago } from './formats.ts';
import { isPace, useWinback } from './use-winback.ts';
import { SysAdminVyrWinback } from './winback.tsx';

const Panel = () => <SysAdminVyrWinback campaign={useWinback()} />;

const asked: string[] = [];
let answer: () => Response;
let state: CampaignState;

beforeEach(async () => {
  asked.length = 0;
  const funnel = { audience: 1200, sent: 0, opened: 0, clicked: 0, returned: 0 };
  state = { sending: false, perDay: 50, startedAt: null, lastSentAt: null, funnel };
  // Reads `state` at each request and not now, so a test that assigns a new `state` changes the
  // next answer without touching `answer`.
  answer = () => Response.json(state);
  vi.stubGlobal(
    'fetch',
    async (url: string, { method = 'GET', body = '' }: { method?: string; body?: string }) => {
      if (method !== 'GET') asked.push(`${url.split('/').at(-1)} ${body}`.trim());
      return answer();
    },
  );
  await render(
    <>
      <Panel />
      <NoticeHost />
    </>,
  );
  // The buttons are drawn only for a loaded state, so the tests begin once the first read is on
  // screen.
  await expect.element(page.getByText('in the audience')).toBeVisible();
});
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

test('nothing is sent before somebody has agreed; stopping needs no question', async () => {
  await press('Start sending');
  const question = page.getByText('Start sending "Meet the new Vyr Mode"?');
  await expect.element(question).toBeVisible();
  await expect.element(page.getByText(/^This emails real people: about 50 a day until/)).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  expect(asked).toEqual([]);

  // Set before the press, because the stub answers the request that Enter sends with the `state`
  // of that moment.
  state = { ...state, sending: true, funnel: { ...state.funnel, sent: 1 } };
  await press('Start sending');
  await expect.element(question).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Stop sending' })).toBeVisible();
  state = { ...state, sending: false };
  await press('Stop sending');
  await expect.element(page.getByText('Not sending')).toBeVisible();
  expect(asked).toEqual(['sending {"sending":true}', 'sending {"sending":false}']);
});

test('another pace is kept before the start; a refused one changes nothing that is shown', async () => {
  const field = page.getByRole('textbox', { name: 'Emails a day' });
  await field.fill('200');
  await expect.element(page.getByRole('button', { name: 'Start sending' })).toBeDisabled();
  answer = () => new Response('', { status: 503 });
  await press('Save pace');
  await expect.element(page.getByText('HTTP 503')).toBeVisible();
  // The refused save leaves the typed 200 in the field, so the same pace can be sent again.
  await expect.element(field).toHaveValue('200');
  state = { ...state, perDay: 200 };
  answer = () => Response.json(state);
  await press('Save pace');
  await expect.element(page.getByRole('button', { name: 'Start sending' })).toBeEnabled();
  // The alert must be gone after a save that succeeds. The same entry stands twice in `asked`
  // because the refused request was noted too.
  expect(page.getByRole('alert').elements()).toEqual([]);
  expect(asked).toEqual(['sending {"perDay":200}', 'sending {"perDay":200}']);
  expect(['1', ' 10000 ', '0', '10001', '2.5', '1e3', ''].map(isPace)).toEqual([
    true,
    true,
    false,
    false,
    false,
    false,
    false,
  ]);
});

test.each([
  [() => Response.json({ sent: true }), 'Test sent to your own email.'],
  [() => Response.json({ sent: false, reason: 'no address' }), 'Not sent: no address'],
  [() => new Response('', { status: 403 }), 'Not sent: HTTP 403'],
])('what became of the test mail is said: %#', async (answered, text) => {
  answer = answered;
  await press('Send me a test');
  await expect.element(page.getByText(text)).toBeVisible();
});

test('days are over when they are over', () => {
  const now = Date.UTC(2026, 2, 10, 12);
  const hoursBack = (hours: number) => ago(new Date(now - hours * 3600_000).toISOString(), now);
  // Full spans of 24 hours count, not calendar dates: 47 hours before noon on 10 March is 13:00 on
  // 8 March, yet still "yesterday". A time in the future is "today".
  expect([-5, 3, 30, 47, 48].map(hoursBack)).toEqual(['today', 'today', 'yesterday', 'yesterday', '2d ago']);
  expect(ago(null)).toBe('never');
});
