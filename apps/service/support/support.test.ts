// Tickets and bug reports over the service's own routes: whose they are, what they take, and how they go on.
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, test, vi } from 'vitest';
import type { BugReport, SupportTicket } from '#shared/service/support.ts';
import { testService } from '../test-service.ts';

/**
 * Runs one service for all tests and talks to it by HTTP, as four signed-in people. Ben and Dana
 * mostly ask, Emil reads and answers as staff, and Ada owns the sample tickets. What one test
 * files is still there in the next, and it counts towards the hourly limits of its sender. So the
 * order of the tests and the choice of the person matter: a new test can use up what a later one
 * needs.
 */
const service = testService();
const { folder } = service;
const cookies: Record<string, string> = {};

beforeAll(async () => {
  for (const person of ['ada', 'ben', 'dana', 'emil']) {
    // The cookies come with the redirect itself. If fetch followed it, only the headers of the
    // last answer would be seen.
    const answer = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
    // What follows the first semicolon are attributes for the browser, which don't belong in a
    // request.
    const lines = answer.headers.getSetCookie().map((line) => line.split(';')[0]);
    cookies[person] = lines.join('; ');
  }
});

/**
 * The route is a method and a path with one space between them. Somebody without an entry in the
 * cookies, such as “nobody”, is sent with an empty one and so counts as not signed in.
 */
const ask = (person: string, route: string, body?: object): Promise<Response> => {
  const [method, path] = route.split(' ');
  const headers = { cookie: cookies[person] ?? '', 'Content-Type': 'application/json' };
  const sent = body && JSON.stringify(body);
  return fetch(`${service.origin}/api/v1/support${path}`, { method, headers, body: sent });
};
/**
 * The status isn't looked at: a refusal is read as if it were the answer, and shows only in what
 * the test expects next.
 */
const read = async <Answer>(person: string, route: string, body?: object): Promise<Answer> =>
  (await (await ask(person, route, body)).json()) as Answer;

/**
 * With latin1 each character up to \xff becomes one byte. In UTF-8, \x89 would become two, and the
 * file would no longer begin like a PNG.
 */
const addressOf = (type: string, start: string) =>
  `data:${type};base64,${Buffer.from(start, 'latin1').toString('base64')}`;
const PNG = addressOf('image/png', '\x89PNG\r\n\x1a\n…');
const PDF = addressOf('application/pdf', '%PDF-1.7');
/**
 * Two pictures, so that a test can ask for number 1.
 */
const TICKET = { category: 'files', subject: 'Lost', description: 'Where is it?', screenshots: [PNG, PNG] };

test('nobody buries the others’ questions under their own', async () => {
  const statuses: number[] = [];
  // One after the other, so that the place in the list is the order of sending: ten are taken, and
  // the first 429 stands at index 10.
  for (let sent = 0; sent < 11; sent++)
    statuses.push((await ask('emil', 'POST /tickets', { ...TICKET, screenshots: [] })).status);
  expect([
    statuses.indexOf(429),
    (await ask('ben', 'POST /tickets', { ...TICKET, subject: '' })).status,
  ]).toEqual([10, 400]);
});

test('a ticket and its files are there for its owner and the staff, and for nobody else', async () => {
  const { publicId } = await read<SupportTicket>('ben', 'POST /tickets', TICKET);
  // A reply without words is taken when a file comes with it.
  await ask('ben', `POST /tickets/${publicId}/messages`, { body: '', attachments: [PDF] });
  const { messages } = await read<SupportTicket>('ben', `GET /tickets/${publicId}`);
  // The first message is the question itself, so the reply with the PDF is messages[1].
  const files = ['/screenshot/1', `/message/${messages[1]!.id}/attachment/0`];
  for (const path of ['', ...files]) {
    const route = `GET /tickets/${publicId}${path}`;
    const statuses = ['ben', 'emil', 'nobody'].map(async (person) => (await ask(person, route)).status);
    // In this order: the owner, the staff, and somebody who isn't signed in.
    expect(await Promise.all(statuses)).toEqual([200, 200, 401]);
  }
  // Ada must have only her four samples here. A later test files a ticket for her, so it can't
  // move before this one.
  const { items } = await read<{ items: SupportTicket[] }>('ada', 'GET /tickets');
  expect(items.map(({ status }) => status).sort()).toEqual(['closed', 'open', 'resolved', 'waiting']);
  // To another person, a ticket looks as if it didn't exist.
  expect((await ask('ben', `GET /tickets/${items[0]!.publicId}`)).status).toBe(404);
  const { headers } = await ask('ben', `GET /tickets/${publicId}${files[1]}`);
  expect([headers.get('content-type'), headers.get('x-content-type-options')]).toEqual([
    'application/pdf',
    'nosniff',
  ]);
});

test.each([
  ['a page that calls itself a picture', addressOf('image/png', '<script>'), 400],
  ['a drawing with scripts', addressOf('image/svg+xml', '<svg>'), 400],
  ['a picture of 3 MB', addressOf('image/png', `\x89PNG\r\n\x1a\n${'x'.repeat(3 * 1024 * 1024 - 8)}`), 200],
  ['a larger one', addressOf('image/png', `\x89PNG\r\n\x1a\n${'x'.repeat(3 * 1024 * 1024 - 7)}`), 413],
  ['a film', addressOf('video/mp4', '\0\0\0\x18ftypisom'), 200],
])('of a reply with %s', async (_, file, status) => {
  // The start of a PNG has 8 bytes. With 3 MB less 8 after it, the file has exactly 3,145,728
  // bytes and is still taken; with one more, it is too large.
  const { publicId } = await read<SupportTicket>('ben', 'POST /tickets', TICKET);
  const answer = await ask('ben', `POST /tickets/${publicId}/messages`, { body: 'Look', attachments: [file] });
  expect(answer.status).toBe(status);
});

test('a ticket whose answer was written beforehand still waits for the staff', async () => {
  const { publicId } = await read<SupportTicket>('ben', 'POST /tickets', TICKET);
  // Only Date is moved, since the requests need real timers to go on. Five seconds lie past the
  // four after which an answer is due, and the reading itself then writes it.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  const { status, messages } = await read<SupportTicket>('ben', `GET /tickets/${publicId}`);
  vi.useRealTimers();
  // An answer of the staff would leave the ticket waiting for the person; this one sets it back to
  // open.
  expect([status, messages.map(({ from }) => from)]).toEqual(['open', ['person', 'support']]);
});

test('an answer of the staff closes nothing that the person has written meanwhile', async () => {
  const { publicId } = await read<SupportTicket>('ben', 'POST /tickets', TICKET);
  const own = `/tickets/${publicId}`;
  // This is more than a look: what Emil has read decides whether his next answer may change the
  // status.
  const seen = () => read<SupportTicket>('emil', `GET ${own}`);
  expect((await seen()).askedBy).toBe('Ben Okafor');
  expect((await read<SupportTicket>('ben', `GET ${own}`)).askedBy).toBeUndefined();
  // Times are compared by the millisecond, and only a later one counts as new. Without the pause,
  // Ben's reply could fall into the same one as Emil's reading.
  await new Promise((done) => setTimeout(done, 5));
  await ask('ben', `POST ${own}/messages`, { body: 'Now the others are gone, too' });
  expect((await ask('emil', `POST ${own}/resolve`)).status).toBe(409);
  await ask('emil', `POST ${own}/messages`, { body: 'Look in the bin' });
  // Emil answered without having read Ben's reply, so it stays open. This reading catches up, and
  // his next answer sets it to waiting.
  expect((await seen()).status).toBe('open');
  await ask('emil', `POST ${own}/messages`, { body: 'The others, too' });
  expect((await seen()).status).toBe('waiting');
});

test('a ticket is resolved and opened again, with the reason in its thread', async () => {
  const { publicId } = await read<SupportTicket>('ben', 'POST /tickets', TICKET);
  const status = async (route: string, body: object) => (await ask('ben', route, body)).status;
  // Only what is resolved can be opened again, and below, what is resolved takes no reply until
  // then.
  expect(await status(`POST /tickets/${publicId}/reopen`, { reason: 'x' })).toBe(409);
  expect(await status(`POST /tickets/${publicId}/resolve`, {})).toBe(200);
  expect(await status(`POST /tickets/${publicId}/messages`, { body: 'One more' })).toBe(409);
  expect(await status(`POST /tickets/${publicId}/reopen`, { reason: 'It is back' })).toBe(200);
  const ticket = await read<SupportTicket>('ben', `GET /tickets/${publicId}`);
  expect([ticket.status, ticket.messages.at(-1)!.body]).toEqual(['open', 'It is back']);
});

test('the staff reads what people report, and says how it stands', async () => {
  const bug = {
    description: 'It hangs',
    accessConsent: true,
    url: 'http://x.test/app',
    screenshotDataUrl: PNG,
  };
  expect((await ask('ben', 'POST /bugs', { ...bug, accessConsent: false })).status).toBe(400);
  const { publicId, status } = await read<BugReport>('ben', 'POST /bugs', bug);
  expect(status).toBe('open');
  expect((await ask('ben', 'GET /bugs')).status).toBe(404);
  expect((await ask('ben', `PATCH /bugs/${publicId}`, { status: 'closed' })).status).toBe(404);
  expect((await ask('emil', `PATCH /bugs/${publicId}`, { status: 'triaged' })).status).toBe(200);
  expect((await ask('emil', `PATCH /bugs/${publicId}`, { status: 'lost' })).status).toBe(400);
  // Ben named no product, yet the report is found under this one. A sample is triaged for it too,
  // so the list is only searched for his.
  const { items } = await read<{ items: BugReport[] }>('emil', 'GET /bugs?status=triaged&product=lumivex');
  expect(items.map((one) => one.publicId)).toContain(publicId);
  expect(items.every((one) => one.status === 'triaged' && one.product === 'lumivex')).toBe(true);
  expect((await ask('emil', `GET /bugs/${publicId}/screenshot`)).headers.get('content-type')).toBe('image/png');
});

test('a ticket that the staff have taken gets no answer by itself', async () => {
  const { publicId } = await read<SupportTicket>('ben', 'POST /tickets', { ...TICKET, screenshots: [] });
  // It is enough that the staff do something with it once: opened again by its owner, it still
  // counts as taken.
  await ask('emil', `POST /tickets/${publicId}/resolve`);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  try {
    await ask('ben', `POST /tickets/${publicId}/reopen`, { reason: 'It is still lost' });
    // Date.now() is the moved clock here, so this adds a second minute. The reason is then 60
    // seconds old, well within the time in which an untaken ticket would be answered.
    vi.setSystemTime(Date.now() + 60_000);
    const { status, messages } = await read<SupportTicket>('ben', `GET /tickets/${publicId}`);
    expect([status, messages.map(({ from }) => from)]).toEqual(['open', ['person', 'person']]);
  } finally {
    // In a finally, so that a failure doesn't leave the later tests with a wrong clock.
    vi.useRealTimers();
  }
});

test('nobody fills the staff’s list with replies without end, which all others would wait for', async () => {
  const { publicId } = await read<SupportTicket>('ada', 'POST /tickets', { ...TICKET, screenshots: [] });
  const reply = () => ask('ada', `POST /tickets/${publicId}/messages`, { body: 'And?' });
  const statuses: number[] = [];
  for (let sent = 0; sent < 60; sent++) statuses.push((await reply()).status);
  // The 41st reply is still taken and the 60th isn't. Where exactly the limit lies between them is
  // left open.
  expect([statuses[40], statuses.at(-1)]).toEqual([200, 429]);
  await ask('ada', `POST /tickets/${publicId}/resolve`);
  // The reason for opening it again is a message too, so it can't be a way around the limit.
  expect((await ask('ada', `POST /tickets/${publicId}/reopen`, { reason: 'And?' })).status).toBe(429);
});

test('a question or a reply that is sent once more, as no answer came, is there once', async () => {
  const sent = { ...TICKET, screenshots: [], id: `sent-${'a1'.repeat(12)}` };
  const { publicId } = await read<SupportTicket>('dana', 'POST /tickets', sent);
  // The same id from the same person leads to the ticket that is there, not to a second one.
  expect((await read<SupportTicket>('dana', 'POST /tickets', sent)).publicId).toBe(publicId);
  const reply = { body: 'And this', id: `sent-${'b2'.repeat(12)}` };
  for (let times = 0; times < 2; times++) await ask('dana', `POST /tickets/${publicId}/messages`, reply);
  const { messages } = await read<SupportTicket>('dana', `GET /tickets/${publicId}`);
  expect(messages.filter(({ from }) => from === 'person').map(({ body }) => body)).toEqual([
    TICKET.description,
    'And this',
  ]);
});

test('what couldn’t be kept is kept once it is sent again', async () => {
  // Filed while writing still works, since the reply below needs a ticket to go to.
  const { publicId } = await read<SupportTicket>('dana', 'POST /tickets', { ...TICKET, screenshots: [] });
  const list = join(folder, 'support', 'tickets.json');
  const [subject, body] = ['The disk was full', 'So was this one'];
  const send = async () => [
    (await ask('dana', 'POST /tickets', { ...TICKET, subject, screenshots: [], id: `sent-${'c3'.repeat(12)}` }))
      .ok,
    (await ask('dana', `POST /tickets/${publicId}/messages`, { body, id: `sent-${'d4'.repeat(12)}` })).ok,
  ];
  rmSync(list);
  // A folder in place of the list makes writing fail. It isn't empty, so that renaming a finished
  // file over it fails as well.
  mkdirSync(join(list, 'in the way'), { recursive: true });
  expect(await send()).toEqual([false, false]);
  rmSync(list, { recursive: true });
  // The ids are the same as before. Had a failed attempt stayed in memory, it would now be taken
  // for a repetition, and answered without being written.
  expect(await send()).toEqual([true, true]);
  const kept = readFileSync(list, 'utf8');
  // Splitting at a text that occurs once gives two parts, so each is there exactly once.
  expect([kept.split(subject).length, kept.split(body).length]).toEqual([2, 2]);
});
