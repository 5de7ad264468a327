// Staff open a session by a link, by its row or by what they remember of it, and read in it what was sent and answered.
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { AiSessionDetail, AiSessionList, AiStep } from '#shared/service/admin/ai-sessions.ts';
import { SysAdminAgenticTest } from './agentic-test.tsx';
import { TracePreviewImg } from './preview-picture.tsx';
import { createSessionIn, readUrlState, writeUrlState } from './session-address.ts';
import { foundMediaOf, printed, stepStage, toolCallOf } from './step-facts.ts';
import { SessionTimeline } from './timeline.tsx';
import { Highlighted } from './timeline-pieces.tsx';

/**
 * The steps stand in the wrong order on purpose, so a test can tell that the first step is the one
 * with `seq` 1. A duration of 0 differs from a missing one: it is shown as '0ms'.
 */
const STEPS: AiStep[] = [
  { seq: 2, type: 'final-response', status: 'ok', output: { callId: 'A' }, durationMs: 0 },
  { seq: 1, type: 'generate', status: 'ok', input: 'A page about tides' },
];
const session = (id: string) => ({
  id,
  status: 'DONE',
  pagePath: `ada/${id}`,
  startedAt: '2026-12-01T10:00:00Z',
});

/**
 * What follows `/sessions` in each address: a query for the list, or a slash and an id for one
 * session.
 */
let asked: string[];

beforeEach(() => {
  asked = [];
  // `keep=1` and `#at` belong to nobody here; they show whether writing the address leaves other
  // parts alone.
  history.replaceState(null, '', '?keep=1#at');
  vi.stubGlobal('fetch', async (address: string) => {
    const path = address.replace(/^.*\/sessions/, '');
    asked.push(path);
    // Only the list has a `page` filter. Without one the empty text fits both ids, 'aaa' fits only
    // the first, and 'ccc' fits none.
    const filter = new URLSearchParams(path.slice(1)).get('page');
    const sessions = ['aaaaaa', 'bbbbbb'].filter((id) => id.includes(filter ?? '')).map(session);
    const list: AiSessionList = { sessions: sessions.map((one) => ({ ...one, person: 'Ada' })) };
    const detail: AiSessionDetail = { session: session(path.slice(1)), steps: STEPS };
    // Any id after a slash gets a session, also one that the list doesn't have, so opening by id
    // can be tested apart from finding.
    return Response.json(path.startsWith('/') ? detail : list);
  });
  return () => {
    cleanup();
    vi.unstubAllGlobals();
  };
});

// Five characters are too few, 65 are too many, and 'abcdeg' has a letter beyond f. The last row
// loses its outer spaces and keeps its capitals.
test.each([
  ['abcde', null],
  ['a'.repeat(65), null],
  ['abcdeg', null],
  [' 0f8FAD5B-d9cb-469f-a165-70867728950e ', '0f8FAD5B-d9cb-469f-a165-70867728950e'],
])('the address names %j', (text, id) => {
  history.replaceState(null, '', `?${new URLSearchParams({ sessionId: text, view: 'fullscreen' })}`);
  // `isFullScreen` is read by itself: it is true even where the id is refused.
  expect(readUrlState()).toEqual({ sessionId: id, isFullScreen: true });
});

test('the whole window needs a session, and the rest of the address stays', () => {
  const entries = history.length;
  writeUrlState('abcdef', true);
  expect(location.search + location.hash).toBe('?keep=1&sessionId=abcdef&view=fullscreen#at');
  writeUrlState(null, true);
  expect(location.search + location.hash).toBe('?keep=1#at');
  // The same number of entries means that the address was replaced, not added to, so Back doesn't
  // step through sessions.
  expect(history.length).toBe(entries);
});

// An id counts when it is the whole text or the `cs` part of a link. At the end of a page path it
// doesn't, since a page may simply be called that.
test.each([
  ['0f8fad5b', '0f8fad5b'],
  ['https://lx.test/app/?step=planning&cs=0f8fad5b#x', '0f8fad5b'],
  ['ada/0f8fad5b', null],
  ['ada/Plan', null],
])('%s names the create session %s', (filter, id) => {
  expect(createSessionIn(filter)).toBe(id);
});

test('what cards say of steps that lack something', () => {
  const request = { callId: 'A' };
  // The first request names the step and the others are only counted, so three requests give 'A
  // +2'. The input's own 'B' is passed over. Where no request has a `callId`, the one in the
  // output is used.
  expect(stepStage({ input: { requests: [request, {}, {}], callId: 'B' } })).toBe('A +2');
  expect(stepStage({ input: { requests: [request] } })).toBe('A');
  expect(stepStage({ input: { requests: [{}, {}] }, output: request })).toBe('A');
  expect(stepStage({ input: 'A' })).toBeUndefined();
  // Null is printed as a dash, while an empty text stays empty, so the two can be told apart.
  expect([printed(null), printed(''), printed({ a: 1 })]).toEqual(['—', '', '{\n  "a": 1\n}']);
  expect(toolCallOf({ seq: 1, type: 'tool-call' })).toMatchObject({ tool: 'tool', round: 0 });
  // The query is longer than the 60 letters that a card shows. The picture's `alt` keeps all 80.
  const query = 'x'.repeat(80);
  const found = foundMediaOf({ seq: 1, type: 'media-search', input: { query }, output: { url: '/a' } });
  expect(found).toMatchObject({
    picture: '/a',
    alt: query,
    shownQuery: `“${'x'.repeat(60)}”`,
    sourceText: 'unknown',
  });
});

test('a session opens from its row, at its first step, and by a part of its page', async () => {
  await page.viewport(1200, 800);
  await render(<SysAdminAgenticTest />);
  // Both sessions have a 'Step 1' button, and the last one belongs to 'bbbbbb', which the address
  // has to name afterwards.
  await page.getByRole('button', { name: 'Step 1' }).last().click();
  const first = page.getByText('#1 generate — ok');
  await expect.element(first).toBeVisible();
  expect(readUrlState().sessionId).toBe('bbbbbb');
  // The focus moves to the step that was opened, so the Enter that follows unfolds it without a
  // click.
  await expect.poll(() => document.activeElement?.textContent).toBe('#1 generate — ok');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('A page about tides')).toBeVisible();
  await expect.element(page.getByText('#2 final-response · A — ok · 0ms')).toBeVisible();

  const field = page.getByRole('textbox', { name: 'Page, or create session' });
  await field.fill('aaa');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => readUrlState().sessionId).toBe('aaaaaa');
  // Nothing is found: the open one stays.
  await field.fill('ccc');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('There are no sessions here.')).toBeVisible();
  expect(readUrlState().sessionId).toBe('aaaaaa');
  // Neither session in the list fits this text, but it reads as an id, so the session is asked for
  // directly.
  await field.fill('0f8fad5b');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => asked).toContain('/0f8fad5b');
});

test('words are found whatever their case, also behind letters that grow when they are made small', async () => {
  // Each 'İ' becomes two units in small letters, so 'plan' starts at 5 in the lowered text but at
  // 3 in the original. Cutting the original at 5 would mark 'AN p' instead of 'PLAN'.
  const { container } = await render(<Highlighted text="İİ PLAN plan" q="plan" />);
  expect([...container.querySelectorAll('mark')].map((mark) => mark.textContent)).toEqual(['PLAN', 'plan']);
  expect(container.textContent).toBe('İİ PLAN plan');
});

test('a search leaves the steps that have the words', async () => {
  await render(<SessionTimeline steps={STEPS} />);
  // Only the input of step 1 has the word. The capitals don't matter for finding it, and the mark
  // shows it as it was written.
  await page.getByRole('searchbox').fill('TIDES');
  await expect.element(page.getByText('In 1 of 2 steps')).toBeVisible();
  await page.getByText('#1 generate').click();
  await expect.element(page.getByRole('mark')).toHaveTextContent('tides');
});

test('a picture of a workspace that isn’t to be had says so', async () => {
  // Takes the place of the stub from `beforeEach` for this test alone, so that the picture's
  // request gets a 404.
  vi.stubGlobal('fetch', async () => new Response(null, { status: 404 }));
  await render(<TracePreviewImg src="/api/v1/media/raw/ada/a.png" alt="Quay" />);
  await expect.element(page.getByText('no preview')).toBeVisible();
});
