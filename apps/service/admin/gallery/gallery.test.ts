// The public gallery as staff order it and decide about held pages, and as visitors then see it.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import type { CuratedData, ReviewAnswer } from '#shared/service/admin/gallery.ts';
import { testService } from '../../test-service.ts';
import { asksOf } from '../test-asks.ts';

/**
 * One service and its folder serve all the tests here, so they build on each other in this order:
 * what one test lists, hides or renames is still so in the next, and a test run alone can meet
 * other pages.
 */
const service = testService();
const { folder } = service;
const { signIn, ask } = asksOf(() => service);
let ada: string;
let dana: string;

beforeAll(async () => {
  [ada, dana] = [await signIn('ada'), await signIn('dana')];
});

const GALLERY = '/sys-admin/gallery';
const titles = ({ items }: { items: readonly { title: string }[] }) => items.map(({ title }) => title);
/**
 * The empty name stands where others pass a sign-in, so this is what somebody without an account
 * gets. The feed is asked for 50 pages; a title beyond them would look like a hidden one.
 */
const visitorsSee = async (query = '') => titles((await ask('', `GET /feed?limit=50&${query}`)).said);
const curated = async (): Promise<CuratedData> => (await ask(ada, `GET ${GALLERY}/curated`)).said;
const review = async (status: string): Promise<ReviewAnswer> =>
  (await ask(ada, `GET ${GALLERY}/review?status=${status}`)).said;
const decide = (pageId: string, decision: string) => ask(ada, `POST ${GALLERY}/review/${pageId}`, { decision });
/**
 * The lookup is a check as well: when no page of that title has the status, `find` gives undefined
 * and reading `pageId` throws. Ask anew after a page's words have changed, as its id is then
 * another.
 */
const idOf = async (status: string, title: string) =>
  (await review(status)).items.find((page) => page.title === title)!.pageId;
/**
 * Encoding turns the slashes of the path into %2F, so that the folder stays one part of the
 * address.
 */
const publish = (path: string) =>
  ask(dana, `POST /workspaces/ws-dana/folders/${encodeURIComponent(path)}/publish`, {
    visibility: 'public',
    feedListed: true,
  });

test('visitors see the staff’s order, and what a colleague has changed meanwhile stays', async () => {
  const { items } = await curated();
  const ids = items.map(({ pageId }) => pageId);
  const [first, second, ...others] = ids;
  await ask(ada, `POST ${GALLERY}/curated/remove`, { pageId: second });
  const found = (await ask(ada, `GET ${GALLERY}/candidates?q=reading list`)).said.items[0];
  await ask(ada, `POST ${GALLERY}/curated`, { pageId: found.publicId });
  // The order sent is out of date on purpose. With A, B, C, D in the list, B is taken out and
  // Reading list added, then B, C, D, A is sent. The answer is C, D, A, Reading list: B doesn't
  // come back, and the page that the order doesn't name goes last.
  const { said } = await ask(ada, `PUT ${GALLERY}/curated/order`, { pageIds: [second, ...others, first] });
  const expected = [...others, first].map((id) => items.find(({ pageId }) => pageId === id)!.title);
  expect(titles(said)).toEqual([...expected, 'Reading list']);
  expect(await visitorsSee('curated=1')).toEqual(titles(said));
});

test('the list takes so many pages and no more', async () => {
  const { items: all } = (await ask(ada, `GET ${GALLERY}/candidates`)).said;
  const answers: number[] = [];
  // One after the other, so that each answer depends on how full the list has become.
  for (const { publicId } of all)
    answers.push((await ask(ada, `POST ${GALLERY}/curated`, { pageId: publicId })).status);
  const { items, most } = await curated();
  // Both numbers must occur: 200 while there is room and 409 afterwards. There must be more
  // candidates than free places for this to hold.
  expect([items.length, new Set(answers)]).toEqual([most, new Set([200, 409])]);
});

test('a page is found by its address on the web and in the app', async () => {
  const { items } = (await ask(ada, `GET ${GALLERY}/candidates?q=lantern`)).said;
  const inApp = 'https://lumivex.test/app/dana/For%20everybody/Lantern%20night/index.html';
  for (const address of [items[0].url, `${items[0].url}/`, inApp]) {
    const { said } = await ask(ada, `GET ${GALLERY}/candidates?page=${encodeURIComponent(address)}`);
    // The address is part of what is compared, so that a failure tells which of the three wasn't
    // found.
    expect([address, titles(said)]).toEqual([address, ['Lantern night']]);
  }
});

test('a held page shows once it is listed, for the words that were seen', async () => {
  const title = 'Learn to swim';
  expect(await visitorsSee()).not.toContain(title);
  const pageId = await idOf('HELD', title);
  // Three samples begin as held, one as approved and one as hidden. Approving this one moves it
  // from the first count to the second: 2, 2 and 1.
  expect((await decide(pageId, 'approve')).said.counts).toEqual({ HELD: 2, APPROVED: 2, KEPT_HIDDEN: 1 });
  expect(await visitorsSee()).toContain(title);
  const { items } = (await ask('', 'GET /feed?limit=50')).said as {
    items: { title: string; publicId: string }[];
  };
  const byItself = `GET /feed/${items.find((one) => one.title === title)!.publicId}`;
  expect((await ask('', byItself)).status).toBe(200);

  const place = join(folder, 'workspaces/dana/For everybody', title, 'index.html');
  // Other words give another digest in `contentOf`, which isn't among those in `seen`. So the page
  // waits again although its decision is still to approve. Its title stays, whatever the heading
  // says.
  writeFileSync(place, '<h1>Win a swimming pool</h1>');
  await publish(`For everybody/${title}`);
  expect(await visitorsSee()).not.toContain(title);
  expect((await ask('', byItself)).status).toBe(404);
  // The id from before the change is refused, so that nobody approves words that they haven't
  // seen. The id looked up afterwards works.
  expect((await decide(pageId, 'approve')).status).toBe(409);
  expect((await decide(await idOf('HELD', title), 'approve')).status).toBe(200);
  expect(await visitorsSee()).toContain(title);
});

test('each of two pages of one folder is listed for its own words', async () => {
  const within = join(folder, 'workspaces/dana/For everybody/Learn to swim/Prices');
  mkdirSync(within);
  writeFileSync(join(within, 'index.html'), '<h1>Prices</h1>');
  await publish('For everybody/Learn to swim/Prices');
  // No sample names this folder. It is held because its page lies inside Learn to swim, whose
  // record speaks against everything within.
  expect(await visitorsSee()).not.toContain('Prices');
  await decide(await idOf('HELD', 'Prices'), 'approve');
  // Both pages share that one record. Approving the second adds its digest to `seen` beside the
  // first; if it took the first one's place, Learn to swim would wait again.
  expect(await visitorsSee()).toEqual(expect.arrayContaining(['Prices', 'Learn to swim']));
});

test('a page that is kept out stays out under another name and another link', async () => {
  await decide(await idOf('HELD', 'Budget for the fair'), 'hide');
  const path = 'For everybody/Budget for the fair';
  const down = await ask(dana, `DELETE /workspaces/ws-dana/folders/${encodeURIComponent(path)}/publish`);
  expect(down.status).toBe(200);
  await ask(dana, 'POST /items/rename', { path: `dana/${path}`, newName: 'Fair money' });
  await publish('For everybody/Fair money');
  // The next check would also pass if publishing had failed. This one shows that the page is there
  // under its new name and still hidden.
  expect(titles(await review('KEPT_HIDDEN'))).toContain('Fair money');
  expect(await visitorsSee()).not.toContain('Fair money');
});

test('what is held or kept out doesn’t come back with the folder around it', async () => {
  const around = 'For everybody';
  await publish(around);
  expect(await visitorsSee()).not.toContain(around);
  // The folder around holds pages of several records, and a single hidden one among them hides the
  // whole. Approving it changes each of these records, so the earlier decision to hide Fair money
  // gives way too.
  await decide(await idOf('KEPT_HIDDEN', around), 'approve');
  expect(await visitorsSee()).toContain(around);
});
