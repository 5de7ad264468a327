/*
 * Runs the sheet's parts together in a browser: the address gives the query, the query a request,
 * and the answer the cards. `fetch` is replaced, so a test decides when each request is answered
 * and can look at the sheet in between. The funnel and the bars are drawn from fixed rows, without
 * any request.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { ChatStats } from '#shared/service/admin/analytics/chat.ts';
import '../../../core/kit/look.css';
import { MiniBars } from './mini-bars.tsx';
import { ChosenCountry, RangeControls } from './range-controls.tsx';
import { useFigures } from './read-figures.ts';
import { Sheet } from './sheet.tsx';
import { useSheetAddress } from './sheet-address.ts';
import { StepFunnel } from './step-funnel.tsx';

afterEach(async () => {
  // Unmounting comes first, so nothing still mounted can reach the real `fetch` or react to the
  // address being reset.
  await cleanup();
  vi.unstubAllGlobals();
  history.replaceState(null, '', location.pathname);
});

function Chats() {
  const address = useSheetAddress();
  const figures = useFigures('analytics/chat', address.query);
  const controls = (
    <>
      <RangeControls {...address} />
      <ChosenCountry {...address} />
    </>
  );
  return (
    <Sheet question="Who chats?" figures={figures} controls={controls} lede={() => 'Many do.'}>
      {({ usage }) => <p>{usage.turns} messages</p>}
    </Sheet>
  );
}

test('while other days are asked for, the old figures stay under their own dates; if that fails, only the failure is there', async () => {
  // Requests are kept in the order asked, each with its own way to answer. The promise ignores its
  // signal, so an abort shows only in `signal.aborted`.
  const asked: { query: string; signal: AbortSignal; answer(response: Response): void }[] = [];
  vi.stubGlobal('fetch', (url: string, { signal }: { signal: AbortSignal }) => {
    const { promise, resolve } = Promise.withResolvers<Response>();
    asked.push({ query: new URL(url, location.href).search, signal, answer: resolve });
    return promise;
  });
  const answerOf = (turns: number) =>
    Response.json({
      window: { days: 30, since: '2026-03-01T00:00:00Z', until: '2026-03-30T12:00:00Z' },
      usage: { turns },
    } as unknown as ChatStats);
  // 45 is none of the ranges on offer, so the days fall back to 30, while the country is kept.
  history.replaceState(null, '', '?days=45&country=SE');
  await render(<Chats />);
  await expect.poll(() => asked.map(({ query }) => query)).toEqual(['?days=30&people=real&country=SE']);
  asked[0]!.answer(answerOf(12));
  await expect.element(page.getByText('12 messages')).toBeVisible();

  await page.getByRole('button', { name: '90 days' }).click();
  await page.getByRole('button', { name: '7 days', exact: true }).click();
  await expect.poll(() => asked.length).toBe(3);
  expect(asked[1]!.signal.aborted).toBe(true);
  // The dates come from the answer's own window, so they still tell of the 30 days although 7 are
  // chosen by now.
  expect(document.querySelector('.sh-controls small')!.textContent).toBe('1 Mar to 30 Mar, UTC');
  expect(document.querySelector('.sh-cards')).toHaveAttribute('data-old', 'true');

  asked[2]!.answer(new Response('', { status: 500 }));
  await expect.poll(() => document.querySelector('[role="alert"]')?.textContent).toContain('HTTP 500');
  expect(document.querySelector('.sh-cards')).toBeNull();

  // Picking the country that is already chosen clears it, so `country` leaves the query and the 7
  // days stay.
  await page.getByRole('button', { name: /Only/ }).click();
  await expect.poll(() => asked.at(-1)!.query).toBe('?days=7&people=real');
});

// "Kept" has a divider, so it is measured against the first step: 1 of 1 is 100%. Against "Got",
// with 0, there would be no percentage at all.
test('a new group of a funnel is compared with its first step, and has lost nobody', async () => {
  await render(
    <StepFunnel
      steps={[
        { key: 'a', label: 'Asked', value: 1 },
        { key: 'b', label: 'Got', value: 0 },
        { key: 'c', label: 'Kept', value: 1, divider: 'Later' },
      ]}
    />,
  );
  const texts = page
    .getByRole('listitem')
    .elements()
    .map(({ textContent }) => textContent);
  expect(texts).toEqual([
    'Asked1 person',
    'Got0 0% of the step before1 dropped out here',
    'LaterKept1 100% of the first step',
  ]);
});

test('nobody in a funnel and nothing in a list is said in words', async () => {
  await render(
    <>
      <StepFunnel steps={[{ key: 'a', label: 'Asked', value: 0 }]} empty="Nobody has asked." />
      <MiniBars rows={[{ key: 'a', label: 'Docs', n: 0 }]} />
    </>,
  );
  await expect.element(page.getByText('Nobody has asked.')).toBeVisible();
  await expect.element(page.getByText('Nothing in this range.')).toBeVisible();
  expect(document.querySelector('li')).toBeNull();
});
