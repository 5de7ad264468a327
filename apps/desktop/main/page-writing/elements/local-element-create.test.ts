/*
 * Drives element jobs through their routes, from begin over finish to the state the editor reads,
 * against a real store and real datasets in a temporary folder. A fresh folder, store and log
 * stand ready before each test, and the helpers send their calls to whichever instance the shared
 * variable holds, so a test can put in another one halfway. The cases cover refusals, jobs that
 * begin at once, the one round of mending, and what becomes of a form's dataset when its job is
 * stopped, its page renamed or its wiring fails.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, test } from 'vitest';
import type {
  ElementBeginAnswer,
  ElementFinishBody,
  ElementJobState,
} from '#shared/page/making/element-job.ts';
import { LocalDatasets } from '../../data/local-datasets.ts';
import { LocalHttpError } from '../../local-api/answers.ts';
import { readCall } from '../../local-api/api-call.ts';
import { LocalStore } from '../../workspace/local-store.ts';
import { elementJobState } from './job-state.ts';
import { type ElementDatasets, LocalElementCreate } from './local-element-create.ts';

let root: string;
let store: LocalStore;
let datasets: LocalDatasets;
let elements: LocalElementCreate;
let logged: string[];
let now: number;

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-elements-'));
  // begin looks the page up on disk and answers 404 without it, so a real file has to be there.
  writeFileSync(join(root, 'Plan.html'), '<p>Plan</p>');
  store = new LocalStore(root, { moveToTrash: async () => {} });
  datasets = new LocalDatasets(store);
  logged = [];
  now = 1000;
  // Comes last, since create reads the store set above.
  elements = create(datasets);
});
afterEach(() => rmSync(root, { recursive: true }));

/**
 * The clock and the log are read through closures, so an instance sees the values that stand at
 * the time of the call.
 */
function create(own?: ElementDatasets): LocalElementCreate {
  return new LocalElementCreate({ store, datasets: own, log: (line) => logged.push(line), now: () => now });
}

const ASK = { pagePath: '~local/Plan.html', pendingId: 'lxp_abc123', kind: 'table', description: 'Boats' };

/**
 * Gives status 0 when route returns null, which means the call isn't answered here. A
 * LocalHttpError becomes its status and message; other errors fail the test.
 */
async function ask(method: string, path: string, body: object = {}): Promise<[status: number, body: unknown]> {
  const url = new URL(`http://app/api/v1/ai/element-create${path}`);
  try {
    const answer = await elements.route(readCall({ method, url, body: Buffer.from(JSON.stringify(body)) }));
    return [answer?.status ?? 0, answer && JSON.parse(String(answer.body))];
  } catch (error) {
    if (error instanceof LocalHttpError) return [error.status, error.message];
    throw error;
  }
}
const begin = async (more: object = {}) =>
  ((await ask('POST', '/device/begin', { ...ASK, ...more }))[1] as ElementBeginAnswer).jobId;
const finish = async (id: string, body: ElementFinishBody) =>
  (await ask('POST', `/device/${id}/finish`, body))[1];
const stateOf = async (id: string) => (await ask('GET', `/${id}`))[1] as ElementJobState;

const TABLE = '{"columns": ["Boat"], "rows": [["Ada"]]}';
const FORM = '{"title": "Trip", "fields": [{"label": "Name", "type": "text"}], "submit": ""}';

test('a job runs until its element is there', async () => {
  const id = await begin();
  expect(await stateOf(id)).toEqual({ jobId: id, status: 'running', label: 'building', startedAt: 1000 });
  expect(await ask('POST', `/device/${id}/progress`)).toEqual([201, { running: true }]);
  expect(await finish(id, { reply: `Here: ${TABLE}` })).toEqual({ done: true });
  expect(await stateOf(id)).toMatchObject({ status: 'done', outerHTML: expect.stringContaining('Ada') });
  // The first finish ended the job, so a late second one changes nothing and is no error.
  expect(await finish(id, { reply: TABLE })).toEqual({ running: false });
  // The log may hold lengths and ids, but neither the description nor words from the reply.
  expect(logged.join('\n')).not.toMatch(/Ada|Boat/);
});

// A job for ASK is running when each row begins its own. The first row differs only in the case of
// the file name and still meets the same key. The last two name another placeholder or page, so it
// isn't the running job that refuses them.
it.each<[string, object, number, string]>([
  ['one that runs there already', { pagePath: '~local/PLAN.html' }, 403, 'busy'],
  ['a page elsewhere', { pagePath: 'team/Plan.html' }, 403, 'not a local page'],
  ['a hidden page', { pagePath: '~local/.git/a.html' }, 400, 'pagePath'],
  ['a kind that is made elsewhere', { kind: 'video', pendingId: 'lxp_other1' }, 400, 'kind'],
  ['a page that isn’t there', { pagePath: '~local/None.html' }, 404, 'page'],
])('no job begins for %s', async (_, more, status, message) => {
  await begin();
  expect(await ask('POST', '/device/begin', { ...ASK, ...more })).toEqual([status, message]);
});

test('of two that begin at once one runs, and beside it one for another place', async () => {
  // All three pass the first busy check before any page has been looked up. The second check,
  // after the lookup, lets just one of the equal two through. Which one that is doesn't matter,
  // hence the sort.
  const all = await Promise.all(
    [{}, {}, { pendingId: 'lxp_other1' }].map((more) => ask('POST', '/device/begin', { ...ASK, ...more })),
  );
  expect(all.map(([status]) => status).sort()).toEqual([201, 201, 403]);
});

// A 0 stands for a call left to others. Under device an unknown path is a 404 instead, and 36
// zeros have the form of a job id but belong to no job.
it.each([
  ['POST', '', 403],
  ['GET', '', 0],
  ['GET', '/sources', 0],
  ['GET', '/device/begin', 404],
  ['POST', '/device/x/finish/now', 404],
  ['POST', '/device', 404],
  ['GET', `/${'0'.repeat(36)}`, 404],
  ['POST', '/x/y', 0],
])('%s %s answers %i', async (method, path, status) => {
  expect((await ask(method, path))[0]).toBe(status);
});

test('broken scripts go back once', async () => {
  const markup = (code: string) => `<section><script>${code}</script><p>Waves</p></section>`;
  // Two broken scripts, so the answer asks for two to be mended.
  const reply = markup('let a = ;') + markup('let b = ;');
  const id = await begin({ kind: 'simulation' });
  expect(await finish(id, { reply })).toEqual({ mend: [expect.any(String), expect.any(String)] });
  expect(await stateOf(id)).toMatchObject({ status: 'running', label: 'checking' });
  // One script comes back for two broken ones. That ends the job, and there is no second round of
  // mending.
  expect(await finish(id, { reply, fix: '<script>let a = 1;</script>' })).toEqual({ failed: 'failed' });
  expect(await stateOf(id)).toEqual({ jobId: id, status: 'failed', error: 'failed' });

  const next = await begin({ kind: 'simulation' });
  expect(await finish(next, { reply, fix: '<script>let a = 1;</script><script>let b</script>' })).toEqual({
    done: true,
  });
  expect(await stateOf(next)).toMatchObject({
    outerHTML: expect.stringMatching(/^<section data-lx-stage data-lx-object/),
  });
});

// cut is a known code and is kept. The text in the last row isn't one, so it is replaced by device
// and reaches neither answer nor state.
it.each<[string, ElementFinishBody, string]>([
  ['has no element', { reply: 'Sorry.' }, 'empty'],
  ['never came', { error: 'cut' }, 'cut'],
  ['never came, for reasons unknown', { error: '<oops>' }, 'device'],
])('a reply that %s ends the job', async (_, body, code) => {
  const id = await begin();
  expect(await finish(id, body)).toEqual({ failed: code });
  expect(await stateOf(id)).toEqual({ jobId: id, status: 'failed', error: code });
  // A failed job no longer holds its placeholder, so the same one can be asked for again.
  expect(await begin()).toEqual(expect.any(String));
});

test('a written element asks no other host than the person has named', async () => {
  // The same reply fails or lands by the description alone: ASK's says only Boats, the second one
  // names the image's host.
  const reply = '<section><svg><image href="https://boats.example/a.png"/></svg></section>';
  expect(await finish(await begin({ kind: 'simulation' }), { reply })).toEqual({ failed: 'failed' });
  const description = 'A boat on waves, from https://boats.example/a.png';
  expect(await finish(await begin({ kind: 'simulation', description }), { reply })).toEqual({ done: true });
});

test('a form gets a place for its answers, which goes when the job is stopped meanwhile', async () => {
  const id = await begin({ kind: 'form' });
  expect(await finish(id, { reply: FORM })).toEqual({ done: true });
  expect(await stateOf(id)).toMatchObject({
    usesRuntime: true,
    outerHTML: expect.stringContaining('writeKey'),
  });
  expect(await datasets.forPage('Plan.html')).toMatchObject([{ name: 'Trip — responses' }]);

  // Stops the job right after the dataset has been made, the moment at which it could be left
  // behind. The id is declared further down, which works because wire runs only once finish is
  // called.
  const stopping: ElementDatasets = {
    dropDatasets: (ids) => datasets.dropDatasets(ids),
    async wire(...wanted) {
      const wired = await datasets.wire(...wanted);
      elements.stop(stopped);
      return wired;
    },
  };
  elements = create(stopping);
  const stopped = await begin({ kind: 'form' });
  expect(await finish(stopped, { reply: FORM })).toEqual({ running: false });
  expect(await stateOf(stopped)).toEqual({ jobId: stopped, status: 'stopped' });
  // The one left belongs to the first form. That of the stopped job has been dropped.
  expect(await datasets.forPage('Plan.html')).toHaveLength(1);
});

test('a form keeps its answers with its page, which gets another name while it is made', async () => {
  const id = await begin({ kind: 'form' });
  // The rename comes between begin and finish, so the dataset must be tied to the path as it is at
  // the finish.
  await store.rename('Plan.html', 'Trip.html');
  expect(await finish(id, { reply: FORM })).toEqual({ done: true });
  expect(await datasets.forPage('Trip.html')).toHaveLength(1);
});

test('a form without a place for its answers lands all the same', async () => {
  const fail = () => Promise.reject(new Error('disk full'));
  // Without datasets nothing is tried or logged. With the failing ones the wiring is tried, fails
  // and leaves its line in the log, and the quiz lands both times.
  for (const own of [undefined, { wire: fail, dropDatasets: fail }]) {
    elements = create(own);
    const id = await begin({ kind: 'quiz' });
    const reply = '{"questions": [{"prompt": "1 + 1?", "choices": ["2", "3"], "answer": "2"}]}';
    expect(await finish(id, { reply })).toEqual({ done: true });
    expect(await stateOf(id)).not.toHaveProperty('usesRuntime');
  }
  expect(logged.join()).toContain('capture not wired: disk full');
});

it.each([
  [{ status: 'QUEUED' }, { status: 'queued', label: 'waiting' }],
  [{ resultRef: { progress: { label: 'CHECK 12' } } }, { status: 'running', label: 'starting' }],
  [
    { status: 'COMPLETED', resultRef: null },
    { status: 'failed', error: 'empty' },
  ],
  [
    { status: 'FAILED', lastError: 'element_busy: try later' },
    { status: 'failed', error: 'busy' },
  ],
  [{ status: 'FAILED' }, { status: 'failed', error: 'failed' }],
])('the state of %j is %j', (job, state) => {
  // The row's own values come last and win over these defaults. With createdAt at 0 no startedAt
  // is expected.
  const row = { status: 'RUNNING', createdAt: 0, resultRef: null, lastError: null, ...job };
  expect(elementJobState('a', row as Parameters<typeof elementJobState>[1])).toEqual({ jobId: 'a', ...state });
});
