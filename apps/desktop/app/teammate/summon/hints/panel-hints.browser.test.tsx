/*
 * Drives the whole search panel in a browser with a scripted host, and checks both the screen and
 * what localStorage keeps under HINTS_KEY. A test that wants hints writes that store before
 * show(), because the panel reads it as it first renders. After each test the storage and the
 * bridge on window are removed, so that no count reaches the next one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { HINTS_KEY } from '../../../core/session/kept-of-person.ts';
import { SummonPanel } from '../panel/summon-panel.tsx';
import { scriptedMine } from '../scripted/scripted-mine.ts';

afterEach(() => {
  localStorage.clear();
  delete window.teammateW3;
});

async function show(width = 900) {
  const scripted = scriptedMine();
  await page.viewport(width, 700);
  await render(
    <div style={{ height: 680, position: 'relative' }}>
      <SummonPanel host={scripted.host} open onClose={() => {}} />
    </div>,
  );
  return scripted;
}

const hint = page.getByTestId('summon-hint');
const stored = () => JSON.parse(localStorage.getItem(HINTS_KEY) ?? '{}');

test('who names a teammate is offered to ask them, once they know the search', async () => {
  // With fewer than three searches no hint would come.
  localStorage.setItem(HINTS_KEY, JSON.stringify({ v: 1, searches: 3 }));
  await show();
  await userEvent.keyboard('lease from Ben');
  await expect.element(hint).toHaveTextContent('Ask Ben Okafor for this');
  expect(stored()).toMatchObject({ hints: { 'at-person': { shows: 1 } } });
  await hint.getByRole('button').first().click();
  // Following the hint takes “from Ben” out of the field and makes Ben the one who is asked.
  await expect.element(page.getByTestId('summon-input')).toHaveValue('lease');
  await expect.element(page.getByTestId('summon-ask')).toHaveTextContent('Ask Ben↵');
  await expect.poll(() => hint.elements().length).toBe(0);
});

test('a hint that isn’t wanted goes, and no other takes its place', async () => {
  localStorage.setItem(HINTS_KEY, JSON.stringify({ v: 1, searches: 3 }));
  await show();
  await userEvent.keyboard('lease');
  await hint.getByRole('button', { name: 'Don’t show this again' }).click();
  await expect.poll(() => hint.elements().length).toBe(0);
  await userEvent.keyboard('{Control>}a{/Control}offer');
  // “lease” and “offer” are counted on top of the 3 given. Waiting for 5 makes sure that the
  // second search was noted before the absence of a hint is checked.
  await expect.poll(() => stored().searches).toBe(5);
  expect([hint.elements().length, stored().dismissals]).toEqual([0, 1]);
});

test('the computer’s program learns which file was opened, and for which search', async () => {
  const invoke = vi.fn(async (_channel: string, _given?: unknown) => true as unknown);
  // Has to be there before the panel is rendered.
  window.teammateW3 = { invoke, on: () => () => {} };
  await show();
  await userEvent.keyboard('lease');
  await expect.poll(() => page.getByRole('option').elements().length).toBe(2);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  // Other calls may go over the same bridge first, so the last one is polled until it is the
  // event.
  await expect
    .poll(() => invoke.mock.calls.at(-1))
    .toMatchObject([
      'w3:learn:search-event',
      { event: { type: 'act', act: 'open', ref: 'lease-draft-docx', rank: 1 } },
    ]);
});
