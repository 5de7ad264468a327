/*
 * Runs both drivers from begin to finish against the real local job code and a temporary folder;
 * only the model is replaced, by a function that gives set replies. What a driver posts goes
 * through the call reader and the routes in the same process, without a network. The tests then
 * await `ended` and look at the job's state or the page's file. Every test depends on `beforeEach`
 * for its own folder, jobs and `post`.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ElementJobInput } from '#shared/page/making/element-job.ts';
import { CLOSE, MID, OPEN } from '#shared/page/patch/patch-reply.ts';
import { answerFrom, readCall } from '../../local-api/api-call.ts';
import { Listing } from '../../local-api/reading/listing.ts';
import { fileRoutes } from '../../local-api/routes/files.ts';
import { LocalElementCreate } from '../../page-writing/elements/local-element-create.ts';
import { LocalPageEdit } from '../../page-writing/page-edit/local-page-edit.ts';
import { LocalStore } from '../../workspace/local-store.ts';
import type { Generate, ModelAsk } from './driven-job.ts';
import { driveElementCreate, MEND_PROMPT } from './element-create.ts';
import { drivePageEdit } from './page-edit.ts';

const PAGE = '<p>Doors open at seven.</p>\n';
/**
 * The space and the slash make the save depend on encoding: the driver posts to
 * "/files/~local%2Fa%20page.html".
 */
const pagePath = '~local/a page.html';
let root: string;
let edits: LocalPageEdit;
let elements: LocalElementCreate;
let post: (path: string, body: object) => Promise<unknown>;

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-drive-'));
  writeFileSync(join(root, 'a page.html'), PAGE);
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  edits = new LocalPageEdit({ store, log() {} });
  elements = new LocalElementCreate({ store, log() {} });
  const listing = new Listing(store, { hasPagePictures: false });
  const files = fileRoutes({ store, listing, saveFence: (rel, id) => edits.saveFence(rel, id) });
  post = async (path, body) => {
    const url = new URL(`http://app/api/v1${path}`);
    const call = readCall({ method: 'POST', url, body: Buffer.from(JSON.stringify(body)), origin: 'device' });
    // The first route that answers wins. If none does, `String` gives "undefined", which
    // `JSON.parse` rejects, so `post` fails.
    const answer = (await answerFrom(files, call)) ?? (await edits.route(call)) ?? (await elements.route(call));
    return JSON.parse(String(answer?.body));
  };
});
afterEach(() => {
  // Without this the faked interval of the Stop test would stay in place for the tests after it.
  vi.useRealTimers();
  rmSync(root, { recursive: true });
});

/** Answers the asks one after the other, and keeps them. */
function model(...replies: string[]): { asks: ModelAsk[]; generate: Generate } {
  const asks: ModelAsk[] = [];
  // `push` gives the new length, so the first ask gets `replies[0]`. An ask beyond the list gets
  // an empty reply.
  return { asks, generate: async (ask) => replies[asks.push(ask) - 1] ?? '' };
}
const file = () => readFileSync(join(root, 'a page.html'), 'utf8');

test('a page is edited from the request to its file', async () => {
  const { asks, generate } = model([OPEN, 'seven', MID, 'eight', CLOSE].join('\n'));
  const { jobId, ended } = await drivePageEdit({ pagePath, prompt: 'Later' }, { post, generate });
  await ended;
  expect(asks[0]).toMatchObject({ prompt: 'page-edit/inline', user: expect.stringContaining(PAGE) });
  expect(file()).toBe(PAGE.replace('seven', 'eight'));
  expect(edits.state(jobId)).toMatchObject({ status: 'done', edits: 1 });
});

test('the model stops writing when the person presses Stop', async () => {
  // Only the interval is faked, so that the two-second report can be set off by hand while other
  // timers stay real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const begun = Promise.withResolvers<AbortSignal>();
  // This model never finishes by itself: `ended` can settle only if the abort reaches it. Its text
  // holds one whole block and the opening of a second, so the progress counts 1.
  const generate: Generate = ({ signal, onText }) =>
    new Promise((_, fail) => {
      onText?.([OPEN, 'a', MID, 'b', CLOSE, OPEN].join('\n'));
      signal.addEventListener('abort', () => fail(signal.reason));
      begun.resolve(signal);
    });
  const { jobId, ended } = await drivePageEdit({ pagePath, prompt: 'Later' }, { post, generate });
  // `writtenFor` sets its interval before it calls the model, so the timer exists once this
  // resolves.
  await begun.promise;
  vi.advanceTimersByTime(2000);
  await vi.waitFor(() => expect(edits.state(jobId)).toMatchObject({ status: 'running', edits: 1 }));
  edits.stop(jobId);
  // The next report learns that the job no longer runs, and aborts the model.
  vi.advanceTimersByTime(2000);
  await ended;
  expect(edits.state(jobId)).toMatchObject({ status: 'stopped' });
  // The whole block that was already written must not reach the file.
  expect(file()).toBe(PAGE);
});

test.each([
  ['what the engine says', Object.assign(new Error('full'), { code: 'too_large' }), 'too_large'],
  ['anything else', new TypeError('oops'), 'device'],
])('a model that fails ends the job with %s', async (_, error, code) => {
  const generate = () => Promise.reject(error);
  const { jobId, ended } = await drivePageEdit({ pagePath, prompt: 'Later' }, { post, generate });
  await ended;
  expect(edits.state(jobId)).toMatchObject({ status: 'failed', error: code });
});

test('the scripts of a written element are mended once', async () => {
  // Only the first script fails to parse, so the second must not be in the mend's ask.
  const written = '<section><script>let a = ;</script><script>let b = 1;</script><p>Run</p></section>';
  const { asks, generate } = model(written, '<script>let a = 1;</script>');
  const input = { pagePath, pendingId: 'lxp_123456', kind: 'simulation', description: 'Waves' };
  const { jobId, ended } = await driveElementCreate(input as ElementJobInput, { post, generate });
  await ended;
  expect(asks[1]).toMatchObject({ prompt: MEND_PROMPT });
  expect(asks[1]!.user).toMatch(/^<error>.+<\/error>\n<script>let a = ;<\/script>$/);
  expect(elements.state(jobId)).toMatchObject({
    status: 'done',
    outerHTML: expect.stringContaining('let a = 1;'),
  });
});
