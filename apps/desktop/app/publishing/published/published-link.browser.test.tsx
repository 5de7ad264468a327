/*
 * Draws `usePublishedLink` and `useLiveUpdate` together in one small component and checks what
 * they show and which requests they send. The stubbed `fetch` answers nothing by itself: each
 * request lands in `asked`, in the order of sending, and waits until a test calls its `answer`.
 * That lets a test change the page, save or start an update while a request is still open. What
 * the hooks return is copied to `shown` and `update` at each render, so a test reads them after
 * `act` has settled.
 */
import { act, type ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PUBLISH_CHANGED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import type { PublishedLinkTarget } from '../../exports/published-link.ts';
import { type LiveUpdate, useLiveUpdate } from './use-live-update.ts';
import { usePublishedLink } from './use-published-link.ts';

const target = (file: string | null): PublishedLinkTarget => ({ workspaceId: 'w', folderId: 'f', file });
let root: Root;
let update: LiveUpdate;
let shown: string;
/**
 * Starts empty for each test, so the index of a request is its place within that test.
 */
let asked: { route: string; body: unknown; answer(body: object, status?: number): Promise<void> }[];

beforeEach(() => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  asked = [];
  vi.stubGlobal('fetch', (address: string, { method = 'GET', body }: RequestInit) => {
    const { promise, resolve } = Promise.withResolvers<Response>();
    // Cuts the address up to its last "folders": a status read of a.html becomes `GET
    // /f/publish/status?file=a.html`.
    const sent = { route: `${method} ${address.replace(/^.*folders/, '')}`, body: null as unknown };
    // The body is parsed asynchronously and filled in afterwards, so a test has to wait for it
    // instead of reading it at once.
    if (body) void new Response(body).json().then((json) => Object.assign(sent, { body: json }));
    const answer = (json: object, status = 200) =>
      act(async () => {
        resolve(Response.json(json, { status }));
        // Gives the code behind the request time to go on, so that state changes and follow-up
        // requests are there when `answer` ends.
        await new Promise((done) => setTimeout(done, 20));
      });
    asked.push(Object.assign(sent, { answer }));
    return promise;
  });
  root = createRoot(document.body.appendChild(document.createElement('div')));
});
afterEach(async () => {
  await act(async () => root.unmount());
  vi.unstubAllGlobals();
});

/**
 * `save` is "saving" unless a test says otherwise, which keeps the read after a save from
 * starting.
 */
function Sign({ file, save = 'saving' }: { file: string | null; save?: string }): ReactNode {
  const link = usePublishedLink(target(file), save);
  update = useLiveUpdate(target(file), link, async () => true);
  shown = link.state === 'live' ? `${link.url}${link.changed ? ' changed' : ''}` : link.state;
  return null;
}
const draw = (file: string | null, save?: string) =>
  act(async () => root.render(<Sign file={file} save={save} />));
const live = (url: string, changedSinceLive = false) => ({ status: 'PUBLISHED', url, changedSinceLive });

test('an answer about another page than the one shown now is dropped', async () => {
  await draw('a.html');
  await draw('b.html');
  await asked[0]!.answer(live('a'));
  // The first answer is about a.html, whose effect was cleaned up when b.html was drawn.
  expect(shown).toBe('unknown');
  await asked[1]!.answer(live('b'));
  expect(shown).toBe('b');
  await draw('a.html');
  // The link held now belongs to b.html, so a.html starts as unknown until its own read is
  // answered.
  expect(shown).toBe('unknown');
});

test('it is read again when something was published, and after each save; a failure changes nothing', async () => {
  await draw('a.html');
  await asked[0]!.answer(live('a'));
  sendWindowEvent(PUBLISH_CHANGED_EVENT);
  await asked[1]!.answer({}, 500);
  expect(shown).toBe('a');
  await draw('a.html', 'saved');
  // The target is the same, so this third read comes from the timer that "saved" starts, not from
  // a new page.
  await vi.waitFor(() => expect(asked).toHaveLength(3));
  await asked[2]!.answer(live('a', true));
  expect(shown).toBe('a changed');
});

test('the live page is updated once, as visibly as it was, and shows for half a second', async () => {
  await draw(null);
  await asked[0]!.answer({ ...live('a'), visibility: 'unlisted' });
  // With `file` null the target is a folder: `run` returns before it saves or asks anything.
  expect(update.canRun).toBe(false);
  await update.run();
  expect(asked).toHaveLength(1);
  await draw('a.html');
  await asked[1]!.answer({ ...live('a'), visibility: 'unlisted' });
  const start = performance.now();
  let done: Promise<unknown>;
  await act(async () => {
    // Both calls come before the next render. Only the first asks for the status, which makes
    // three requests with the reads of the folder and the page.
    done = Promise.all([update.run(), update.run()]);
  });
  expect([asked.length, update.updating]).toEqual([3, true]);
  await asked[2]!.answer({ ...live('a'), visibility: 'unlisted' });
  expect([asked.length, asked[3]!.route, update.updating]).toEqual([4, 'POST /f/publish/file', true]);
  await vi.waitFor(() => expect(asked[3]!.body).toEqual({ file: 'a.html', visibility: 'unlisted' }));
  await asked[3]!.answer({});
  await act(() => done);
  // The update has to show for 500 ms; the bound leaves 10 ms for timers that are slightly off.
  expect(performance.now() - start).toBeGreaterThan(490);
  // The fifth request is the link being read again after the update was announced.
  expect([asked.length, update.updating]).toEqual([5, false]);
});

test('what a colleague has taken off the web meanwhile isn’t put back by an update', async () => {
  await draw('a.html');
  await asked[0]!.answer(live('a', true));
  let done: Promise<unknown>;
  await act(async () => {
    done = update.run();
  });
  await asked[1]!.answer({ status: 'DRAFT', url: null });
  await act(() => done);
  // The first read, the check within the update and the read after the announcement: no POST among
  // them.
  expect(asked.map(({ route }) => route.replace(/\?.*/, ''))).toEqual(Array(3).fill('GET /f/publish/status'));
  await asked[2]!.answer({ status: 'DRAFT', url: null });
  expect(shown).toBe('not-published');
});
