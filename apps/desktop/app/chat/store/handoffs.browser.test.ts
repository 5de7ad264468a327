// What this computer makes for a conversation, and what was attached and becomes a page: each is recorded, once, and opens.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import type { PrivateMakeResult, PrivateMaker } from '../../generation/making/extension.ts';
import { openAttachmentAsPage } from '../cards/open-as-page.ts';
import { chatApi } from '../client/chat-api.ts';
import { moveTargets } from '../client/targets.ts';
import { cowriting, makeHandoffOnDevice } from './handoffs.ts';
import type { ChatHandoff } from './turn.ts';

const HANDOFF = { request: 'tides', outputType: 'doc', source: 'new', title: 'Tides' } as ChatHandoff;
const artifact = (more: Partial<ChatArtifact>): ChatArtifact => ({
  id: 'a',
  kind: 'page',
  name: 'Tides',
  mimeType: '',
  sizeBytes: 1,
  path: 'w/Tides',
  openPath: null,
  messageId: null,
  fileKind: 'page',
  saved: false,
  savedAt: null,
  createdAt: '',
  thumbnailUrl: null,
  ...more,
});
const toasts = () => currentNotices().toasts.map(({ message }) => message);

const record = vi.spyOn(chatApi, 'recordPage');
beforeEach(() => record.mockReset().mockResolvedValue({ artifact: artifact({}) }));
afterEach(() => {
  for (const { id } of currentNotices().toasts) dismissToast(id);
  vi.unstubAllGlobals();
});

async function make(result: PrivateMakeResult | Error) {
  const onMade = vi.fn();
  const makeFromChat = vi.fn<PrivateMaker>(async (_request, _deps, onProgress) => {
    onProgress({ step: 'outline' });
    expect(cowriting.get()).toMatchObject({ threadId: 't', last: { step: 'outline' } });
    if (result instanceof Error) throw result;
    return result;
  });
  const host = { cowriteDeps: { current: { wsSlug: 'w', locale: 'en', t: String } }, onMade };
  await makeHandoffOnDevice('t', HANDOFF, { makeFromChat }, host);
  expect(cowriting.get()).toBeNull();
  return { onMade, asked: makeFromChat.mock.lastCall?.[0] };
}

test('what was made is recorded and opens, also when the recording fails', async () => {
  record.mockRejectedValueOnce(new Error('no'));
  const { onMade, asked } = await make({ path: 'w/Tides/index.html', folderPath: 'w/Tides', title: 'Tides' });
  expect(asked).toEqual({ ...HANDOFF, mode: 'build', threadId: 't' });
  expect(onMade).toHaveBeenCalledWith('w/Tides/index.html', 't');
  expect(record.mock.lastCall?.[1]).toMatchObject({ folderPath: 'w/Tides', openPath: 'w/Tides/index.html' });
});

test('a folder that gets another name while something is made in it has that afterwards', async () => {
  const into = { kind: 'folder' as const, path: 'w/Sea' };
  let place: unknown;
  const makeFromChat = async ({ into }: Parameters<PrivateMaker>[0]) => {
    moveTargets('w/Sea', 'w/Coast');
    place = into;
    return null;
  };
  const host = { cowriteDeps: { current: { wsSlug: 'w', locale: 'en', t: String } }, onMade() {} };
  await makeHandoffOnDevice('t', { ...HANDOFF, into }, { makeFromChat }, host);
  expect([place, into.path]).toEqual([{ kind: 'folder', path: 'w/Coast' }, 'w/Sea']);
});

test('two things in one folder have a card each', async () => {
  await make({ path: 'w/Sea/Tides.html', folderPath: 'w/Sea', title: 'Tides' });
  expect(record.mock.lastCall?.[1]).toMatchObject({ folderPath: 'w/Sea/Tides.html', inFiles: true });
});

test.each([
  ['blocked', 'blocked' as const, 0],
  ['a failure', null, 1],
  ['a crash', new Error('no'), 1],
])('%s opens nothing', async (_, result, told) => {
  const { onMade } = await make(result);
  expect([onMade.mock.calls.length, toasts().length]).toEqual([0, told]);
});

test('a second thing is refused while the first is being made', async () => {
  cowriting.set({ threadId: 't', title: 'First', stop() {} });
  const makeFromChat = vi.fn();
  const host = { cowriteDeps: { current: { wsSlug: 'w', locale: 'en', t: String } }, onMade() {} };
  await makeHandoffOnDevice('t', HANDOFF, { makeFromChat }, host);
  expect([makeFromChat.mock.calls.length, toasts()[0]]).toEqual([0, expect.stringMatching(/still building/)]);
  cowriting.set(null);
});

test('an attached letter becomes one page, however often it is opened', async () => {
  const pages = new Set<string>();
  const converted = vi.fn(async (address: string, options: RequestInit = {}) => {
    if (options.method === 'HEAD') return new Response(null, { status: pages.has(address) ? 200 : 404 });
    if (options.method === 'POST') return Response.json({ jobId: 'j' });
    pages.add(address.replace(/\/files\/convert.*/, '/preview/w/c/letter.html'));
    return Response.json({ phase: 'done', path: 'w/c/letter.html' });
  });
  vi.stubGlobal('fetch', converted);
  const copy = vi.spyOn(chatApi, 'copyArtifact').mockResolvedValue({ path: 'w/c/letter.docx' });
  const letter = artifact({ kind: 'upload', name: 'letter.docx', path: 'w/.hidden/letter.docx' });
  const [onOpenPage, onShowFile] = [vi.fn(), vi.fn()];
  const thread = { id: 't', messages: [], artifacts: [] as ChatArtifact[] };
  const open = () => openAttachmentAsPage(letter, { thread, onOpenPage, onShowFile });

  await Promise.all([open(), open()]);
  expect([copy.mock.calls.length, onOpenPage.mock.calls]).toEqual([1, [['w/c/letter.html']]]);
  expect(record.mock.lastCall).toEqual([
    't',
    { folderPath: 'w/c/letter.html', openPath: 'w/c/letter.html', title: 'letter', madeOf: letter.id },
  ]);
  thread.artifacts.push(artifact({ path: 'w/c/letter.html' }));
  await open();
  expect([record.mock.calls.length, onOpenPage.mock.calls.length]).toEqual([1, 2]);

  // It was saved into Files, and written in there.
  const [before] = pages;
  pages.clear();
  pages.add(before!.replace('/c/', '/Letters/'));
  thread.artifacts = [artifact({ path: 'w/Letters/letter.html', saved: true, madeOf: letter.id })];
  await open();
  expect(onOpenPage.mock.lastCall).toEqual(['w/Letters/letter.html']);

  pages.clear();
  copy.mockRejectedValue(new Error());
  await open();
  expect([onShowFile.mock.lastCall, toasts()]).toEqual([[letter], [expect.stringContaining('as a page')]]);
});

test('the page of an attached table that is too long is found again', async () => {
  const page = 'w/c/sales (first 100,000 rows).html';
  const asked = vi.fn(async (address: string, _: RequestInit = {}) => {
    const isThere = decodeURIComponent(address).includes(page);
    return new Response(null, { status: isThere ? 200 : 404 });
  });
  vi.stubGlobal('fetch', asked);
  vi.spyOn(chatApi, 'copyArtifact').mockResolvedValue({ path: 'w/c/sales.csv' });
  const table = artifact({ kind: 'upload', name: 'sales.csv', path: 'w/.hidden/sales.csv' });
  const [onOpenPage, onShowFile] = [vi.fn(), vi.fn()];
  const thread = { id: 't', messages: [], artifacts: [table, artifact({ path: page })] };
  await openAttachmentAsPage(table, { thread, onOpenPage, onShowFile });
  expect(onOpenPage.mock.calls).toEqual([[page]]);
  expect(asked.mock.calls.every(([, options]) => options?.method === 'HEAD')).toBe(true);
});
