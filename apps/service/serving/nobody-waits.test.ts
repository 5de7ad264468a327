// Anybody is a guest who asks to be one: whatever they ask for, and whatever its form, the others are answered meanwhile.
import { mkdtempSync, rmSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import type { Booking } from '../booking/bookings.ts';
import { cardOf } from '../booking/free-times.ts';
import { type Service, startService } from '../service.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-nobody-waits-'));
let service: Service;
/**
 * Set once in `beforeAll` and shared by all rows, as is the service: the files and workspaces that
 * one row makes are still there for the next.
 */
let headers: Record<string, string>;
/** The guest's own workspace: its id is this behind "ws-", and its address, too. */
let own: string;

/** So many has one program made within a minute, and each has a workspace. */
const GUESTS = 2000;

beforeAll(async () => {
  const guests = Array.from({ length: GUESTS }, (_, at) => {
    const slug = `guest${at}`;
    return { id: `ws-${slug}`, slug, name: 'Pages', kind: 'PERSONAL', roles: { [slug]: 'OWNER' } };
  });
  await mkdir(join(folder, 'workspaces'));
  // Written before the service starts, so that it finds the workspaces in place and nobody has to
  // make 2000 of them by request.
  await writeFile(join(folder, 'workspaces/.made.json'), JSON.stringify(guests));
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail() {} });
  const guest = await fetch(`${service.origin}/api/v1/auth/guest`, { method: 'POST' });
  const { token, user } = (await guest.json()) as { token: string; user: { id: string } };
  headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };
  own = user.id;
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function ask<Answer = Record<string, unknown>>(route: string, body?: unknown) {
  // "POST /files" gives the method and the path behind "/api/v1". Without a `body`,
  // `JSON.stringify` returns undefined and none is sent, as a GET requires. An answer that isn't
  // JSON leaves `said` null.
  const [method, path] = route.split(' ');
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  return { code: answer.status, said: (await answer.json().catch(() => null)) as Answer };
}

/**
 * The limit for the worst single wait, not for the whole task, which may take longer as long as
 * others get their turn.
 */
const LONGEST_MS = 1000;

/** So long the service has worked on something else before somebody else got an answer, in milliseconds. */
async function longestWait(task: () => Promise<unknown>): Promise<number> {
  let isDone = false;
  // The flag is set when the task fails, too. Otherwise the loop would never end; `await done`
  // then passes the failure on.
  const done = task().finally(() => {
    isDone = true;
  });
  let longest = 0;
  // Small requests go out one after another while the task runs. One that is stuck behind a long
  // step is answered only when that step is over, so its difference contains the step.
  while (!isDone) {
    const before = workedMs();
    await (await fetch(`${service.origin}/api/v1/nothing`)).text();
    longest = Math.max(longest, workedMs() - before);
  }
  await done;
  return longest;
}

/** A step that Vyr takes for somebody who has the model on their own computer. */
async function tool(name: string, input: object): Promise<unknown> {
  const message = { content: 'Please help', workspaceId: `ws-${own}` };
  // A tool can only be called within a turn, so one is begun for each call, and its id goes into
  // the next path.
  const { turnId } = (await ask('POST /chat/device/begin', message)).said;
  return (await ask(`POST /chat/device/${turnId}/tool`, { name, input })).said.content;
}

async function makeFile(path: string, content: string): Promise<void> {
  // "Pictures/index.html" gives the file "index.html" and the folder "Pictures"; "Line.md" has no
  // folder and lands at the top of the guest's own. One level is all this takes: of a deeper path,
  // the outermost folders would be dropped.
  const [fileName, folder] = path.split('/').reverse();
  const folderPath = folder ? `${own}/${folder}` : own;
  expect((await ask('POST /files', { folderPath, fileName, content })).code).toBe(200);
}

/** Services of other lengths each, so that all their times are worked out. */
function hall(): Booking {
  const hours = Array.from({ length: 7 }, () => ({ start: '00:00', end: '23:59', capacity: 1e9 }));
  const services = Array.from({ length: 50 }, (_, at) => ({
    name: `${at}`,
    durationMinutes: at + 1,
    serviceMode: 'GROUP',
  }));
  const visit = { service: '0', date: '2026-03-03', start: 600, end: 601, name: 'Nils' };
  // Starts run from 541 to 600 and every visit ends at 601, so all 100,000 overlap just before the
  // end. The huge capacity keeps them from filling the hall.
  const taken = Array.from({ length: 100_000 }, (_, at) => ({ ...visit, start: 600 - (at % 60) }));
  return { id: 'hall', publicId: 'hall', name: 'Hall', profile: {}, timeZone: 'UTC', hours, services, taken };
}

/**
 * Starts all 50 before waiting for any. The answers come back in the order of `at`, whichever is
 * ready first.
 */
const together = <Answer>(run: (at: number) => Promise<Answer>) =>
  Promise.all(Array.from({ length: 50 }, (_, at) => run(at)));

const PICTURES = Array.from({ length: 200_000 }, (_, at) => `${at}.png`);

/**
 * Each word begins with the letter that fills the whole of Line.md, so it starts to match at
 * nearly every place there and fails only at its digits.
 */
const WORDS = Array.from({ length: 20_000 }, (_, at) => `xxxx${at}`);

// Each row has a step to prepare, the task that is measured and the answer expected of it. In the
// second row 17 "ß" stand where the first has 34 "q": as "ss" they come to the same 34 letters.
// The datasets are compared as text because an empty array turns into an empty string.
test.each<[what: string, prepare: () => Promise<unknown>, run: () => Promise<unknown>, answer: unknown]>([
  [
    'a name whose address is too long for a number behind it',
    () => ask('POST /workspaces', { name: 'Q', slug: 'q'.repeat(40) }),
    async () => (await ask(`GET /workspaces/slug-available?slug=harbour&name=${'q'.repeat(60)}`)).said.freeName,
    `${'q'.repeat(34)} 2`,
  ],
  [
    'one of letters that make several each',
    () => ask('POST /workspaces', { name: 'S', slug: 's'.repeat(40) }),
    async () => (await ask(`GET /workspaces/slug-available?slug=harbour&name=${'ß'.repeat(60)}`)).said.freeName,
    `${'ß'.repeat(17)} 2`,
  ],
  [
    'a text with nothing but headings, when files are searched',
    () => makeFile('Headings.md', '# a\n'.repeat(200_000)),
    () => tool('grep_files', { pattern: 'nothing' }),
    '(no line matches)',
  ],
  [
    'thousands of words to look for in a long line',
    () => makeFile('Line.md', 'x'.repeat(800_000)),
    () => tool('grep_files', { pattern: WORDS.join('|') }),
    '(no line matches)',
  ],
  [
    'thousands of words that a question is about',
    async () => {},
    () => tool('search_knowledge_base', { query: WORDS.join(' ') }),
    '(nothing here says anything of that)',
  ],
  [
    'a card that takes thousands of people at once, and many have come',
    async () => {},
    async () => cardOf(hall(), new Date('2026-03-02T00:00Z')).services.length,
    50,
  ],
  [
    'the datasets of a guest, asked for again and again',
    async () => {},
    async () => (await together(() => ask('GET /datasets'))).every(({ said }) => String(said) === ''),
    true,
  ],
  [
    'forms with keys that nobody knows',
    async () => {},
    async () =>
      (await together((at) => ask(`POST /ds/lxk_nobody_${at}`, { data: {} }))).map(({ code }) => code),
    Array(50).fill(404),
  ],
  [
    'a page on the web that names pictures without end, none of which is there',
    () => makeFile('Pictures/index.html', `<p>${PICTURES.map((name) => `<img src="${name}">`).join('')}</p>`),
    async () => {
      const place = `/workspaces/ws-${own}/folders/Pictures/publish`;
      // Listing what the page needs and publishing it are both measured, and both have to succeed
      // although none of the 200,000 pictures was ever made.
      const listed = await ask(`GET ${place}/files`);
      const published = await ask(`POST ${place}`, {
        files: PICTURES.map((name) => `${own}/Pictures/${name}`),
      });
      return [listed.code, published.code];
    },
    [200, 200],
  ],
])('%s', async (_what, prepare, run, answer) => {
  // Awaited outside `longestWait`, so that making large files doesn't count towards the wait.
  await prepare();
  let said: unknown;
  const waited = await longestWait(async () => {
    // Kept in a variable outside, since `longestWait` returns nothing but the time.
    said = await run();
  });
  // The answer is checked as well as the time: a task that failed early would be quick, too.
  expect(said).toEqual(answer);
  expect(waited).toBeLessThan(LONGEST_MS);
});
