import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type {
  CreateFlowStats,
  FlowRow,
  RunReplay,
  RunRow,
} from '#shared/service/admin/analytics/create-flows.ts';
import type { CreateFlowEvent } from '#shared/service/create-runs.ts';
import '../../../core/kit/look.css';
import { SysAdminCreateFlows } from './create-flows.tsx';

const DECKS: FlowRow = { flow: 'deck-ai', started: 1200, running: 0, completed: 700, completionRate: 0.58 };
const NEW: FlowRow = { flow: 'constructor', started: 3, running: 3, completed: 0, completionRate: null };
const STATS: CreateFlowStats = {
  window: { days: 30, since: '2026-03-01T00:00:00Z', until: '2026-03-30T12:00:00Z' },
  countries: [{ country: 'SE', count: 3 }],
  flows: [DECKS, NEW],
  entries: [],
  chatStages: [],
  chosen: {
    ...DECKS,
    failed: 20,
    medianMs: 90_000,
    steps: [{ step: 'questions', reached: 1200, leftHere: 480, failedHere: 20 }],
    doors: [{ entry: 'menu', mode: null, started: 1200 }],
    after: [],
    versions: {},
  },
};
const ROW: RunRow = {
  id: 'run-1',
  cs: 'ab12',
  flow: 'deck-ai',
  entry: 'menu',
  startedAt: '2026-03-30T10:00:00Z',
  endedAt: '2026-03-30T10:01:00Z',
  outcome: 'abandoned',
  leftAt: 'questions',
};
const EVENTS = Array.from({ length: 900 }, (_, index): CreateFlowEvent => {
  const at = Date.parse(ROW.startedAt) - 5000 + index * 1000;
  return { type: 'action', kind: 'attach', payload: { v: 1, step: null, bytes: index }, seq: index + 1, at };
});

let asked: string[] = [];

beforeEach(() => {
  asked = [];
  history.replaceState(null, '', '?tab=create-flows&days=7');
  vi.stubGlobal('fetch', async (address: string) => {
    const { pathname, search } = new URL(address, location.href);
    const name = pathname.split('/').at(-1)!;
    asked.push(name + search);
    const run = { ...ROW, sender: 'person', country: 'SE', version: '1' } as const;
    const isKnown = search === '?key=run-1' || search === '?key=ab12';
    const replay: RunReplay = isKnown ? { run, events: EVENTS } : { run: null, events: [] };
    return Response.json({ 'create-flows': STATS, runs: { runs: [ROW], total: 480 }, run: replay }[name]);
  });
});
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
  history.replaceState(null, '', location.pathname);
});

test('a run that was left is replayed from its step, and closing it leads back to its row', async () => {
  await render(<SysAdminCreateFlows />);
  await page.getByRole('button', { name: /480 left here/ }).click();
  const row = page.getByRole('button', { name: /Given up/ });
  await expect.element(page.getByText('These are the newest 1 of 480.')).toBeVisible();
  await row.click();
  expect(asked).toContain('runs?days=7&people=real&flow=deck-ai&step=questions');
  await expect.poll(() => location.search).toBe('?tab=create-flows&days=7&run=run-1');

  await expect.poll(() => document.querySelectorAll('.cf-events > li').length).toBe(900);
  const line = document.querySelectorAll<HTMLElement>('.cf-events button')[7]!;
  expect(line).toHaveTextContent('+2saction · attachbytes: 7');
  line.click();
  await expect.poll(() => document.querySelector('.cf-events pre')?.textContent).toContain('"bytes": 7');
  expect(document.querySelector('.cf-events button')).toHaveTextContent('+0saction · attachbytes: 0');

  await page.getByRole('button', { name: 'Close' }).click();
  expect(location.search).toBe('?tab=create-flows&days=7');
  await expect.element(row).toHaveFocus();
});

test('a run is found by an address that has its session; an unknown one is said to be so', async () => {
  await render(<SysAdminCreateFlows />);
  const field = page.getByRole('searchbox');
  await field.fill('https://lumivex.test/app/harbour?view=create&cs=ab12&step=ai-intake');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('An account')).toBeVisible();
  await expect.element(field).toHaveValue('ab12');
  await expect.element(field).toHaveFocus();

  await field.fill('   ');
  await userEvent.keyboard('{Enter}');
  expect(location.search).toContain('run=ab12');
  await field.fill('gone');
  await page.getByRole('button', { name: 'Find' }).click();
  await expect.element(page.getByText(/Nobody knows such a run/)).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(field).toHaveValue('');
});

test('a flow without an end has no rate, and the first flow needs no place in the address', async () => {
  await render(<SysAdminCreateFlows />);
  const other = page.getByRole('tab', { name: 'constructor 3 runs · — finish' });
  await other.click();
  await expect.poll(() => location.search).toContain('flow=constructor');
  await page.getByRole('tab', { name: /^Decks/ }).click();
  await expect.poll(() => location.search).toBe('?tab=create-flows&days=7');
});
