/*
 * Checks in a real browser how the query of the address carries a pressed notification and how it
 * is emptied again. Messages are dispatched by hand on the service worker container, so no worker
 * has to run.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { stripIntentFromUrl } from './phone-intent.ts';
import { followWorkerAsks } from './service-worker-asks.ts';

const ASK = '0b0c3c1e-8f5c-4a8e-9c39-0a4f6e1f2a11';
const TOKEN = 'a'.repeat(24);
const first = location.href;

// Both tests rewrite the address of the same page.
afterEach(() => history.replaceState(null, '', first));

/**
 * The state and the hash are there to show that stripping leaves them alone.
 */
const go = (query: string): void => history.replaceState({ kept: 1 }, '', `${location.pathname}${query}#x`);
const tell = (data: unknown): unknown =>
  navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data }));
const turn = () => new Promise((resolve) => setTimeout(resolve, 5));

test('an address keeps its ask and loses what was to be done with it', () => {
  go(`?t=self&ask=${ASK}&act=send&at=${TOKEN}&action=x`);
  stripIntentFromUrl();
  expect([location.search, location.hash, history.state]).toEqual([`?t=self&ask=${ASK}`, '#x', { kept: 1 }]);
});

test('a notification’s button is carried out once, a turn later; a message without one changes nothing', async () => {
  go('?t=self');
  const run = vi.fn();
  const stop = followWorkerAsks(run);
  for (const data of [{ type: 'ask', id: ASK }, { type: 'other', id: ASK, action: 'send' }, null]) tell(data);
  expect(location.search).toBe('?t=self');
  tell({ type: 'ask', id: ASK, action: `send:${TOKEN}` });
  // Directly after the message the address still holds the token; one turn later run has it and
  // the address keeps only the ask.
  expect(new URLSearchParams(location.search).get('at')).toBe(TOKEN);
  await turn();
  expect(run.mock.calls).toEqual([[{ askId: ASK, action: 'send', token: TOKEN }]]);
  expect(location.search).toBe(`?t=self&ask=${ASK}`);
  // Stopped before its turn came, this one is never run.
  tell({ type: 'ask', id: ASK, act: 'look' });
  stop();
  await turn();
  expect(run).toHaveBeenCalledOnce();
});
