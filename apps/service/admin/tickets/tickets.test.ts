// The staff's queue of reports, over a running service.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { RepairedPlace } from '#shared/service/admin/repair.ts';
import type { TicketRecord } from '#shared/service/admin/tickets.ts';
import type { BugReport } from '#shared/service/support.ts';
import { APP_DIR } from '../../../desktop/main/workspace/local-store.ts';
import { testService } from '../../test-service.ts';
import { pageIdOf } from '../../workspaces/page-id.ts';

/**
 * One service for all tests here, and what they change stays. The order matters: the first test
 * closes the whole queue, and the last repair needs the ticket that Dana opens in the test before
 * it.
 */
const service = testService();
const { folder } = service;

const cookies = new Map<string, string>();

/**
 * Sends a request as a person and signs them in the first time they are used. The route is a
 * method and a path with one space between; a space within the path would cut it off, so paths
 * with spaces are encoded by the callers.
 */
async function as(person: string, route: string, body?: object) {
  if (!cookies.has(person)) {
    // The redirect isn't followed, because the cookies are on the answer to the sign-in itself and
    // not on the page it leads to.
    const page = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
    cookies.set(person, page.headers.getSetCookie().join('; '));
  }
  const [method, path] = route.split(' ');
  const headers = { 'Content-Type': 'application/json', Cookie: cookies.get(person)! };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: body && JSON.stringify(body),
  });
  // Read as text first, since an answer needn't be JSON. Only what starts with a brace is parsed;
  // the rest is handed back as it came.
  const text = await answer.text();
  // biome-ignore lint/suspicious/noExplicitAny: answers of many routes.
  return { status: answer.status, said: (text.startsWith('{') ? JSON.parse(text) : text) as any };
}

/**
 * Emil reads the queue here, as these routes ask for the support role.
 */
const list = async (query = '') =>
  (await as('emil', `GET /sys-admin/tickets${query}`)).said.items as TicketRecord[];

test('what people send is on the list, and each side sees how it stands', async () => {
  const bug = { description: 'The table jumps', accessConsent: true, url: 'http://x/app/harbour/Open%20day' };
  const { publicId } = (await as('ben', 'POST /support/bugs', bug)).said;
  expect((await list())[0]).toMatchObject({ publicId, kind: 'BUG', status: 'OPEN' });
  const page = await as('emil', `GET /sys-admin/tickets/${publicId}/page`);
  // The address in the report is decoded, and a folder's address leads to its index.html.
  expect(page.said.filePath).toBe('harbour/Open day/index.html');
  // The two sides use different words: what the staff set to DISMISSED is read as wont-fix under
  // the support routes.
  await as('emil', `PATCH /sys-admin/tickets/${publicId}`, { status: 'DISMISSED' });
  expect((await as('ada', `GET /support/bugs/${publicId}`)).said.status).toBe('wont-fix');

  const kinds = new Set((await list()).map(({ kind }) => kind));
  // The sample reports bring four kinds; BUG and SUPPORT make it six.
  expect(kinds.size).toBe(6);
  for (const { publicId: id } of await list()) {
    // None of these tickets has been opened by Emil, and they close all the same: a missing time
    // of reading doesn't keep a ticket open.
    await as('emil', `PATCH /sys-admin/tickets/${id}`, { status: 'DONE' });
  }
  expect(new Set((await list()).map(({ status }) => status))).toEqual(new Set(['DONE']));
  expect((await as('ada', 'GET /sys-admin/tickets/counts')).said).toEqual({
    open: 0,
    bug: 0,
    support: 0,
    moderation: 0,
  });
});

test('the list of bugs leaves what their pages have logged to each report', async () => {
  const { items } = (await as('ada', 'GET /sys-admin/bugs')).said;
  const whole = (await as('ada', 'GET /support/bugs')).said.items;
  // For both bugs in turn: whether there is a log, and how many errors are listed.
  const logged = (bugs: BugReport[]) =>
    ['BUG-5A0C71E2', 'BUG-C3E9027D'].map((id) => {
      const { consoleLog, consoleErrors = [] } = bugs.find(({ publicId }) => publicId === id)!;
      return [Boolean(consoleLog), consoleErrors.length];
    });
  expect(logged(whole)).toEqual([
    [true, 0],
    [false, 2],
  ]);
  // The log is gone from the first bug, and of the two errors of the second one is left.
  expect(logged(items)).toEqual([
    [false, 0],
    [false, 1],
  ]);
});

test('a reported page is held no longer once the gallery lists it', async () => {
  // The sample record itself says `held: true`, so a false can only come from looking at the
  // gallery's present state whenever the list is asked for.
  const isHeld = async () => (await list()).find(({ publicId }) => publicId === 'REP-6D3B08')!.metadata!.held;
  expect(await isHeld()).toBe(true);
  const { items } = (await as('ada', 'GET /sys-admin/gallery/review?status=HELD')).said;
  const { pageId } = items.find(({ title }: { title: string }) => title === 'The price list');
  await as('ada', `POST /sys-admin/gallery/review/${pageId}`, { decision: 'approve' });
  expect(await isHeld()).toBe(false);
});

test('a question that is asked again stands before newer ones', async () => {
  const ask = async (subject: string) =>
    (await as('ben', 'POST /support/tickets', { category: 'files', subject, description: 'Where is it?' })).said
      .publicId as string;
  const firstTwo = async () => (await list('?kind=SUPPORT')).slice(0, 2).map(({ publicId }) => publicId);
  const first = await ask('My folder');
  // Times are kept to the millisecond. Without the pause both questions could bear the same one,
  // and their order would prove nothing.
  await new Promise((resolve) => setTimeout(resolve, 5));
  const second = await ask('My page');
  expect(await firstTwo()).toEqual([second, first]);
  await new Promise((resolve) => setTimeout(resolve, 5));
  await as('ben', `POST /support/tickets/${first}/messages`, { body: 'It is still gone' });
  // The new message moves the older question to the front, so the order goes by the last words and
  // not by when the ticket began.
  expect(await firstTwo()).toEqual([first, second]);
});

test('a page that somebody reports again after it was dealt with is open again', async () => {
  const report = () => as('ben', 'POST /feed/lantern-night/report', { reason: 'Spam', text: '' });
  // Picks the ticket made by the reports of this test: the sample report of the same kind has an
  // id that begins with REP.
  const one = async () =>
    (await list('?kind=PAGE_REPORT')).find(({ publicId }) => publicId.startsWith('PAGE-'))!;
  await report();
  const { publicId } = await one();
  await as('emil', `PATCH /sys-admin/tickets/${publicId}`, { status: 'DONE' });
  // Closing the ticket also settles the reports behind it, so the count falls to 0.
  expect(await one()).toMatchObject({ status: 'DONE', metadata: { openReports: 0 } });
  await report();
  // The same ticket opens again under its old id, and counts only what came after it was closed.
  expect(await one()).toMatchObject({ publicId, status: 'OPEN', metadata: { openReports: 1 } });

  // Somebody writes while the staff are mending what they have read.
  await as('emil', `GET /sys-admin/tickets/${publicId}`);
  // Puts the next report clearly after the time of reading.
  await new Promise((resolve) => setTimeout(resolve, 5));
  await report();
  // The window that shows it asks again by itself.
  await as('emil', `GET /sys-admin/tickets/${publicId}?again`);
  // Emil's last real reading is older than the second report. Had the request with `again` counted
  // as reading, this would close the ticket over words that nobody has seen.
  await as('emil', `PATCH /sys-admin/tickets/${publicId}`, { status: 'DONE' });
  expect(await one()).toMatchObject({ status: 'OPEN', metadata: { openReports: 1 } });
});

test('what somebody writes to support while their question is being closed is still to be read', async () => {
  const asked = { category: 'other', subject: 'Where is my page?', description: 'It was here.' };
  const { publicId } = (await as('ben', 'POST /support/tickets', asked)).said;
  // Closes and then opens the ticket. The GET does two things: it tells the status, and it counts
  // as reading, on which the second call relies.
  const close = async () => {
    await as('emil', `PATCH /sys-admin/tickets/${publicId}`, { status: 'DONE' });
    return (await as('emil', `GET /sys-admin/tickets/${publicId}`)).said.status;
  };
  await as('emil', `GET /sys-admin/tickets/${publicId}`);
  await new Promise((resolve) => setTimeout(resolve, 5));
  await as('ben', `POST /support/tickets/${publicId}/messages`, { body: 'And another one is gone.' });
  // The first attempt leaves it open because of the unread message. The GET after it reads that
  // message, so the second attempt closes it. The calls run one after the other, as each is
  // awaited within the array.
  expect([await close(), await close()]).toEqual(['OPEN', 'DONE']);
});

test('a report leads to the page that was meant, also when somebody else has its address now', async () => {
  const bug = { description: 'My page is empty', accessConsent: true, url: 'http://x/app/harbour' };
  const { publicId } = (await as('ben', 'POST /support/bugs', bug)).said;
  // The reported address is that of the workspace itself, so there has to be an index.html at its
  // root to be found.
  writeFileSync(join(folder, 'workspaces/harbour/index.html'), '<h1>Harbour</h1>');
  await as('ada', 'PATCH /workspaces/ws-harbour', { slug: 'quay' });
  // Dana's new workspace takes the address that has just become free. A report that kept only the
  // address would now lead to her page.
  expect((await as('dana', 'POST /workspaces', { name: 'Harbour', slug: 'harbour' })).status).toBe(201);
  const { said } = await as('emil', `GET /sys-admin/tickets/${publicId}/page`);
  expect(said.filePath).toBe('quay/index.html');
});

test('a report leads to whoever has sent it, also when they have another address now', async () => {
  const bug = { description: 'The chart is upside down', accessConsent: true, url: '' };
  const { publicId } = (await as('chiara', 'POST /support/bugs', bug)).said;
  const why = 'reasonKind=other&reasonDetails=moved';
  await as('ada', `GET /sys-admin/accounts/lookup?email=chiara@lumivex.test&${why}`);
  await as('ada', 'POST /sys-admin/accounts/chiara/address', { email: 'chiara@quay.test' });
  const { sourceDetail } = (await as('emil', `GET /sys-admin/tickets/${publicId}`)).said;
  // The report was sent under the old address and shows the new one, so the address is looked up
  // by person when the ticket is read.
  expect(sourceDetail).toMatchObject({ reporterEmail: 'chiara@quay.test', replyToVerified: false });
});

test('a repair changes what its preview has shown, in the page and in what people see of it', async () => {
  const path = 'dana/For everybody/How we meet/index.html';
  const { content } = (await as('dana', `GET /files/${encodeURI(path)}`)).said;
  // The text of the first heading, up to the next tag, is what the repair looks for.
  const word = /<h1[^>]*>([^<]+)/.exec(content)![1]!;
  // With a count of 1 only the first occurrence in the page is changed, wherever that is.
  const repair = (dryRun: boolean, reason = 'T-1', find = word) =>
    as('emil', `POST /sys-admin/pages/${pageIdOf(path)}/repair`, {
      edits: [{ find, replace: 'Mended', count: 1 }],
      reason,
      dryRun,
    });
  // Chiara can't open it, and Dana keeps support out at first.
  const bug = { description: 'A slip', accessConsent: true, url: `http://x/app/${encodeURI(path)}` };
  // Chiara agrees to access, but has no role at Dana's page, so her ticket opens nothing. Dana's
  // own ticket may open it, but not while it refuses access to the page.
  await as('chiara', 'POST /support/bugs', bug);
  await as('dana', 'POST /support/bugs/page-error', { ...bug, allowPageAccess: false });
  expect((await repair(true)).status).toBe(403);
  await as('dana', 'POST /support/bugs', bug);
  // The page is open to the staff now, but nothing has been previewed yet, and applying without a
  // preview is a conflict.
  expect((await repair(false)).status).toBe(409);
  expect((await repair(true, '', 'nowhere in it')).said.message).toContain('nowhere in it');
  // A dry run needs no reason. It is the preview that the attempts below are measured against.
  const { preview, wouldRepublish } = (await repair(true, '')).said;
  expect([(preview as RepairedPlace[]).length, wouldRepublish]).toEqual([1, true]);
  // Spaces alone are no reason. The route refuses this before the repair begins, so the preview
  // still holds afterwards.
  expect((await repair(false, ' ')).status).toBe(400);
  // Dana goes on writing: beside the place, and then further down.
  const file = join(folder, 'workspaces', path);
  // The words right before the place are no longer those in the preview, so the repair is refused.
  writeFileSync(file, content.replace(word, `Well, ${word}`));
  expect((await repair(false)).status).toBe(409);
  // Starts from the first content again, which takes "Well, " back out. The new paragraph stands
  // away from the place, so its surroundings are as previewed and the repair goes through.
  writeFileSync(file, content.replace('</body>', '<p>Not published yet</p></body>'));
  expect((await repair(false)).said).toEqual({ versionCreated: 1, republished: true });
  const now = (await as('dana', `GET /files/${encodeURI(path)}`)).said.content;
  expect([now.includes('Mended'), now.includes('Not published yet')]).toEqual([true, true]);
  const site = join(folder, 'workspaces/dana', APP_DIR, 'published');
  const live = readdirSync(site).map((name) => readFileSync(join(site, name), 'utf8'));
  expect(live.some((text) => text.includes('Mended'))).toBe(true);
  // The repair is made in the published copy by itself; Dana's unpublished paragraph stays in her
  // file.
  expect(live.some((text) => text.includes('Not published yet'))).toBe(false);
});

test('a preview also shows what changes only in the older copy on the web', async () => {
  const path = 'dana/For everybody/How we meet/index.html';
  const file = join(folder, 'workspaces', path);
  const content = readFileSync(file, 'utf8');
  // Puts back exactly what it finds. The text stays the same, but the places are still counted,
  // which is all this test needs.
  const edits = [{ find: '<p', replace: '<p', count: 1 }];
  const repair = (dryRun: boolean) =>
    as('emil', `POST /sys-admin/pages/${pageIdOf(path)}/repair`, { edits, reason: 'T-1', dryRun });
  // The first "<p" of the file is now the new paragraph, while in the published copy it is still
  // the old one. One edit thus meets two different places, and the preview has to show both.
  writeFileSync(file, content.replace('<p', '<p class="new">Before it</p><p'));
  const { preview } = (await repair(true)).said;
  expect((preview as RepairedPlace[]).map(({ isLive = false }) => isLive)).toEqual([false, true]);
  expect((await repair(false)).said.republished).toBe(true);
});

test.each([
  ['GET /sys-admin/tickets', 'emil'],
  ['GET /sys-admin/tickets/counts', 'emil'],
  ['GET /sys-admin/support', 'emil'],
  ['GET /sys-admin/moderation', 'ada'],
  ['GET /sys-admin/bugs', 'ada'],
])('%s is there for %s and not for Ben', async (route, reader) => {
  // Ben gets a 404 and not a 403, so the answer doesn't tell him that there is such a route.
  expect([(await as(reader, route)).status, (await as('ben', route)).status]).toEqual([200, 404]);
});
