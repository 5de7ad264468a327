// The ad agent's part of the service, asked as its people.
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { CorvaneEvent, CorvaneState } from '#shared/service/growth/corvane.ts';
import { type Service, startService } from '../../service.ts';
import { cookieOf } from '../../test-cookies.ts';
import { writeKept } from '../../workspaces/kept-record.ts';
import { sampleBusiness } from './sample-business.ts';

/**
 * Starts a real service on a temporary folder and talks to it over HTTP, reading streamed answers
 * to their end as lists of events. The tests run in order on the same conversation, so
 * `messages.at(-1)` means the answer that the test itself has just caused. The last test stops the
 * service, writes a business of its own to the kept file and starts again on the same folder,
 * which is why `start` stands apart from `beforeAll`.
 */
let folder: string;
let service: Service;
const cookies: Record<string, string> = {};

/**
 * Port 0 takes a free port, so `origin` can differ after a restart, and the cookies are fetched
 * anew from the service now running.
 */
async function start(): Promise<void> {
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail() {} });
  for (const person of ['ada', 'ben', 'emil']) {
    cookies[person] = await cookieOf(service.origin, person);
  }
}

beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-corvane-'));
  return start();
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * The route's second half may be empty: "GET " with its space asks for /corvane itself, while
 * "GET" without it would give the path "undefined". A person without a cookie, such as "nobody",
 * sends an empty one.
 */
const ask = (route: string, body?: object, person = 'ada'): Promise<Response> => {
  const [method, path] = route.split(' ');
  return fetch(`${service.origin}/api/v1/corvane${path}`, {
    method,
    headers: { cookie: cookies[person] ?? '', 'Content-Type': 'application/json' },
    body: body && JSON.stringify(body),
  });
};
const state = async () => (await (await ask('GET ')).json()) as CorvaneState;
/**
 * Resolves only when the stream has closed, so the answer is finished by then. The text after the
 * last blank line is empty and is dropped.
 */
const say = async (text: string): Promise<CorvaneEvent[]> =>
  (await (await ask('POST /messages', { text })).text())
    .split('\n\n')
    .flatMap((frame) => (frame ? JSON.parse(frame.slice('data: '.length)) : []));

const ROUTES: [string, object?][] = [
  ['GET '],
  ['POST /messages', { text: 'Hello' }],
  ['POST /accounts/meta', { accountId: 'm-diary' }],
  ['POST /sync', {}],
  ['PATCH /settings', { monthlyCap: 1 }],
];

test('nothing is there but for who runs the service', async () => {
  for (const [route, body] of ROUTES) {
    // Valid bodies are sent, so the refusal comes from who is asking. Signed-in people get 404, as
    // if the route didn't exist, and 401 is for those who aren't signed in.
    const statuses = ['ben', 'emil', 'nobody'].map(async (person) => (await ask(route, body, person)).status);
    expect(await Promise.all(statuses), route).toEqual([404, 404, 401]);
  }
});

test('an answer comes with its cards, and is kept', async () => {
  const events = await say('What do the ads cost?');
  const end = events.at(-1);
  expect(end).toMatchObject({ type: 'end', message: { status: 'done' } });
  const { cards, content } = (end as Extract<CorvaneEvent, { type: 'end' }>).message;
  expect(cards.map(({ type }) => type)).toEqual(['budget', 'ads']);
  // The text arrives twice, in chunks and in the end event, and both must agree.
  expect(events.flatMap((event) => (event.type === 'chunk' ? event.text : [])).join('')).toBe(content);
  expect((await state()).messages.at(-1)).toMatchObject({ content });
});

test('one that fails halfway keeps its beginning; the next one is answered', async () => {
  // The script's own code arrives, not the general "failed".
  expect((await say('How was last year?')).at(-1)).toEqual({ type: 'error', code: 'ad-account' });
  expect((await state()).messages.at(-1)).toMatchObject({
    status: 'error',
    content: expect.stringMatching(/^Last year began/),
  });
  // Would be 409 if the failed answer still counted as being written.
  expect((await say('Do it: pause it')).find(({ type }) => type === 'card')).toMatchObject({
    card: { type: 'action', status: 'applied' },
  });
});

test('an answer is written to its end though nobody listens, and no other meanwhile', async () => {
  const answer = await ask('POST /messages', { text: 'The numbers, please' });
  // Closes the stream while the answer is still being written. The service must go on by itself,
  // or the status would stay "streaming" and block the conversation.
  await answer.body!.cancel();
  expect((await ask('POST /messages', { text: 'And the ads' })).status).toBe(409);
  // The refused question was not added, so the last message is still the first answer.
  await expect.poll(async () => (await state()).messages.at(-1)?.status).toBe('done');
});

test('the owner chooses accounts and sets the cap, to the cent', async () => {
  const accounts = (await ask('POST /accounts/meta', { accountId: 'm-diary' })).json();
  expect(await accounts).toMatchObject({
    connections: { meta: { status: 'connected', accountId: 'm-diary' } },
  });
  // "g-plants" exists, but as an account of the other network, so it is 400 here. An unknown
  // network is 404 before its account is looked at.
  expect((await ask('POST /accounts/meta', { accountId: 'g-plants' })).status).toBe(400);
  expect((await ask('POST /accounts/other', { accountId: 'g-plants' })).status).toBe(404);
  expect((await ask('PATCH /settings', { monthlyCap: -1 })).status).toBe(400);
  const cap = await (await ask('PATCH /settings', { monthlyCap: 19.999 })).json();
  expect(cap).toMatchObject({ monthlyCap: 20, budget: { monthlyCap: 20 } });
  // The mask drops the bits for the file's type and leaves the permissions: only the system user
  // that runs the service may read or write it.
  expect(statSync(join(folder, 'growth/corvane.json')).mode & 0o777).toBe(0o600);
});

test('others of the staff can only talk, and an answer that the service never finished has failed', async () => {
  // Closed before the file is written: the service reads it only at its start, and a running one
  // would go on with its copy in memory.
  await service.close();
  // Belongs to somebody other than Ada, who is still staff but no longer the owner.
  const business = sampleBusiness('somebody');
  business.messages.at(-1)!.status = 'streaming';
  writeKept(join(folder, 'growth/corvane.json'), business);
  await start();
  const { isOwner, messages } = await state();
  expect([isOwner, messages.at(-1)!.status]).toEqual([false, 'error']);
  // Empty bodies are enough, because the owner is checked before the body is read.
  const refused = ['POST /accounts/meta', 'PATCH /settings'].map(
    async (route) => (await ask(route, {})).status,
  );
  expect(await Promise.all(refused)).toEqual([403, 403]);
});
