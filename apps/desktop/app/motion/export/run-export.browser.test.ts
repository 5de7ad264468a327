/*
 * Runs the export, the poster and the sheet's title against a fetch that hands out prepared
 * answers. Each test queues its answers in the order in which the code will ask, and `asked`
 * records method and path of every request. Polling gets a pause that settles at once, so a job of
 * several readings ends without waiting. The kept record is looked at through keptExport, as a
 * reopened sheet would find it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { readPoster } from './poster.ts';
import { keptExport, runExport } from './run-export.ts';
import { sheetTitle } from './use-export-video.tsx';

const PATH = 'harbour/Heart/index.html';
let answers: (() => Response)[];
let asked: string[];

beforeEach(() => {
  localStorage.clear();
  answers = [];
  asked = [];
  vi.stubGlobal('fetch', async (address: string, { method = 'GET' }: RequestInit = {}) => {
    asked.push(`${method} ${new URL(address, location.href).pathname.replace('/api/v1', '')}`);
    // Asked before each new job, so it is answered here and the queue can begin with the answer to
    // the export itself.
    if (address.endsWith('/revoice')) return Response.json({ revoiced: [] });
    // An empty queue answers 500, which while polling counts as a lost reading.
    return answers.shift()?.() ?? Response.json({}, { status: 500 });
  });
});
afterEach(() => vi.unstubAllGlobals());

const json = (body: object, status = 200, headers = {}) => {
  answers.push(() => Response.json(body, { status, headers }));
};
const soon = { pause: async () => {} };

test('a job is followed to its end, and found again as long as it has none', async () => {
  json({ id: 'job-one' });
  json({ state: 'running', phase: 'frames', done: 1, total: 2 });
  let readings = 0;
  // isCancelled is asked before each reading: false the first time, true the second, so exactly
  // one reading is heard.
  const left = await runExport(PATH, 'short', 'on', { ...soon, isCancelled: () => readings++ > 0 });
  expect(left.view.stage).toBe('running');
  expect(keptExport(PATH)).toEqual({ id: 'job-one', shape: 'short', captions: 'on' });

  // The lost answer changes nothing, and the end has to be told twice before it counts. That makes
  // three answers for this run.
  json({}, 500);
  for (let time = 0; time < 2; time++) json({ state: 'done', downloadUrl: '/there', bytes: 7 });
  const { view } = await runExport(PATH, 'short', 'on', { ...soon, resumeId: 'job-one' });
  expect(view).toMatchObject({ stage: 'done', downloadUrl: '/there', bytes: 7 });
  expect(keptExport(PATH)).toBeNull();
  // The film says what is written now.
  expect(asked.filter((one) => one.startsWith('POST'))).toEqual([
    'POST /motion/revoice',
    'POST /motion/exports',
  ]);
});

test('an older job that ends leaves the record of the newer one', async () => {
  json({ id: 'newer' });
  // Called off before the first reading, this run leaves its record and uses up one answer.
  await runExport(PATH, 'landscape', 'off', { ...soon, isCancelled: () => true });
  // A 404 is read as a failed job, and that end too must come twice.
  for (let time = 0; time < 2; time++) json({}, 404);
  const { view } = await runExport(PATH, 'landscape', 'off', { ...soon, resumeId: 'older' });
  expect(view).toMatchObject({ stage: 'failed', code: 'not_found' });
  expect(keptExport(PATH)?.id).toBe('newer');
});

test.each([
  [{}, 429, 'export_daily_cap'],
  [{}, 503, 'export_unavailable'],
  [{ code: 'export_too_long' }, 503, 'export_too_long'],
  [{}, 200, 'render_failed'],
])('the start is refused with %j and %i', async (body, status, code) => {
  // A code in the body wins over the status. Status 200 with neither a file nor an id is a failure
  // without a reason, hence render_failed. One answer is enough, as a refused start counts
  // immediately.
  json(body, status);
  const { view, id } = await runExport(PATH, 'landscape', 'off', soon);
  expect([view.stage, view.code, id]).toEqual(['failed', code, null]);
});

test('a file that is there already is ready at once', async () => {
  json({ state: 'done', file: { bytes: 5, downloadUrl: '/ready' } });
  const { view, id } = await runExport(PATH, 'landscape', 'off', soon);
  // There is no job to follow, so there is no id and nothing is kept.
  expect([view.stage, view.downloadUrl, id, keptExport(PATH)]).toEqual(['done', '/ready', null, null]);
});

test('a still that is being drawn is asked for again, a refused one is not', async () => {
  const waits: number[] = [];
  const pause = async (ms: number) => void waits.push(ms);
  json({}, 503, { 'Retry-After': '90' });
  json({});
  expect(await readPoster(PATH, 'portrait', new AbortController().signal, pause)).toBeInstanceOf(Blob);
  // The 90 s asked for are cut to 30, and less than 700 ms of random time comes on top.
  expect(waits[0]).toBeGreaterThanOrEqual(30_000);
  expect(waits[0]).toBeLessThan(30_701);
  json({}, 503);
  expect(await readPoster(PATH, 'landscape', new AbortController().signal, pause)).toBeNull();
  // Two for the portrait still, and one for the landscape one, whose 503 names no time to come
  // back.
  expect(asked).toHaveLength(3);
});

test.each([
  ['my-first_video.html', 'my first video'],
  ['Lungs', 'Lungs'],
  ['', 'cell map'],
])('the sheet is called after "%s"', (title, name) => {
  // A title that is a file name loses its ending, dashes and underscores; an empty one is taken
  // from the path.
  expect(sheetTitle('ws/lessons/cell-map.htm', title)).toBe(name);
});
