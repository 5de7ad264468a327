// Files on their way to the chat, through a connection that fails.
import { afterEach, expect, test, vi } from 'vitest';
import { CHAT_ATTACH_INLINE_MAX_BYTES, CHAT_ATTACH_MAX_BYTES } from '#shared/chat/attachment-rules.ts';
import { admitFiles, nameForBlob } from './admission.ts';
import { chatApi } from './chat-api.ts';
import { chatSpaceLocation } from './chat-space.ts';
import { pause, resilient } from './resilient.ts';
import { moveTargets, rememberTarget, sentTarget, targetOf, targets } from './targets.ts';
import { groupThreads } from './thread-groups.ts';

const MIB = 2 ** 20;
const attachment = { id: 'lu1', name: 'a.txt', mimeType: 'text/plain', sizeBytes: 1, kind: 'text' };
const answer = (status: number, data: unknown = {}) => Response.json(data, { status });

/** A chat service whose answers the test gives by "METHOD path". */
function service(answers: (route: string, body: Record<string, unknown>) => Response | Promise<Response>) {
  const calls: string[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (address, options) => {
    const route = `${options!.method} ${String(address).replace(/^.*\/api\/v1/, '')}`;
    calls.push(route);
    const body = options!.body ? await new Response(options!.body).json() : {};
    return answers(route, body);
  });
  return calls;
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a piece whose answer was lost isn’t sent again, and the next one is', async () => {
  const landed: number[] = [];
  const waits: boolean[] = [];
  const calls = service((route, { chunkIndex, data }) => {
    if (route.endsWith('upload-init'))
      return answer(200, { uploadId: 'a/b', chunkSize: 2 * MIB, totalChunks: 3 });
    if (route.endsWith('status')) return answer(200, { uploadedIndices: landed });
    if (route.endsWith('upload-complete')) return answer(200, { attachment });
    expect(atob(String(data))).toHaveLength(chunkIndex === 2 ? 1 : 2 * MIB);
    landed.push(Number(chunkIndex));
    return chunkIndex === 1 ? Promise.reject(new TypeError('Failed to fetch')) : answer(200);
  });
  const file = new File([new Uint8Array(CHAT_ATTACH_INLINE_MAX_BYTES + 1)], 'a.txt');
  const parts: number[] = [];
  const uploaded = chatApi.upload('w', file, 'a.txt', {
    onProgress: (part) => parts.push(part),
    onWait: (isWaiting) => waits.push(isWaiting),
  });
  expect(await uploaded).toEqual(attachment);
  expect(calls.map((call) => call.replace('/uploads/a%2Fb/', ''))).toEqual([
    'POST /chat/attachments/upload-init',
    ...['POSTchunk', 'POSTchunk', 'GETstatus', 'POSTchunk'].map((call) => call.replace(/(POST|GET)/, '$1 ')),
    'POST /chat/attachments/upload-complete',
  ]);
  expect([landed, waits, parts.at(-1)]).toEqual([[0, 1, 2], [true, false], 0.97]);
});

test('a refusal ends an upload, which leaves nothing behind', async () => {
  const calls = service((route) => {
    if (route.endsWith('upload-init')) return answer(200, { uploadId: 'u', chunkSize: MIB, totalChunks: 9 });
    return answer(route.startsWith('DELETE') ? 200 : 400, { message: 'The chunk is not the expected size' });
  });
  const file = new File([new Uint8Array(CHAT_ATTACH_INLINE_MAX_BYTES + 1)], 'a.txt');
  await expect(chatApi.upload('w', file, 'a.txt')).rejects.toMatchObject({ status: 400 });
  expect(calls.slice(1)).toEqual(['POST /uploads/u/chunk', 'DELETE /uploads/u']);
});

test('what may pass is tried again after longer and longer waits, until the time is over or somebody cancels', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const begun = Date.now();
  const tries: number[] = [];
  const step = async () => {
    tries.push(Date.now() - begun);
    throw new TypeError('Failed to fetch');
  };
  const ended = expect(resilient(step, undefined, begun + 7000)).rejects.toThrow('Failed');
  await vi.advanceTimersByTimeAsync(20_000);
  await ended;
  expect(tries).toEqual([0, 400, 1200, 2800, 6000, 11_000]);

  const cancelling = new AbortController();
  const cancelled = expect(resilient(step, cancelling.signal, Date.now() + 9000)).rejects.toMatchObject({
    name: 'AbortError',
  });
  await vi.advanceTimersByTimeAsync(100);
  cancelling.abort();
  await cancelled;
});

test('a wait without a connection ends when it is there again', async () => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const waited = pause(5000);
  window.dispatchEvent(new Event('online'));
  await waited;
});

test('of what is picked, what can be read and has room goes along', () => {
  const file = (name: string, size = 1) => ({ name, size });
  const pictures = [file('a.png', 60 * MIB), file('b.png'), file('c.png')];
  expect(admitFiles(pictures, 5)).toEqual({
    accept: [0],
    refused: [
      { reason: 'tooMany', name: 'b.png' },
      { reason: 'tooMany', name: 'c.png' },
    ],
  });
  expect(admitFiles([file('a.exe')], 6).refused[0]?.reason).toBe('unsupported');
  const large = [file('a.pdf', CHAT_ATTACH_MAX_BYTES + 1), file('b.pdf', CHAT_ATTACH_MAX_BYTES)];
  expect(admitFiles(large, 5)).toEqual({ accept: [1], refused: [{ reason: 'tooBig', name: 'a.pdf' }] });

  const at = new Date('2025-03-05T14:07:09Z');
  expect(nameForBlob('photo.PNG', 'image/png', at)).toBe('photo.PNG');
  expect(nameForBlob('', 'image/webp', at)).toBe('pasted-202503051407.webp');
  expect(nameForBlob('image', 'image/bmp', at)).toBe('pasted-202503051407.png');
});

test('conversations are grouped by when something was last said', () => {
  const now = new Date(2025, 2, 10, 15);
  const thread = (title: string, at: Date, pinned = false) => ({
    id: title,
    title,
    pinned,
    lastMessageAt: at.toISOString(),
  });
  const midnight = new Date(2025, 2, 10);
  const sixDays = new Date(midnight.getTime() - 6 * 24 * 3600_000);
  const all = [
    thread('old', new Date(sixDays.getTime() - 60_000)),
    thread('Today', midnight),
    thread('week', sixDays),
    thread('pin', new Date(2024, 0), true),
  ];
  const groups = (query?: string) =>
    groupThreads(all, now, query).map(({ id, threads }) => [id, threads.map(({ title }) => title).join()]);
  expect(groups()).toEqual([
    ['pinned', 'pin'],
    ['today', 'Today'],
    ['week', 'week'],
    ['older', 'old'],
  ]);
  expect(groups(' TOD ')).toEqual([['today', 'Today']]);
});

test.each([
  ['harbour/.chat/ada/lc1', null],
  ['harbour/.chat/ada/uploads/a.txt', null],
  ['harbour/.chat/ada/lc1/Trip/index.html', { threadId: 'lc1', inner: ['Trip', 'index.html'] }],
  ['harbour/Trips/ada/lc1/Trip', null],
])('%s lies in a conversation’s folder, or doesn’t', (path, place) => {
  expect(chatSpaceLocation(path)).toEqual(place);
});

test('a conversation builds in its folder also when that has another name', () => {
  rememberTarget('t1', { folderPath: 'harbour/Trips/May', kind: 'doc' });
  rememberTarget('t2', { folderPath: 'harbour/Trips 2' });
  moveTargets('harbour/Trips', 'harbour/Journeys');
  const now = {
    t1: { folderPath: 'harbour/Journeys/May', kind: 'doc' },
    t2: { folderPath: 'harbour/Trips 2' },
  };
  expect(targets.get()).toMatchObject(now);
  expect(JSON.parse(sessionStorage.getItem('lx_chat_targets')!)).toMatchObject(now);
});

test('the newest conversations keep where they build', () => {
  for (let n = 0; n < 51; n++) rememberTarget(`t${n}`, { folderPath: 'harbour/Trips' });
  rememberTarget('t50', null);
  expect([targetOf('t0'), targetOf('t50'), Object.keys(targets.get()).length]).toEqual([null, null, 49]);
  expect(JSON.parse(sessionStorage.getItem('lx_chat_targets')!)).toEqual(targets.get());
  expect(sentTarget({ folderPath: 'harbour', kind: 'doc' }, 'harbour')).toEqual({ folder: '', kind: 'doc' });
  expect(sentTarget({ folderPath: 'harbour/Trips', entry: 'menu' }, 'harbour')).toEqual({
    folder: 'Trips',
    entry: 'menu',
  });
});
