// What anybody can send, also without an account, keeps nobody else waiting.
import { mkdirSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { FORM_ROUTES } from '#shared/documents/form-routes.ts';
import { testService } from '../test-service.ts';

const service = testService();
const { folder } = service;
/** The workspace of a guest. */
let own: string;
/** Those of the guest. */
let headers: Record<string, string>;

// `headers` has to be set before the first `send`, which spreads it into its request. The page
// stored under `Long` gives the publishing tests below a folder to publish.
beforeAll(async () => {
  const begun = await fetch(`${service.origin}/api/v1/auth/guest`, { method: 'POST' });
  const { token, user } = (await begun.json()) as { token: string; user: { id: string } };
  headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };
  own = `ws-${user.id}`;
  const long = Buffer.from(JSON.stringify({ content: '<p>Long</p>' }));
  await send('POST', `/api/v1/files/${user.id}/Long/index.html`, '', long);
});

/**
 * About 30 MB that never close, so this is no valid JSON. It is still below the 96 MiB that
 * `mostBytesAt` gives for `/images/draw`.
 */
const BRACKETS = () => `{"unread":${'['.repeat(30_000_000)}`;
/**
 * Valid JSON this time, also about 30 MB: 10,000,001 empty objects in one list.
 */
const OBJECTS = () => `{"a":[${'{},'.repeat(10_000_000)}{}]}`;
/** The marks of a page are no values, nor are those behind a quoted quotation mark. */
const PAGE = () => JSON.stringify({ text: '<p class="a">{[1, 2]}</p>\n'.repeat(500_000) });
/**
 * 400,000 different names, each leading out of its folder.
 */
const SEEN = () => JSON.stringify({ files: Array.from({ length: 400_000 }, (_, at) => `../${at}.png`) });
/** Each word is looked for in each title. */
const WORDS = () =>
  JSON.stringify({ query: 'abcdefg '.repeat(50_000), actions: Array(5000).fill({ title: 'x'.repeat(60) }) });
/** Each is looked for. */
const PICTURES = () =>
  JSON.stringify({
    workspaceId: own,
    body: 'Look',
    mediaRefs: Array.from({ length: 200_000 }, (_, at) => ({ key: `${own.slice(3)}/${at}.png` })),
  });
const SITE = 'harbour.sites.localhost';
/** A second for the service, and one for the other end of the line, which works in the same thread. */
const LONGEST_MS = 2000;

// The table is read before `beforeAll` has run, when `own` is still undefined. That is why bodies
// are functions, called inside the test, and why `OWN` is put into the path only there. `WORDS`
// has 50,000 words for 5,000 titles, which makes 250 million pairs.
test.each<[what: string, path: string, body: () => string, host: string, status: number]>([
  ['a report by nobody', '/teammate/reports', OBJECTS, '', 413],
  ['a drawing for a guest', '/images/draw', BRACKETS, '', 413],
  ['a new folder for a guest', '/folders', OBJECTS, '', 413],
  ['an answer to a form on the web', FORM_ROUTES.answers, OBJECTS, SITE, 413],
  ['a post of a guest', '/posts', PICTURES, '', 400],
  ['what a guest has seen of what goes on the web', '/workspaces/OWN/folders/Long/publish', SEEN, '', 200],
  ['a question for a guide, by a guest', '/ai/search-intent', WORDS, '', 200],
  ['a page, which is one value', '/teammate/reports', PAGE, '', 400],
])('%s', async (_what, path, made, site, status) => {
  // Made before the clock starts, so that building the body doesn't count.
  const body = Buffer.from(made());
  const before = process.threadCpuUsage();
  expect(await send('POST', `/api/v1${path.replace('OWN', own)}`, site, body)).toBe(status);
  expect(busySince(before)).toBeLessThan(LONGEST_MS);
});

test('where many items are, of folders that a guest has renamed back and forth', async () => {
  const id = own.slice(3);
  const known = join(folder, 'workspaces', id, '.lumivex');
  mkdirSync(known, { recursive: true });
  // Even places rename A to B and odd ones B to A, so after 2000 moves the folder is called A
  // again. Following the moves one by one for 100 paths takes 200,000 steps.
  const moves = Array.from({ length: 2000 }, (_, at) => (at % 2 ? ['B', 'A', at] : ['A', 'B', at]));
  writeFileSync(join(known, 'renamed-items.json'), JSON.stringify(moves));
  const paths = Array.from({ length: 100 }, (_, at) => `${id}/A/${at}.html`);
  const before = process.threadCpuUsage();
  expect(await send('POST', '/api/v1/items/places', '', Buffer.from(JSON.stringify({ paths })))).toBe(200);
  expect(busySince(before)).toBeLessThan(LONGEST_MS);
});

test('a page that a guest puts on the web, with blanks and open suggestions without end', async () => {
  const id = own.slice(3);
  // The blanks stand where the value of `action` should begin, and none of the 30,000 `ins` is
  // closed. Code that looks ahead anew from each blank or tag would need time that grows with the
  // square of their number.
  const content = `<form action=${' '.repeat(100_000)}x></form>${'<ins data-lx-suggestion="s">'.repeat(30_000)}`;
  const before = process.threadCpuUsage();
  const page = Buffer.from(JSON.stringify({ content }));
  expect(await send('POST', `/api/v1/files/${id}/Long/index.html`, '', page)).toBe(200);
  // Publishing needs the page stored above, and the visit below needs it published. The three
  // together have to stay within the one limit.
  expect(await send('POST', `/api/v1/workspaces/ws-${id}/folders/Long/publish`, '')).toBe(200);
  expect(await send('GET', '/Long/', `${id}.sites.localhost`)).toBe(200);
  expect(busySince(before)).toBeLessThan(LONGEST_MS);
});

/**
 * The connection goes to the service's own origin, while the Host header names `site`, or the
 * service's own host when `site` is empty.
 */
function send(method: string, path: string, site: string, body?: Buffer): Promise<number | undefined> {
  const { hostname, port } = new URL(service.origin);
  return new Promise((resolve, reject) => {
    const options = { method, headers: { ...headers, Host: `${site || hostname}:${port}` } };
    const sent = request(service.origin + path, options, (answer) => {
      // Unless the answer is read, `end` never comes and the promise stays open.
      answer.resume();
      answer.once('end', () => resolve(answer.statusCode));
    });
    sent.on('error', reject).end(body);
  });
}

/** In milliseconds. */
function busySince(before: NodeJS.CpuUsage): number {
  // Both are microseconds since `before`: 1,200,000 and 300,000 make 1500 ms. Time spent waiting
  // isn't in them.
  const { user, system } = process.threadCpuUsage(before);
  return (user + system) / 1000;
}
