// A change from the request to the page, with a service that answers as a test says.
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { InlineEditJobState } from '#shared/page/making/page-edit-job.ts';
import { SESSION_EXPIRED_EVENT } from '../../core/window-events.ts';
import { changedIds } from './changed-ids.ts';
import { createPageEdits, type PageEditHost, returnedRequest } from './edit-run.ts';
import { RESUME_KEY } from './resume-record.ts';
import { resumePageEdit, startPageEdit, stopPageEdit } from './start-edit.ts';

/**
 * Two marked elements, of which `AFTER` changes only the first, so comparing the texts gives
 * `['a']`, the same as the job's own list in `DONE`.
 */
const BEFORE = '<body><h1 data-lumivex-ele-id="a">Old</h1><p data-lumivex-ele-id="b">Stays</p></body>';
const AFTER = BEFORE.replace('Old', 'New');
const DONE: InlineEditJobState = { jobId: 'job-1', status: 'done', edits: 1, changed: ['a'] };

/**
 * `open` is what the window shows and `file` what the service has stored. They are kept apart so
 * that a test can let one run ahead of the other.
 */
let open = { filePath: 'ws/a.html', content: BEFORE };
let file = BEFORE;
/**
 * Answers to the reads of a job's state, in order; the last one is repeated for as long as the
 * polling goes on. A number is answered as that HTTP status.
 */
let states: (InlineEditJobState | number)[] = [];
/**
 * Answers to the POST requests in order, a stop included. Once the list is used up, an empty
 * object is answered.
 */
let begins: (object | number)[] = [];
const asked: { path: string; body: unknown }[] = [];
const sent = vi.fn();
const reload = vi.fn(async () => {
  open.content = file;
  return 'shown' as const;
});
const endHold = vi.fn();
const host: PageEditHost = {
  current: () => open,
  prepare: async () => file,
  readServer: async () => file,
  reloadFromServer: reload,
  sendToFrame: sent,
  // Each hold gets the same mock, so its number of calls tells how often saving was let go.
  holdSaving: () => endHold,
  keepStep: () => {},
  heldPath: () => open.filePath,
  slideOnStage: () => null,
  partNamed: () => null,
  bringsEdits: () => true,
};

beforeEach(() => {
  // Only the timers and the date are faked. Message channels stay real, and `pass` relies on them
  // to let answers be read while the clock stands still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  open = { filePath: 'ws/a.html', content: BEFORE };
  [file, states, begins] = [BEFORE, [], [{ jobId: 'job-1' }]];
  asked.length = 0;
  returnedRequest.set(null);
  sessionStorage.clear();
  vi.stubGlobal('fetch', async (target: string, { method, body }: RequestInit) => {
    // What remains is the part after the common path: `GET /job-1` for a state, `POST /job-1/stop`
    // for a stop, and `POST ` with nothing behind it for a beginning.
    const path = new URL(target, location.href).pathname.replace('/api/v1/ai/page-edit-inline', '');
    asked.push({ path: `${method} ${path}`, body: typeof body === 'string' ? JSON.parse(body) : undefined });
    const answer = method === 'GET' ? (states.length > 1 ? states.shift() : states[0]) : (begins.shift() ?? {});
    if (typeof answer === 'number') return Response.json({}, { status: answer });
    // An answer with a `message` goes out as a 400, which is how a test lets the service refuse an
    // edit.
    return Response.json(answer, { status: answer && 'message' in answer ? 400 : 200 });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

/** Answers are read in their own time, whatever the clock says. */
async function pass(ms: number): Promise<void> {
  // The clock moves in steps of 50 ms, with five real turns of the event loop before each one, so
  // a request sent in one step can be answered before the next timers are due.
  for (let gone = 0; gone < ms; gone += 50) {
    for (let turn = 0; turn < 5; turn++) {
      const { port1, port2 } = new MessageChannel();
      await new Promise((resolve) => {
        port1.onmessage = resolve;
        port2.postMessage(0);
      });
    }
    await vi.advanceTimersByTimeAsync(50);
  }
}

it('shows the edited file, glows what has changed twice, and then leaves the screen', async () => {
  // The first read fails with a 500, which must not end the polling. The second tells of the
  // lookup and lies within the 900 ms that are passed next.
  states = [500, { jobId: 'job-1', status: 'running', phase: 'looking_up' }, DONE];
  const edits = createPageEdits(host);
  const outcome = startPageEdit(edits, { prompt: 'Shorter' });
  await pass(900);
  expect(edits.shown.get()).toMatchObject({ scan: 'running', sawLookup: true });
  expect(sessionStorage.getItem(RESUME_KEY)).toContain('Shorter');
  // Only the stored file changes; the open page keeps the old text. `showEdited` therefore waits
  // its two seconds in vain and then reloads, which the 3000 ms leave room for.
  file = AFTER;
  await pass(3000);
  expect(reload).toHaveBeenCalledOnce();
  expect(await outcome).toEqual({ ok: true, pagePath: 'ws/a.html', before: BEFORE, after: AFTER });
  expect(endHold).toHaveBeenCalledOnce();
  await pass(1700);
  // The glows follow 700 and 1600 ms after landing, so 1700 ms cover both. They carry the same ids
  // and nonce.
  expect(sent.mock.calls).toEqual(Array(2).fill(['page-edit:landed', { ids: ['a'], nonce: 'job-1' }]));
  await pass(5000);
  expect([edits.shown.get(), sessionStorage.getItem(RESUME_KEY)]).toEqual([null, null]);
});

it('reloads nothing when the change has come by itself, and nothing that a quiet caller’s person has changed', async () => {
  states = [DONE];
  void startPageEdit(createPageEdits(host), { prompt: 'Shorter' });
  await pass(400);
  // Setting both at once plays a page that received the edit by itself: the wait ends early, and
  // the stored text equals the open one.
  file = open.content = AFTER;
  await pass(3000);
  file = BEFORE;
  void startPageEdit(createPageEdits(host), { prompt: 'Shorter', quiet: true });
  // The open text now differs from the one that the quiet run began with, so `showEdited` returns
  // before it compares the file.
  open.content = `${BEFORE}<p>typed</p>`;
  file = AFTER;
  begins = [{ jobId: 'job-2' }];
  await pass(3000);
  expect(reload).not.toHaveBeenCalled();
});

// A string stands for a refusal of the first request, an object for the state that the first read
// of a begun job gets.
it.each<[string, InlineEditJobState | string]>([
  ['fails', { jobId: 'job-1', status: 'failed', error: 'not_saved' }],
  ['is stopped', { jobId: 'job-1', status: 'stopped' }],
  ['is refused', 'busy'],
])('gives the request back when the change %s', async (_, end) => {
  if (typeof end === 'string') begins = [{ message: end }];
  else states = [end];
  const edits = createPageEdits(host);
  const outcome = startPageEdit(edits, { prompt: 'Shorter' });
  await pass(400);
  expect(await outcome).toEqual({ ok: false });
  expect(returnedRequest.get()).toEqual({ pagePath: 'ws/a.html', prompt: 'Shorter' });
  // The failed or stopped state is still on screen at 400 ms: a failure that isn't quiet isn't
  // cleared by the polling, and a stopped edit stays for `LANDED_HOLD_MS`.
  expect(edits.shown.get()?.view).toMatchObject(typeof end === 'string' ? { error: end } : end);
  expect(sessionStorage.getItem(RESUME_KEY)).toBe(null);
});

it('goes on with the change that runs when another one is asked for, which waits', async () => {
  states = [{ jobId: 'job-1', status: 'running', phase: 'writing' }];
  const edits = createPageEdits(host);
  const first = startPageEdit(edits, { prompt: 'Shorter' });
  await pass(400);
  // The second request is turned down at once and given back to the bar, while the first one keeps
  // its hold on saving and its polling.
  expect(await startPageEdit(edits, { prompt: 'In French' })).toEqual({ ok: false });
  expect(returnedRequest.get()).toEqual({ pagePath: 'ws/a.html', prompt: 'In French' });
  expect(endHold).not.toHaveBeenCalled();
  [file, states] = [AFTER, [DONE]];
  await pass(3000);
  expect(await first).toMatchObject({ ok: true, after: AFTER });
});

it('asks for one slide when a deck is too long', async () => {
  begins = [{ message: 'too_large' }, { jobId: 'job-1' }];
  states = [{ jobId: 'job-1', status: 'running', phase: 'writing' }];
  const edits = createPageEdits({ ...host, slideOnStage: () => ({ slide: 3 }) });
  void startPageEdit(edits, { prompt: 'Shorter' });
  await pass(400);
  // Index 1 is the second attempt at beginning: polling needs a job id, and the refused first
  // attempt gave none, so no read can lie between them.
  expect(asked[1]!.body).toMatchObject({ scope: { slide: 3 } });
  expect(edits.shown.get()?.slide).toBe(3);
});

it('asks for the part that the request names when the page is too long', async () => {
  begins = [{ message: 'too_large' }, { jobId: 'job-1' }];
  states = [{ jobId: 'job-1', status: 'running', phase: 'writing' }];
  const prepare = vi.fn(async () => file);
  const edits = createPageEdits({ ...host, prepare, partNamed: () => 'a' });
  void startPageEdit(edits, { prompt: 'Shorten the title' });
  await pass(400);
  expect(asked[1]!.body).toMatchObject({ selection: { ids: ['a'] } });
  // The page is prepared again with the id of the named element, so that the text of the file has
  // that element's id in it.
  expect(prepare.mock.lastCall).toEqual([['a']]);
});

it('carries a note to whoever shows it', async () => {
  states = [{ jobId: 'job-1', status: 'done', edits: 0, changed: [], note: 'Which heading?' }];
  const edits = createPageEdits(host);
  const outcome = startPageEdit(edits, { prompt: 'Shorter', callerShowsNote: true });
  await pass(400);
  // The outcome carries the note because `land` settles the run before the card goes. With
  // `callerShowsNote` the hold is 0, so the card is gone within the same 400 ms.
  expect(await outcome).toEqual({ ok: false, note: 'Which heading?' });
  expect(edits.shown.get()).toBe(null);
});

it('stops a job whose name came too late, and follows one on after a reload', async () => {
  states = [{ jobId: 'job-1', status: 'running', phase: 'writing' }];
  const edits = createPageEdits(host);
  void startPageEdit(edits, { prompt: 'Shorter' });
  // The stop comes in the same turn as the start, before any answer could bring the job id. The
  // job must then not be polled, though its id still arrives.
  stopPageEdit(edits);
  await pass(400);
  expect(asked.map(({ path }) => path)).not.toContain('GET /job-1');
  begins = [{ jobId: 'job-1' }];
  void startPageEdit(edits, { prompt: 'Shorter' });
  await pass(100);

  // A new set of edits over the same `sessionStorage` plays the reload: the state in memory is
  // gone, and the record alone leads back to the job.
  const reloaded = createPageEdits(host);
  resumePageEdit(reloaded, 'ws/other.html');
  expect(reloaded.shown.get()).toBe(null);
  resumePageEdit(reloaded, 'ws/a.html');
  states = [{ jobId: 'job-1', status: 'failed', error: 'gone' }];
  await pass(400);
  expect(reloaded.shown.get()?.view).toMatchObject({ error: 'gone' });
});

it.each(['loaded anew', 'left for another one'])(
  'gives a request back that the service hasn’t taken when its page is %s',
  async (how) => {
    // `prepare` never answers, so the edit gets no further than its record and no job exists that
    // could be followed.
    const edits = createPageEdits({ ...host, prepare: () => new Promise(() => {}), heldPath: () => null });
    void startPageEdit(edits, { prompt: 'Shorter' });
    if (how !== 'loaded anew') resumePageEdit(edits, 'ws/b.html');
    const then = how === 'loaded anew' ? createPageEdits(host) : edits;
    resumePageEdit(then, 'ws/a.html');
    expect(returnedRequest.get()).toEqual({ pagePath: 'ws/a.html', prompt: 'Shorter' });
    expect([then.shown.get(), sessionStorage.getItem(RESUME_KEY)]).toEqual([null, null]);
  },
);

it('has a request again on its page also when another page was changed in between', async () => {
  states = [{ jobId: 'job-1', status: 'running', phase: 'writing' }];
  const edits = createPageEdits({ ...host, heldPath: () => null });
  void startPageEdit(edits, { prompt: 'Shorter' });
  await pass(100);
  // The person goes to another page while the first job runs, and begins a second edit there. The
  // first one has to survive in its record.
  open = { filePath: 'ws/b.html', content: BEFORE };
  resumePageEdit(edits, 'ws/b.html');
  begins = [{ jobId: 'job-2' }];
  void startPageEdit(edits, { prompt: 'In French' });
  await pass(100);
  open = { filePath: 'ws/a.html', content: BEFORE };
  resumePageEdit(edits, 'ws/a.html');
  expect(edits.shown.get()).toMatchObject({ pagePath: 'ws/a.html', prompt: 'Shorter' });
  // The stub gives this state for whichever job is asked about; the page that is open decides
  // whose failure is shown.
  states = [{ jobId: 'job-1', status: 'failed', error: 'not_saved' }];
  await pass(900);
  expect(returnedRequest.get()).toEqual({ pagePath: 'ws/a.html', prompt: 'Shorter' });
  // Giving up the edit of one page forgets the record of that page alone, so the second job can
  // still be found.
  expect(sessionStorage.getItem(RESUME_KEY)).toContain('job-2');
});

it('asks for a new sign-in once when the session ends, and lets go of the page when a stop is refused', async () => {
  const ended = vi.fn();
  window.addEventListener(SESSION_EXPIRED_EVENT, ended);
  states = [401, 401, 401];
  const edits = createPageEdits(host);
  const outcome = startPageEdit(edits, { prompt: 'Shorter' });
  await pass(2000);
  expect(ended).toHaveBeenCalledOnce();
  // Reads that fail leave the edit as it is; it would go on after a new sign-in.
  expect(edits.shown.get()?.scan).toBe('running');
  // The stop itself is refused with a 401. Even so, saving must go on and the request must come
  // back.
  begins = [401];
  stopPageEdit(edits);
  await pass(100);
  expect(endHold).toHaveBeenCalledOnce();
  expect([await outcome, returnedRequest.get()?.prompt]).toEqual([{ ok: false }, 'Shorter']);
  // The stop goes out again.
  const stops = () => asked.filter(({ path }) => path === 'POST /job-1/stop').length;
  // The list of answers is used up by now, so the second stop gets an empty object with status 200
  // and isn't sent a third time.
  await pass(2500);
  expect(stops()).toBe(2);
  window.removeEventListener(SESSION_EXPIRED_EVENT, ended);
});

it('names the innermost elements that have changed, and new ones by their top', () => {
  const id = (name: string, content: string) => `<div data-lumivex-ele-id="${name}">${content}</div>`;
  // The id `a` occurs twice, and the first element with it counts. Its line break collapses to one
  // space and `b` is only a placeholder within it, so `a` is unchanged. `inner` is left out
  // because `new` above it is new as well.
  const before = `<body>${id('a', `One ${id('b', 'two')}`)}${id('a', 'second of that name')}</body>`;
  const after = `<body>${id('a', `One\n ${id('b', 'three')}`)}${id('new', id('inner', 'x'))}</body>`;
  expect(changedIds(before, after)).toEqual(['b', 'new']);
});

it('tells of its end where the page is now, when that was renamed meanwhile', async () => {
  states = [{ jobId: 'job-1', status: 'failed', error: 'not_saved' }];
  const edits = createPageEdits(host);
  void startPageEdit(edits, { prompt: 'Shorter' });
  await pass(100);
  // The same page gets another path before the first read at 300 ms. `heldPath` follows it, which
  // lets the edit be recognised as belonging to the renamed page.
  open.filePath = 'ws/b.html';
  resumePageEdit(edits, 'ws/b.html');
  await pass(900);
  expect(edits.shown.get()).toMatchObject({ pagePath: 'ws/b.html', view: { error: 'not_saved' } });
  expect(returnedRequest.get()).toEqual({ pagePath: 'ws/b.html', prompt: 'Shorter' });
});
