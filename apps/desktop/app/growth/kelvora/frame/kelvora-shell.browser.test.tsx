// Who is let into the analysis console, and what everybody else sees.
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { clearLogLevelOverride, LOG_LEVEL_KEY } from '../../../core/log/logger.ts';
import { KelvoraShell } from './kelvora-shell.tsx';
import { kl } from './kl.ts';

// The tests look for a line written with console.debug, so the level has to be set before the
// first shell renders.
beforeAll(() => localStorage.setItem(LOG_LEVEL_KEY, 'debug'));
afterAll(clearLogLevelOverride);
// Every test puts its own fetch in place and some spy on the console or on setTimeout; none of
// that may reach the next one.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const text = () => document.body.textContent;

// Two answers with an error status and one request that fails outright: checkAccess turns all
// three into a no.
test.each<[string, () => Promise<Response>]>([
  ['refused', async () => new Response(null, { status: 404 })],
  ['broken', async () => new Response(null, { status: 503 })],
  ['out of reach', () => Promise.reject(new TypeError('Failed to fetch'))],
])('where the service is %s there is nothing, and it is asked once', async (_, answer) => {
  const ask = vi.fn(answer);
  vi.stubGlobal('fetch', ask);
  const told = vi.spyOn(console, 'debug');
  await render(<KelvoraShell path="/internal/kelvora" />);
  // The answer arrives after the first render, so the text is polled for. The page must not even
  // name the console, while the debug log does tell of the refusal.
  await expect.poll(text).toContain('This page does not exist.');
  expect(text()).not.toMatch(/kelvora/i);
  expect(ask).toHaveBeenCalledTimes(1);
  expect(told.mock.calls.flat().join(' ')).toContain('access refused by server');
});

test('whoever is let in gets the console; one that is gone by then changes nothing', async () => {
  // Holds the resolver of the latest request, so the test decides when each shell gets its answer.
  let open = (_: Response) => {};
  vi.stubGlobal('fetch', () => new Promise<Response>((resolve) => (open = resolve)));
  const told = vi.spyOn(console, 'debug');
  const first = await render(<KelvoraShell path="/internal/kelvora" />);
  expect(document.querySelector('[aria-busy]')).not.toBeNull();
  // The first shell is gone before its 404 arrives. That late answer must not be logged as a
  // refusal, which the last line checks.
  await first.unmount();
  open(new Response(null, { status: 404 }));
  await render(<KelvoraShell path="/internal/kelvora" />);
  // Plain text is enough to be let in: checkAccess takes the failure NOT_JSON for a yes, as it
  // shows that the service has answered.
  open(new Response('Welcome'));
  await expect.poll(() => document.querySelector('.kl-light-root')).not.toBeNull();
  expect(told.mock.calls.flat().join(' ')).not.toContain('access refused');
});

test('a reading may take minutes, and is never begun twice', async () => {
  // A 503 must come back as a failure after one request, since a retry would begin a second
  // reading.
  const ask = vi.fn(async () => new Response(null, { status: 503 }));
  vi.stubGlobal('fetch', ask);
  // The spy lets the timers run as usual and only notes their delays; the first one is compared
  // below.
  const wait = vi.spyOn(globalThis, 'setTimeout');
  // The slash in the id has to arrive as %2F, otherwise it would split the id into two parts of
  // the path.
  await expect(kl.interpret('a/b', 'x1')).rejects.toMatchObject({ status: 503 });
  // The mock is declared without parameters, so its calls are typed as empty; the cast makes the
  // address readable.
  const [address] = ask.mock.calls[0] as unknown as [string];
  expect(address).toBe('/api/v1/kelvora/companies/a%2Fb/experiments/x1/interpret');
  expect(ask).toHaveBeenCalledOnce();
  // What is left of three minutes once the request has begun.
  expect(wait.mock.calls[0]?.[1]).toBeGreaterThan(170_000);
});
