// A run is stopped as it stands on the screen, and whoever did it hears what came of it.
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { StatusPill as JobPill } from './gen-queue.tsx';
import { GenRunDetailView } from './run-detail.tsx';
import { RoutingSplit } from './run-pieces.tsx';

/**
 * Drives the run view and its notices in a real browser with `fetch` replaced, so no request
 * leaves the page. Before each test the view is rendered afresh, and the stub records what was
 * asked and replies with whatever `answer` holds by then. The first test walks the whole path from
 * button to dialog to request to notice. The second throws that view away and renders two pieces
 * by themselves.
 */
const RUN = {
  generationId: 'gen/1',
  status: 'RUNNING',
  pagePath: 'ada/Plan/index.html',
  person: 'Ada',
  createdAt: '2026-12-01T10:00:00Z',
  runSec: 12,
  callCount: 5,
  localCount: 3,
  claudeCount: 4,
  fallbackCount: 0,
  costUsd: 0,
  calls: [],
};

let load: ReturnType<typeof vi.fn<() => Promise<void>>>;
let asked: string[];
/**
 * Read when the request is made, not when the view is rendered, so a test can set it after
 * `beforeEach` has run.
 */
let answer: () => Response;

beforeEach(async () => {
  load = vi.fn(async () => {});
  asked = [];
  vi.stubGlobal('fetch', async (address: string, { method }: RequestInit) => {
    asked.push(`${method} ${address.replace(/^.*\/sys-admin\//, '')}`);
    return answer();
  });
  await render(
    <>
      <GenRunDetailView run={RUN} load={load} />
      <NoticeHost />
    </>,
  );
  // Vitest runs a function returned from `beforeEach` after the test, so the stubbed `fetch` does
  // not leak into the next one.
  return () => {
    cleanup();
    vi.unstubAllGlobals();
  };
});

test.each([
  [() => Response.json({ killed: true, priorStatus: 'RUNNING' }), 'Job killed — marked CANCELLED.', 1],
  [() => Response.json({ killed: false }), 'Nothing to kill — job was already done.', 1],
  [() => new Response('x'.repeat(300), { status: 409 }), `Kill failed: HTTP 409 — ${'x'.repeat(160)}`, 0],
])('%s: %s', async (answered, words, loads) => {
  answer = answered;
  const kill = page.getByRole('button', { name: 'Kill job' });
  await kill.click();
  // The first press may only open the dialog; a request at this point would mean that nobody was
  // asked.
  expect(asked).toEqual([]);
  await page.getByRole('dialog').getByRole('button', { name: 'Kill job' }).click();
  await expect.element(page.getByText(words, { exact: true })).toBeVisible();
  // The slash in "gen/1" must arrive as %2F, or the id would be read as two parts of the path.
  expect(asked).toEqual(['POST analytics/gen-runs/gen%2F1/kill']);
  expect(load).toHaveBeenCalledTimes(loads);
  await expect.element(kill).not.toHaveAttribute('aria-busy');
});

test('a job that nobody has heard of is stale whatever it says, and no vendor has fewer calls than none', async () => {
  await cleanup();
  await render(
    <>
      <JobPill status="RUNNING" leaseExpired />
      <RoutingSplit {...RUN} />
    </>,
  );
  await expect.element(page.getByText('STALE')).toBeVisible();
  await expect.element(page.getByText('4 Claude')).toBeVisible();
  // 3 local and 4 Claude out of 5 calls would leave -2 for the others, which is held at 0 and so
  // gets no pill.
  await expect.element(page.getByText(/other/)).not.toBeInTheDocument();
});
