// What somebody gets who has asked for a page, and what its owner is told that they give.
import { expect, test } from 'vitest';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';

const service = testService();

/**
 * `route` is a method and a path with plain names, which are encoded here. An answer without JSON
 * gives null in `said`, so a refusal can be checked by its code alone.
 */
async function ask(person: string, route: string, body?: object) {
  const cookie = await cookieOf(service.origin, person);
  const [method, path] = route.split(' ');
  const headers = { cookie, 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${encodeURI(path!)}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  return { code: answer.status, said: await answer.json().catch(() => null) };
}

const write = (path: string) => ask('ada', `POST /files/ada/${path}`, { content: 'Hello' });
const reads = async (path: string) => (await ask('emil', `GET /files/ada/${path}`)).code === 200;

/** Emil asks for an address; answers the request's own route. */
async function askFor(place: string, role = 'VIEWER'): Promise<string> {
  const link = encodeURI(`http://localhost/app/ada/${place}`);
  // The service lets five requests of one person wait at once. Tests that don't approve theirs
  // leave it waiting, so many more of them would end in a 429.
  await ask('emil', 'POST /access-requests', { link, role });
  const { said } = await ask('ada', 'GET /notifications');
  // All tests share ada's notices, so the first of this type has to be the latest.
  const { resourceId } = said.find(({ type }: { type: string }) => type === 'access_request');
  return `/access-requests/${resourceId}`;
}

// Club/Day holds nothing but its main page, so the page stands for the folder and the project is
// what is around it, Club. Tea has a list beside its main page, so the project is Tea itself.
// Papers has no main page: nothing can be given as a page, and approving answers 400.
test.each([
  // what lies there, what Emil asks for, what the owner reads, what he reads then and what not
  [
    'a folder of papers',
    'Papers/Pay.html Papers/May.html',
    'Papers',
    'Papers',
    null,
    'Papers',
    '',
    'Papers/Pay.html',
  ],
  [
    'with a main page',
    'Trip/index.html Trip/Pay.html',
    'Trip',
    'Trip',
    true,
    'Trip',
    'Trip/index.html',
    'Trip/Pay.html',
  ],
  [
    'with that alone',
    'Club/Day/index.html',
    'Club/Day',
    'Day',
    true,
    'Club',
    'Club/Day/index.html',
    'Club/Day/Later.html',
  ],
  [
    'beside a list',
    'Tea/index.html Tea/pay.csv',
    'Tea/index.html',
    'Tea',
    true,
    'Tea',
    'Tea/index.html',
    'Tea/pay.csv',
  ],
  [
    'one of several',
    'Log/May.html Log/Pay.html',
    'Log/May.html',
    'May',
    true,
    'Log',
    'Log/May.html',
    'Log/Pay.html',
  ],
])('“only this page” of %s', async (_what, there, asked, name, canShare, project, given, kept) => {
  for (const path of there.split(' ')) await write(path);
  const request = await askFor(asked);
  const { said } = await ask('ada', `GET ${request}`);
  expect(said).toMatchObject({
    page: { name, canShare: canShare === true },
    project: { name: project, canShare: true },
  });
  const { code } = await ask('ada', `POST ${request}/approve`, { role: 'VIEWER', scope: 'page' });
  expect(code).toBe(canShare ? 200 : 400);
  if (given) {
    expect(await reads(given)).toBe(true);
    const told = (await ask('emil', 'GET /notifications')).said;
    // The notice leads to what was given, not to what was asked for: a request for Trip ends at
    // Trip/index.html.
    expect(told.find(({ type }: { type: string }) => type === 'access_granted').deepLink).toBe(
      `/app/ada/${given}`,
    );
  }
  // It may come to lie there later.
  await write(kept);
  // Emil was given the file and not its folder. Club/Day/Later.html is written for the first time
  // after the approval, and still stays closed to him.
  expect(await reads(kept)).toBe(false);
});

test('the old address of a page that has another name by now shows its owner that name', async () => {
  await write('Year/Holiday.html');
  await write('Year/Notes.html');
  await ask('ada', 'POST /items/rename', { path: 'ada/Year/Holiday.html', newName: 'Salaries.html' });
  // The request is made with the old address, after the renaming. Its name comes from that address
  // at first, and is looked up anew when the owner reads it.
  const { said } = await ask('ada', `GET ${await askFor('Year/Holiday.html')}`);
  expect(said.page).toEqual({ name: 'Salaries', canShare: true });
});

test('whoever was let in to read goes on reading when the page’s link lets others edit, and has no less than it', async () => {
  await write('Plans/Boat.html');
  await write('Plans/House.html');
  const path = 'ada/Plans/Boat.html';
  const approve = { role: 'VIEWER', scope: 'page' };
  await ask('ada', `POST ${await askFor('Plans/Boat.html')}/approve`, approve);
  const writes = async (person: string) =>
    (await ask(person, `POST /files/${path}`, { content: 'Mine' })).code === 200;
  // Approving a single page also turns on a link for it where there is none, so there is one to
  // change here.
  const { said: link } = await ask('ada', `GET /share-links?path=${path}`);
  const change = (role: string) =>
    ask('ada', `PATCH /share-links/${link.id}`, { role, includeResponses: true });
  await ask('chiara', `POST /share-links/${link.url.split('/s/')[1]}/open`, {});
  await change('EDITOR');
  // Chiara came through the link and follows its role. Emil was let in as a reader by name, and
  // stays one.
  expect([await writes('emil'), await writes('chiara')]).toEqual([false, true]);
  const { said } = await ask('emil', `GET /files/${path}`);
  expect(said.permissions).toMatchObject({ write: false, responses: false });
  await change('VIEWER');
  expect([await writes('emil'), await writes('chiara')]).toEqual([false, false]);
  await ask('ada', `DELETE /share-links/${link.id}`);
  // Emil has the page only as long as its link is on, although he was let in by name.
  expect(await reads('Plans/Boat.html')).toBe(false);
});
