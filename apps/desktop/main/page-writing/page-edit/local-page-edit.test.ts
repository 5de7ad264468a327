import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CLOSE, MID, OPEN } from '#shared/page/patch/patch-reply.ts';
import { LocalDatasets } from '../../data/local-datasets.ts';
import { LocalApi } from '../../local-api/local-api.ts';
import { LocalStore } from '../../workspace/local-store.ts';
import { installPageWriting } from '../install-page-writing.ts';
import { LocalPageEdit } from './local-page-edit.ts';

let root: string;
let store: LocalStore;
let api: LocalApi;
let log: string[];
const PAGE = '<p>Doors open at seven.</p>\n<p>Come early.</p>\n';

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-edit-'));
  log = [];
  mkdirSync(join(root, 'Notes'));
  writeFileSync(join(root, 'Notes/a.html'), PAGE);
  store = new LocalStore(root, { moveToTrash: async () => {} });
  api = new LocalApi({
    store,
    identity: () => ({ user: null, cloudWorkspaces: [], localName: 'Here', seenAnnouncements: [] }),
    preloadPath: '',
    staticRoot: '',
    ...installPageWriting({ store, datasets: new LocalDatasets(store), log: (line) => log.push(line) }),
  });
});
afterEach(() => rmSync(root, { recursive: true }));

async function ask(method: string, path: string, body: object = {}, origin?: 'device') {
  const url = new URL(`http://app/api/v1${path}`);
  const answer = await api.handle({ method, url, origin, body: Buffer.from(JSON.stringify(body)) });
  return { status: answer.status, ...JSON.parse(String(answer.body)) };
}
const device = (step: string, body: object = {}) =>
  ask('POST', `/ai/page-edit-inline/device/${step}`, body, 'device');
const begin = (more: object = {}) =>
  device('begin', { pagePath: '~local/Notes/a.html', prompt: 'Later', ...more });
const stateOf = (id: string) => ask('GET', `/ai/page-edit-inline/${id}`);
const reply = [OPEN, 'seven', MID, 'eight', CLOSE].join('\n');
const save = ({ pagePath, content }: { pagePath: string; content: string }, jobId: string) =>
  ask('POST', `/files/${pagePath}`, { content, jobId }, 'device');
const file = () => readFileSync(join(root, 'Notes/a.html'), 'utf8');

test('an edit is begun, followed, written and done', async () => {
  const [job, second] = await Promise.all([begin(), begin({ pagePath: '~local/notes/A.HTML' })]);
  expect(second).toMatchObject({ status: 403, message: 'busy' });
  expect(job.user).toContain('Doors open at seven.');
  expect(await device(`${job.jobId}/progress`, { edits: 900, phase: 'x' })).toMatchObject({ running: true });
  expect(await stateOf(job.jobId)).toMatchObject({ status: 'running', phase: 'writing', edits: 500 });
  const made = await device(`${job.jobId}/finish`, { reply });
  expect(file()).toBe(PAGE);
  expect((await save(made.save, job.jobId)).status).toBe(200);
  expect(file()).toBe(PAGE.replace('seven', 'eight'));
  expect(await device(`${job.jobId}/done`, { saved: true })).toMatchObject({ ok: true });
  expect(await stateOf(job.jobId)).toMatchObject({ status: 'done', edits: 1 });
});

test('whoever saves meanwhile wins, and so does Stop', async () => {
  const first = await begin();
  const made = await device(`${first.jobId}/finish`, { reply });
  await ask('POST', '/files/~local/Notes/a.html', { content: 'mine' });
  expect((await save(made.save, first.jobId)).status).toBe(409);
  expect(await device(`${first.jobId}/done`, { saved: false })).toMatchObject({ ok: false });
  expect(await stateOf(first.jobId)).toMatchObject({ status: 'failed', error: 'not_saved' });

  writeFileSync(join(root, 'Notes/a.html'), PAGE);
  const second = await begin();
  const late = await device(`${second.jobId}/finish`, { reply });
  expect(await ask('POST', `/ai/page-edit-inline/${second.jobId}/stop`)).toMatchObject({ ok: true });
  await begin();
  expect(await save(late.save, second.jobId)).toMatchObject({ status: 409, message: 'stopped' });
  expect(await save(late.save, 'unknown')).toMatchObject({ status: 409 });
  expect(file()).toBe(PAGE);
  expect(await stateOf(second.jobId)).toMatchObject({ status: 'stopped' });
});

test.each([
  // Their first letter gives the page its ids.
  [
    'another line',
    '<p>Come early.</p>',
    '<p data-lumivex-ele-id="b">Come in good time.</p>',
    { status: 'done', edits: 1 },
  ],
  ['the same words', 'seven', 'nine', { status: 'failed', error: 'not_saved' }],
])(
  'where people write in the page at the same time, nothing that they write is lost: %s',
  async (_what, was, now, state) => {
    let isHeld = false;
    const betweenLetters = async <T>(_rel: string, write: () => Promise<T>) => {
      // The last letter came when the edit was ready.
      writeFileSync(join(root, 'Notes/a.html'), PAGE.replace(was, now));
      isHeld = true;
      return write().finally(() => (isHeld = false));
    };
    const write = vi.spyOn(store, 'write').mockImplementation(async function (this: LocalStore, ...page) {
      expect(isHeld).toBe(true);
      return LocalStore.prototype.write.apply(this, page);
    });
    const edits = new LocalPageEdit({ store, log() {}, betweenLetters });
    const { jobId } = await edits.begin({ pagePath: '~local/Notes/a.html', prompt: 'Later' });
    writeFileSync(join(root, 'Notes/a.html'), PAGE.replace(was, now.slice(0, -1)));
    expect(await edits.finish(jobId, { reply })).toEqual({ ended: true });
    expect(edits.state(jobId)).toMatchObject(state);
    const isDone = state.status === 'done';
    expect(write).toHaveBeenCalledTimes(isDone ? 1 : 0);
    expect(file()).toBe(PAGE.replace(was, now).replace(isDone ? 'seven' : '', isDone ? 'eight' : ''));
  },
);

test.each([
  ['page', 'Notes/a.html', 'b.html', 'Notes/b.html'],
  ['folder', 'Notes', 'Plans', 'Plans/a.html'],
])('a page is changed also when the %s gets another name meanwhile', async (_what, rel, name, now) => {
  const { jobId } = await begin();
  await store.rename(rel, name);
  const made = await device(`${jobId}/finish`, { reply });
  expect((await save(made.save, jobId)).status).toBe(200);
  expect(await device(`${jobId}/done`, { saved: true })).toMatchObject({ ok: true });
  expect(readFileSync(join(root, now), 'utf8')).toBe(PAGE.replace('seven', 'eight'));
});

test('a broken reply ends the job, and the page stays', async () => {
  const { jobId } = await begin();
  expect(await device(`${jobId}/finish`, { reply: 'Done!' })).toMatchObject({ ended: true });
  expect(await stateOf(jobId)).toMatchObject({ status: 'failed', error: 'unreadable' });
  expect(file()).toBe(PAGE);
  expect(await stateOf('nobody')).toMatchObject({ status: 'failed', error: 'gone' });
});

test.each([
  [{ pagePath: 'a.txt' }, 400, 'pagePath'],
  [{ pagePath: 'elsewhere/a.html' }, 403, undefined],
  [{ pagePath: '~local/none.html' }, 404, 'page'],
  [{ prompt: ' ' }, 400, 'prompt'],
  [{ suggestionId: 's' }, 404, 'suggestion'],
  [{ selection: { ids: ['gone'] } }, 400, 'failed'],
])('an edit that can’t begin: %j', async (more, status, message) => {
  expect(await begin(more)).toMatchObject({ status, ...(message && { message }) });
});

test('only the device drives an edit, and nothing reaches the cloud', async () => {
  expect((await ask('POST', '/ai/page-edit-inline/device/begin', {})).status).toBe(404);
  expect(await ask('POST', '/ai/page-edit-inline', {})).toMatchObject({ status: 403, code: 'private_mode' });
});
