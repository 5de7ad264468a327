// A page is given to a new class, a student answers it under their own name, and once it is closed nobody does any more.
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { ResponsesList } from '#shared/responses/routes.ts';
import type { Assignment, StudentProgress, TeacherClass } from '#shared/service/classes.ts';
import type { PickInfo } from '#shared/service/gates.ts';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import { testService } from '../test-service.ts';
import { pageIdOf } from '../workspaces/page-id.ts';

/**
 * One service serves all the tests of this file, so what one test leaves behind is there for the
 * next. Several of them use the plan page of the Spring fair, so a count over a page holds only as
 * long as no earlier test has sent answers to it.
 */
const service = testService();
const { folder } = service;

/**
 * Sends one API call, signing the person in afresh each time; with null it goes out without a
 * session, as a student's does. The given headers are spread last, so they win over the defaults.
 */
async function ask(person: string | null, method: string, path: string, body?: object, headers = {}) {
  // The redirect isn't followed, because the session cookies are on the sign-in answer itself and
  // not on the page that it leads to.
  const signedIn = person && (await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' }));
  // A Cookie header takes only name=value, so whatever follows the first semicolon, such as Path
  // or HttpOnly, is cut off.
  const cookies = signedIn ? signedIn.headers.getSetCookie().map((line) => line.split(';')[0]) : [];
  return fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers: {
      cookie: cookies.join('; '),
      origin: service.origin,
      'Content-Type': 'application/json',
      ...headers,
    },
    body: body && JSON.stringify(body),
  });
}

test('from a pasted class to its answers, and to the end', async () => {
  const pagePath = 'harbour/Spring fair/Plan/index.html';
  const pageId = pageIdOf(pagePath);
  const form = { pagePath, formId: 'help', title: 'Helpers', fields: [{ name: 'mail' }] };
  const { writeKey } = await (await ask('ben', 'POST', '/form-keys', form)).json();

  // Chiara is refused for the very page with which Ben succeeds in the next call, so it is the
  // person and not the request that is turned down.
  expect((await ask('chiara', 'POST', '/classes', { pageId, name: 'A', names: ['X'] })).status).toBe(403);
  const made: TeacherClass = await (
    await ask('ben', 'POST', '/classes', { pageId, name: 'Class 8', names: ['Mia', 'Leo'] })
  ).json();
  const wish = { classId: made.id, pageId, title: 'Plan', publishIfNeeded: true };
  const given: Assignment = await (await ask('ben', 'POST', '/assignments', wish)).json();
  // What is sent once more, as no reply came, is there once.
  const sentAgain = await ask('ben', 'POST', '/assignments', { ...wish, title: 'The plan' });
  // The same class and page give the same assignment: its code stays, so a link already handed out
  // still works, while the new title replaces the old one.
  expect(await sentAgain.json()).toMatchObject({ code: given.code, title: 'The plan' });
  const again = await ask('ben', 'POST', '/classes', { pageId, name: 'Class 8', names: ['Mia', 'Leo'] });
  expect((await again.json()).id).toBe(made.id);
  // "Mia" is there already, and " leo" counts as Leo once spaces and case are ignored, so the
  // class still has two members.
  const { members } = await (
    await ask('ben', 'POST', `/classes/${made.id}/members`, { names: ['Mia', ' leo'] })
  ).json();
  expect(members).toHaveLength(2);
  expect(given).toMatchObject({ className: 'Class 8', closedAt: null, counts: { members: 2, answered: 0 } });
  expect(given.link.endsWith(given.code)).toBe(true);

  const info: PickInfo = await (await ask(null, 'GET', given.link)).json();
  expect(info.students.map(({ name }) => name)).toEqual(['Mia', 'Leo']);
  const mia = { ref: info.students[0]!.ref, device: 'd' };
  const { url } = await (await ask(null, 'POST', `${given.link}/pick`, mia)).json();
  expect(new URL(url).host).toContain('harbour.sites.localhost');

  // The ticket travels in the query of the Referer alone. Without that header the answer belongs
  // to nobody by name, though it goes to the same form.
  const answer = (headers: object, key = writeKey) =>
    ask(null, 'POST', `/ds/${key}`, { data: { responses: { mail: 'm@x' } } }, headers);
  // Both are taken while the class is open: the first is counted as Mia's, the second as an
  // unnamed answer. The counts after closing, 1 and 1, rest on these two.
  expect((await answer({ referer: url })).status).toBe(201);
  expect((await answer({})).status).toBe(201);
  const progress: StudentProgress[] = await (
    await ask('ben', 'GET', `/assignments/${given.id}/progress`)
  ).json();
  expect(progress.map(({ name, answeredAt }) => [name, Boolean(answeredAt)])).toEqual([
    ['Mia', true],
    ['Leo', false],
  ]);
  const { submissions }: ResponsesList = await (await ask('ben', 'GET', `/pages/${pageId}/responses`)).json();
  expect(submissions.map((one) => [one.submitterUserDisplayName, one.identityMethod])).toContainEqual([
    'Mia',
    'ROSTER',
  ]);

  const closed: Assignment = await (
    await ask('ben', 'PATCH', `/assignments/${given.id}`, { closed: true })
  ).json();
  expect(closed).toMatchObject({ closedAt: expect.any(String), counts: { answered: 1, unnamedAnswers: 1 } });
  // Nor does whoever leaves the ticket out of the address hand in under another name.
  expect([(await answer({ referer: url })).status, (await answer({})).status]).toEqual([410, 410]);
  // Mia is still in the class, but closing is checked before her name is looked up, hence 410 and
  // not a new ticket.
  expect((await ask(null, 'POST', `${given.link}/pick`, mia)).status).toBe(410);
  // The class's address says nothing about other pages.
  const elsewhere = { ...form, pagePath: 'harbour/Open day/index.html' };
  const other = await (await ask('ben', 'POST', '/form-keys', elsewhere)).json();
  // The ticket was made for the plan page and is looked up together with the page, so here it
  // names nobody, and the closed class doesn't hold up this answer.
  expect((await answer({ referer: url }, other.writeKey)).status).toBe(201);

  // The page has two answers by now, Mia's and the unnamed one. Taking Mia out together with hers
  // has to leave exactly one.
  const gone = `/classes/${made.id}/members/${made.members[0]!.id}?deleteAnswers=true`;
  await ask('ben', 'DELETE', gone);
  const left: ResponsesList = await (await ask('ben', 'GET', `/pages/${pageId}/responses`)).json();
  expect(left.total).toBe(1);
});

test('who is taken out of the class and put in again while they answer still has their name', async () => {
  const pagePath = 'harbour/Spring fair/Budget/index.html';
  const pageId = pageIdOf(pagePath);
  const form = { pagePath, formId: 'sum', title: 'Sums', fields: [{ name: 'sum' }] };
  const { writeKey } = await (await ask('ben', 'POST', '/form-keys', form)).json();
  const made: TeacherClass = await (
    await ask('ben', 'POST', '/classes', { pageId, name: 'Class 9', names: ['Ida', 'Jon'] })
  ).json();
  const wish = { classId: made.id, pageId, title: null, publishIfNeeded: true };
  const given: Assignment = await (await ask('ben', 'POST', '/assignments', wish)).json();
  // Both pick their names before anybody is taken out, so their tickets carry the ids of the old
  // members. Each uses their own ref as device, so their tries are counted apart.
  const [ida, jon] = await Promise.all(
    made.members.map(async ({ id: ref }) => {
      const { url } = await (await ask(null, 'POST', `${given.link}/pick`, { ref, device: ref })).json();
      return url as string;
    }),
  );
  for (const { id } of made.members) await ask('ben', 'DELETE', `/classes/${made.id}/members/${id}`);
  // Ida returns under a new entry, while Jon is replaced by John. Ida's ticket finds the new Ida
  // by name; Jon's finds neither id nor name and falls back on the name that was picked.
  await ask('ben', 'POST', `/classes/${made.id}/members`, { names: ['Ida', 'John'] });
  for (const referer of [ida, jon])
    await ask(null, 'POST', `/ds/${writeKey}`, { data: { responses: { sum: referer } } }, { referer });
  const { submissions }: ResponsesList = await (await ask('ben', 'GET', `/pages/${pageId}/responses`)).json();
  expect(submissions.map((one) => one.submitterUserDisplayName).sort()).toEqual(['Ida', 'Jon']);
  const progress: StudentProgress[] = await (
    await ask('ben', 'GET', `/assignments/${given.id}/progress`)
  ).json();
  // Progress lists those who are in the class now, Ida and John. Jon's answer is kept under his
  // name but isn't credited to John.
  expect(progress.map(({ answeredAt }) => Boolean(answeredAt))).toEqual([true, false]);

  // Taken out by mistake once they had answered.
  const now = async (names: string[]): Promise<TeacherClass> =>
    (await ask('ben', 'POST', `/classes/${made.id}/members`, { names })).json();
  // Adding no names changes nothing and returns the class as it stands, which is how the current
  // ids are found.
  for (const { id } of (await now([])).members) await ask('ben', 'DELETE', `/classes/${made.id}/members/${id}`);
  // Case doesn't matter for getting an answer back, so "jon" has Jon's. Two Idas in one list are
  // two students, and the one earlier answer goes to the first of them only.
  await now(['jon', 'Ida', 'Ida', 'Kim']);
  const after: StudentProgress[] = await (await ask('ben', 'GET', `/assignments/${given.id}/progress`)).json();
  expect(after.map(({ name, answeredAt }) => `${name} ${Boolean(answeredAt)}`)).toEqual([
    'jon true',
    'Ida true',
    'Ida false',
    'Kim false',
  ]);
});

test('a class that a colleague deletes with its answers leaves those that the colleague may not read, or may only read', async () => {
  const names = ['Open', 'Closed', 'Read'];
  const pages = names.map((name) => `harbour/Tests/${name}.html`);
  let made: TeacherClass | undefined;
  for (const pagePath of pages) {
    const pageId = pageIdOf(pagePath);
    await ask('dana', 'POST', `/files/${pagePath}`, { content: '<p>Test</p>' });
    const form = { pagePath, formId: 'f', title: pagePath, fields: [{ name: 'mail' }] };
    const { writeKey } = await (await ask('dana', 'POST', '/form-keys', form)).json();
    // The class is made with the first page only; the other two pages are given to that same
    // class.
    made ??= (await (
      await ask('dana', 'POST', '/classes', { pageId, name: 'Class 5', names: ['Tom'] })
    ).json()) as TeacherClass;
    const wish = { classId: made.id, pageId, publishIfNeeded: true };
    const given: Assignment = await (await ask('dana', 'POST', '/assignments', wish)).json();
    const info: PickInfo = await (await ask(null, 'GET', given.link)).json();
    const pick = { ref: info.students[0]!.ref, device: 'd' };
    const { url } = await (await ask(null, 'POST', `${given.link}/pick`, pick)).json();
    await ask(null, 'POST', `/ds/${writeKey}`, { data: { responses: { mail: 't' } } }, { referer: url });
  }
  const datasets = await (await ask('dana', 'GET', '/datasets?workspaceId=ws-harbour')).json();
  for (const page of pages.slice(1)) {
    // The dataset bears the title of its form, which was set to the page's path above, so the path
    // finds it.
    const { id } = datasets.find(({ name }: { name: string }) => name === page);
    await ask('dana', 'PATCH', `/datasets/${id}/access-scope`, { accessScope: 'MEMBERS' });
    // Ben gets no access to "Closed" but may read "Read"; "Open" keeps the access it was made
    // with.
    if (page === pages[2])
      await ask('dana', 'POST', `/datasets/${id}/members`, { userId: 'ben', role: 'READER' });
  }

  // Dana does the counting, since Ben can't see the answers of every page.
  const counts = async () =>
    Promise.all(
      pages.map(async (page) => {
        const list = await ask('dana', 'GET', `/pages/${encodeURIComponent(pageIdOf(page))}/responses`);
        return ((await list.json()) as ResponsesList).submissions.length;
      }),
    );
  expect(await counts()).toEqual([1, 1, 1]);
  await ask('ben', 'DELETE', `/classes/${made!.id}?deleteAnswers=true`);
  // Of the three answers, only the one that Ben may delete is gone.
  expect(await counts()).toEqual([0, 1, 1]);
});

test('whoever opens the link of a page gets no list without end', async () => {
  const names = (count: number) => Array.from({ length: count }, (_, at) => `Pupil ${at}`);
  const make = (count: number) => {
    const pageId = pageIdOf('harbour/Spring fair/Plan/index.html');
    return ask('ben', 'POST', '/classes', { pageId, name: 'Everybody', names: names(count) });
  };
  expect((await make(1001)).status).toBe(400);
  const { id } = (await (await make(999)).json()) as TeacherClass;
  // These calls have to run one after another. From 999 members, two new names would make 1001 and
  // are refused as a whole; Mia with the known "Pupil 1" makes 1000, which is allowed; then Leo is
  // one too many.
  const add = async (...more: string[]) =>
    (await ask('ben', 'POST', `/classes/${id}/members`, { names: more })).status;
  expect([await add('Mia', 'Leo'), await add('Mia', 'Pupil 1'), await add('Leo')]).toEqual([400, 200, 400]);
});

test('a class that couldn’t be kept is kept once it is sent again', async () => {
  await ask('ben', 'GET', '/classes');
  const book = join(folder, 'workspaces/harbour', APP_DIR, 'classes.json');
  rmSync(book, { force: true });
  // A folder that isn't empty takes the place of the file, so writing the book fails.
  mkdirSync(join(book, 'in the way'), { recursive: true });
  const made = { pageId: pageIdOf('harbour/Spring fair/Plan/index.html'), name: 'The choir', names: ['Ida'] };
  // The failed class mustn't linger in memory, or the second try would pass for a repetition and
  // never reach the file.
  expect((await ask('ben', 'POST', '/classes', made)).ok).toBe(false);
  rmSync(book, { recursive: true });
  expect((await ask('ben', 'POST', '/classes', made)).ok).toBe(true);
  // Two parts mean that the name occurs exactly once: a class kept twice would give three, a lost
  // one a single part.
  expect(readFileSync(book, 'utf8').split('The choir')).toHaveLength(2);
});
