// What the staff do to the machines: it asks where it should, and says how it went.
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { SysAdminDeployment } from './deployment.tsx';
import { SysAdminInference } from './inference.tsx';

/**
 * Mounts the real sections in a browser, with `fetch` replaced by a table of answers and a record
 * of what was asked. Both are made anew before each test, and a test changes the table to say how
 * the server behaves, also halfway through. The clock of the intervals is stepped by hand, so half
 * a minute of waiting costs no real time.
 */
const DEPLOYMENT = { version: '1', services: [], uptimeMs: 0 };
const SERVER = { enabled: true, state: 'running', mode: 'production', forceCold: false };

let asked: string[];
/**
 * Functions rather than responses, because the body of a Response can be read only once and a
 * section may ask repeatedly.
 */
let answers: Record<string, () => Response>;

beforeEach(() => {
  asked = [];
  answers = {
    'GET deployment': () => Response.json(DEPLOYMENT),
    'POST deployment/restart': () => Response.json({}),
    'GET inference': () => Response.json(SERVER),
  };
  // `setTimeout` is left real, so whatever waits by it goes on while intervals and dates stand
  // still.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  vi.stubGlobal('fetch', async (address: string, { method = 'GET' }: RequestInit = {}) => {
    // Shortens the address to what the table is keyed by: a POST to
    // `/api/v1/sys-admin/inference/stop` becomes "POST inference/stop", and `/api/v1/health`
    // becomes "GET health".
    const name = `${method} ${address.replace(/^.*\/api\/v1\/(sys-admin\/)?/, '')}`;
    asked.push(name);
    const answer = answers[name];
    // A name without an answer fails as a lost connection does. The table starts without "GET
    // health", so a restarted server is down until a test adds it.
    if (!answer) throw new TypeError('Failed to fetch');
    return answer();
  });
});
afterEach(() => {
  // Unmounting comes first, so that the sections clear their intervals while the faked clock still
  // stands.
  cleanup();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const open = (screen: ReactNode) =>
  render(
    <>
      {screen}
      <NoticeHost />
    </>,
  );
/**
 * `exact` keeps "Restart" in the question apart from "Restart the server".
 */
const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
const countOf = (name: string): number => asked.filter((one) => one === name).length;

async function restart(): Promise<void> {
  await open(<SysAdminDeployment />);
  await press('Restart the server');
  await press('Restart');
}

test('a restarted server is asked until it is well, and then what is deployed is read anew', async () => {
  await restart();
  await expect.element(page.getByRole('button', { name: 'Restarting…' })).toBeVisible();
  await vi.advanceTimersByTimeAsync(3000);
  // One probe each at 1, 2 and 3 seconds, all failed; the deployment was read once, on opening.
  expect([countOf('GET health'), countOf('GET deployment')]).toEqual([3, 1]);
  answers['GET health'] = () => Response.json({});
  await vi.advanceTimersByTimeAsync(1000);
  await expect.element(page.getByRole('button', { name: 'Restart the server' })).toBeVisible();
  expect(countOf('GET deployment')).toBe(2);
  await vi.advanceTimersByTimeAsync(3000);
  // The fourth probe succeeded, and three more seconds bring no fifth.
  expect(countOf('GET health')).toBe(4);
});

test('a server that stays away is given up after half a minute', async () => {
  await restart();
  await expect.element(page.getByRole('button', { name: 'Restarting…' })).toBeVisible();
  // At exactly 30 seconds it still probes; the tick at 31 is the first beyond the limit.
  await vi.advanceTimersByTimeAsync(31_000);
  await expect.element(page.getByText(/did not come back within 30s/)).toBeVisible();
});

test('a refused restart says so, and nobody waits for it', async () => {
  answers['POST deployment/restart'] = () => new Response('', { status: 403 });
  await restart();
  await expect.element(page.getByText('POST restart → 403')).toBeVisible();
  await vi.advanceTimersByTimeAsync(2000);
  expect(countOf('GET health')).toBe(0);
});

test.each([
  ['running', true],
  ['pending', false],
])('stopping the server while it is %s goes on at once: %s', async (state, isAtOnce) => {
  answers['GET inference'] = () => Response.json({ ...SERVER, state });
  // A refusal leaves a text on screen that shows the request was really sent.
  answers['POST inference/stop'] = () => Response.json({ ok: false });
  await open(<SysAdminInference />);
  await press('Stop the server');
  if (!isAtOnce) {
    await expect.element(page.getByText(/it is “Starting”/)).toBeVisible();
    expect(countOf('POST inference/stop')).toBe(0);
    await press('Stop');
  }
  await expect.element(page.getByText('POST stop → 200')).toBeVisible();
});

test('a test that nobody can read has failed', async () => {
  answers['POST inference/test'] = () => new Response('<h1>Bad gateway</h1>', { status: 502 });
  await open(<SysAdminInference />);
  await press('Run a test');
  await expect.element(page.getByText('HTTP 502')).toBeVisible();
});
