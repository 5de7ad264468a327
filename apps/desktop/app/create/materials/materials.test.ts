/*
 * Checks how links are read from text, how much grounding fits a request, and how held and watched
 * materials reach it. The code under test runs down to `fetch`, which is stubbed: each test that
 * needs the service assigns `answers`, which receives the route without its prefix, the parsed
 * body and the headers. Tests that wait for status polls use fake timers and step through the
 * interval by hand. What is held or on its way lives outside a single test, so watches are closed
 * and held items dropped at the end.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GroundingMaterial, MaterialStatus } from '#shared/service/materials.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { estimateGroundingFit, GROUNDING_TOKEN_CAP } from './grounding-fit.ts';
import { dropHeld, flushHeldMaterials, getHeldItems, holdFiles, holdLinks } from './held.ts';
import { importMaterialFromUrl, parseUrlList } from './materials.ts';
import { attachComing, POLL_INTERVAL_MS, sendComing, watchMaterials } from './watch-materials.ts';

vi.mock('../../core/session/auth-token.ts', { spy: true });

let answers: (route: string, body: Record<string, unknown>, headers: Headers) => Response | Promise<Response>;
beforeEach(() => {
  // A request without a body is parsed as `{}`, so `answers` can destructure it. With the prefix
  // cut off, the list request begins with `?`, which is how the tests below recognise it.
  vi.stubGlobal('fetch', async (address: string, { body, headers }: RequestInit = {}) =>
    answers(address.replace('/api/v1/materials', ''), JSON.parse(String(body ?? '{}')), new Headers(headers)),
  );
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  vi.mocked(getAuthToken).mockReset();
  dropHeld();
});

test('links are found in a text, each once and as it was typed', () => {
  // This comes to 2066 characters. Trimming cuts it to 2058, still above the limit of 2048, so it
  // is skipped instead of being returned shortened.
  const long = `https://a.example/${'x'.repeat(2048)}`;
  const text = `see https://A.example/Plan\nhttps://a.example/plan mailto:a@b.example word ${long} http://b.example`;
  // Both spellings of the plan address share one lowercased key, and the first typed wins.
  expect(parseUrlList(text)).toEqual(['https://A.example/Plan', 'http://b.example']);
  expect(parseUrlList('www.nasa.gov/apollo, https://a.org, https://b.org')).toEqual([
    ...['https://www.nasa.gov/apollo', 'https://a.org', 'https://b.org'],
  ]);
  // The list numbers are stripped to nothing and filtered out, so each bare domain stands alone on
  // its line and counts as a link.
  expect(parseUrlList('1. nasa.gov\n2. a.org/b')).toEqual(['https://nasa.gov', 'https://a.org/b']);
  // A closing bracket is trimmed only while there are more of them than opening ones: `x_(y))`
  // loses one and keeps its pair.
  expect(parseUrlList('[A](https://a.org/x_(y)), „https://b.org“ und (http://intranet/c).')).toEqual([
    ...['https://a.org/x_(y)', 'https://b.org', 'http://intranet/c'],
  ]);
  expect(parseUrlList('z.B. am 12.05.2026 an ada@a.org\nplan.pdf\nada@a.org\n3.5')).toEqual([]);
});

const material = (id: string, more: Partial<GroundingMaterial> = {}): GroundingMaterial => ({
  id,
  originalFileName: `${id}.txt`,
  mimeType: 'text/plain',
  sizeBytes: 1,
  status: 'READY',
  createdAt: '2026-01-01',
  permissions: { delete: true, use: true },
  ...more,
});

test.each<[string, [share: number, more?: Partial<GroundingMaterial>][], [used: number, total: number]]>([
  ['the second is cut short, the third left out', [[0.6], [0.6], [0.1]], [2, 3]],
  ['tables are never read whole', [[1], [1, { originalFileName: 'a.csv' }]], [2, 2]],
  ['what is still read counts for nothing', [[0.5, { status: 'EXTRACTING' }], [0.5]], [1, 1]],
  ['no room is left', [[1], [0], [0.1]], [2, 3]],
])('what fits into a request: %s', (_what, given, [used, total]) => {
  // Dates count down, so the first material given is the newest: 9 January, then 8, then 7.
  const materials = given.map(([share, more], index) =>
    material(String(index), {
      createdAt: `2026-01-0${9 - index}`,
      extractedTokens: share * GROUNDING_TOKEN_CAP,
      ...more,
    }),
  );
  // Two cases supply only two materials, so the id `2` matches nothing there and must not raise
  // the total.
  expect(estimateGroundingFit(['0', '1', '2'], materials)).toEqual({ used, total });
});

test('what is held moves into a workspace at once and once; what fails stays held, ahead of what came meanwhile', async () => {
  answers = async (route, { name }) => {
    if (route === '/import-url') return Response.json({ message: 'gone' }, { status: 404 });
    // Holds another link while the flush is still running, to show that it is neither sent along
    // nor lost.
    holdLinks(['https://later.example']);
    return Response.json({ materialId: `id of ${name}` });
  };
  holdLinks(['https://gone.example']);
  holdFiles([new File(['Plan'], 'plan.txt')]);
  // Both calls come before any await, so the second has to join the running flush; a second run
  // could upload the file twice.
  const [first, second] = [flushHeldMaterials('ws'), flushHeldMaterials('ws')];
  expect(second).toBe(first);
  expect(await first).toEqual({ ids: ['id of plan.txt'], failed: 1 });
  expect(getHeldItems().map(({ name }) => name)).toEqual(['https://gone.example', 'https://later.example']);
});

test('a token that has run out is left away; without a session the person is told', async () => {
  vi.mocked(getAuthToken).mockReturnValue('old');
  const sent: (string | null)[] = [];
  answers = (_route, _body, headers) => {
    sent.push(headers.get('Authorization'));
    return Response.json({}, { status: 401 });
  };
  await expect(importMaterialFromUrl('https://a.example', 'ws')).rejects.toThrow('session expired');
  // The first 401 causes one retry without the Authorization header; the second 401 becomes the
  // error.
  expect(sent).toEqual(['Bearer old', null]);
});

// Each entry told is the answer to one status poll, and null stands for a 404. One miss between
// good answers is forgiven; three in a row end in FAILED.
test.each<[string, (MaterialStatus | null)[], MaterialStatus, string[]]>([
  ['is chosen when it is ready', ['SCANNING', null, 'READY'], 'READY', ['m']],
  ['is not when it is held back', ['BLOCKED'], 'BLOCKED', []],
  ['counts as lost when nobody knows of it', [null, null, null], 'FAILED', []],
])('a material that was added %s', async (_what, told, status, chosen) => {
  vi.useFakeTimers();
  const left = [...told];
  answers = (route) => {
    if (route === '/import-url') return Response.json({ materialId: 'm', status: 'PENDING' });
    if (route.startsWith('?')) return Response.json([material('m', { status })]);
    const next = left.shift();
    return Response.json({ status: next }, { status: next ? 200 : 404 });
  };
  const ready: string[] = [];
  const watch = watchMaterials({ wsSlug: 'ws' }, (id) => ready.push(id));
  watch.addLinks(['https://a.example']);
  // No await has happened yet: the row is there under a temporary id before the import is
  // answered.
  expect(watch.materials.get()).toMatchObject([{ originalFileName: 'https://a.example', status: 'PENDING' }]);
  // One interval per answer plus 10 ms of slack: three answers take 4510 ms.
  await vi.advanceTimersByTimeAsync(POLL_INTERVAL_MS * told.length + 10);
  expect(watch.materials.get()).toMatchObject([{ id: 'm', status, isFollowed: false }]);
  expect(ready).toEqual(chosen);
  watch.close();
});

test('what is deleted before it can be used goes with no request', async () => {
  vi.useFakeTimers();
  answers = (route) => {
    if (route.startsWith('?')) return Response.json([]);
    return Response.json({ status: 'PENDING', ...(route === '/import-url' && { materialId: 'm' }) });
  };
  const attached: string[] = [];
  const watch = watchMaterials({ wsSlug: 'ws' }, (id) => attached.push(id));
  watch.addLinks(['https://a.example']);
  // Long enough for the import to be answered and the row to take the id `m`, but well short of
  // the first poll at 1500 ms.
  await vi.advanceTimersByTimeAsync(10);
  await watch.remove('m');
  // Removal has already taken the material out of what is coming, so sending finds nothing to
  // mark.
  sendComing((id) => attached.push(id));
  await attachComing();
  expect([watch.materials.get(), attached]).toEqual([[], []]);
  watch.close();
});

test('what is still on its way up goes with the request that is sent, once; what was left behind goes with none', async () => {
  vi.useFakeTimers();
  const uploads = [Promise.withResolvers<Response>(), Promise.withResolvers<Response>()];
  let status = 'EXTRACTING';
  answers = (route, { url }) => {
    if (route.startsWith('?')) return Response.json([]);
    return url ? uploads[url === 'https://a.example' ? 0 : 1]!.promise : Response.json({ status });
  };
  const [chosen, attached]: string[][] = [[], []];
  const left = watchMaterials({ wsSlug: 'ws' }, (id) => chosen!.push(id));
  left.addLinks(['https://b.example']);
  // Closed before anything is sent, so its link is dropped and the later `sendComing` can't claim
  // it.
  left.close();
  const watch = watchMaterials({ wsSlug: 'ws' }, (id) => chosen!.push(id));
  watch.addLinks(['https://a.example']);
  // Null although a link is on its way: it belongs to no request until `sendComing` marks it.
  expect(attachComing()).toBeNull();
  sendComing((id) => attached!.push(id));
  // Closing now spares the link, because it already has a request to go to.
  watch.close();
  const all = attachComing();
  uploads[1]!.resolve(Response.json({ materialId: 'b', status }));
  uploads[0]!.resolve(Response.json({ materialId: 'a', status }));
  await all;
  expect(attached).toEqual(['a']);
  // The material is still being followed, so a poll now sees READY. It was attached on arrival, so
  // settling must neither attach it again nor report it as ready.
  status = 'READY';
  await vi.advanceTimersByTimeAsync(POLL_INTERVAL_MS * 2);
  expect([chosen, attached]).toEqual([[], ['a']]);
});
