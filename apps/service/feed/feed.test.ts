// The public feed over the service's own routes, as visitors, authors and people with an account use it.
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import type { ClonedPage, FeedAnswer, FeedItem } from '#shared/service/feed.ts';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';

/**
 * One service with one folder serves all tests here, and what a test publishes stays for the next.
 * So the tests use folders of different names, and the one that counts the samples comes first.
 */
const service = testService();
const { folder } = service;
let ben: string;

beforeAll(async () => {
  ben = await signIn('ben');
});

async function signIn(person: string): Promise<string> {
  return await cookieOf(service.origin, person);
}

/**
 * The route is split at its space into method and path, so spaces within the path must be encoded.
 * The status isn't checked: a refusal comes back as its JSON, and tests look for statusCode in it.
 * Without a body nothing is sent, as fetch allows none with GET.
 */
async function ask<Answer>(route: string, body?: object, cookie = ''): Promise<Answer> {
  const [method, path] = route.split(' ');
  const headers = { cookie, 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: body && JSON.stringify(body),
  });
  return (await answer.json()) as Answer;
}

const list = (query: string, cookie?: string) =>
  ask<FeedAnswer>(`GET /feed?type=all&${query}`, undefined, cookie);
const titles = ({ items }: FeedAnswer) => items.map(({ title }) => title);
const fileOf = (path: string) => join(folder, 'workspaces', path);

/**
 * Writes straight to the disk, as if the file had been there before, and makes the folders above
 * it where they are missing.
 */
function write(path: string, text: string): void {
  mkdirSync(join(fileOf(path), '..'), { recursive: true });
  writeFileSync(fileOf(path), text);
}

test('the samples fill it: each part of the list goes on where the last one ended', async () => {
  const whole = await list('limit=50');
  expect(whole.items).toHaveLength(16);
  expect(whole.categories).toHaveLength(6);
  expect(whole.items.filter(({ mature }) => mature)).toHaveLength(1);

  const parts: string[] = [];
  // Starts without a cursor and goes on until a part has none. A cursor that is missing altogether
  // counts as null, so the loop ends then, too.
  for (let cursor: string | null | undefined = ''; cursor !== null; ) {
    const part: FeedAnswer = await list(`limit=24${cursor ? `&cursor=${encodeURIComponent(cursor)}` : ''}`);
    parts.push(...titles(part));
    cursor = part.nextCursor ?? null;
  }
  // Compares the order as well, so a page that is left out or shown twice between two parts fails
  // here.
  expect(parts).toEqual(titles(whole));
});

// The last value is either the exact titles or, as a number, the fewest pages that must be found.
test.each([
  ['the words of a page', 'q=Bell+lanterns', ['Lantern night']],
  ['its name, before others that speak of it', 'q=open+day&limit=1', ['Open day']],
  ['its author', 'q=okafor+bread', ['Bread for beginners']],
  ['a category', 'category=events&q=wine', ['Wine after dark']],
  ['a language that nobody has written in shows what there is', 'lang=fr&onlyNativeLanguage=1&q=moon', 1],
  ['a workspace', 'ws_ids=ws-harbour', ['Open day']],
])('found by %s', async (_, query, found) => {
  const answer = titles(await list(query));
  // For a number, both sides become true or false: with 1 wanted and 3 found, true is compared
  // with true. Otherwise the titles themselves are compared.
  expect(typeof found === 'number' ? answer.length >= found : answer).toEqual(
    typeof found === 'number' || found,
  );
});

test('a page is in it while everybody may find it, and its address says nothing of its unlisted one', async () => {
  write('ben/Kites/index.html', '<h1>Kites</h1>');
  const publish = (visibility: string) =>
    ask<{ token: string | null }>(
      'POST /workspaces/ws-ben/folders/Kites/publish',
      { visibility, feedListed: visibility === 'public' },
      ben,
    );
  await publish('public');
  // Read while the page is still public. The token comes with the second publishing and is then
  // looked for in this earlier answer.
  const item = (await list('q=kites')).items[0]!;
  expect(item).toMatchObject({ title: 'Kites', author: { displayName: 'Ben Okafor' } });
  const { token } = await publish('unlisted');
  expect(titles(await list('q=kites'))).toEqual([]);
  expect(JSON.stringify(item)).not.toContain(token);
  // The page leaves the list and its own address in the feed alike.
  expect(await ask(`GET /feed/${item.slug}`)).toMatchObject({ statusCode: 404 });
});

test('each person and each browser likes a page once, and takes it back', async () => {
  const like = (anonId: string, cookie?: string) => ask('POST /feed/lantern-night/like', { anonId }, cookie);
  // The samples come with likes, so the test counts from whatever number is there at the start.
  const { likeCount } = await ask<FeedItem>('GET /feed/lantern-night');
  const [first, second] = ['browser-0001', 'browser-0002'];
  expect(await like(first)).toEqual({ liked: true, likeCount: likeCount + 1 });
  expect(await like(second)).toEqual({ liked: true, likeCount: likeCount + 2 });
  expect(await ask(`GET /feed/lantern-night?anonId=${first}`)).toMatchObject({ likedByMe: true });
  // The same browser again takes back its own like and leaves that of the second one. Ben's call
  // below sends the same anonId, but his account goes before it: his old like is taken back, and
  // the count is where it began, 1 more for the second browser and 1 less for him.
  expect(await like(first)).toEqual({ liked: false, likeCount: likeCount + 1 });
  // Ben has liked it with his account from the beginning.
  expect(await like(first, ben)).toEqual({ liked: false, likeCount });
  expect(await like('no')).toMatchObject({ statusCode: 400 });
});

test('a copy has what visitors see, with the pictures from elsewhere', async () => {
  write(
    'ben/Trips/index.html',
    '<h1>Trips</h1><img src="../Post/map.svg"><img src="/api/v1/media/raw/ben/Post/sea.svg">',
  );
  const card = (dataset: string) =>
    `<div data-lumivex-card="booking" data-lumivex-dataset-id="${dataset}"></div>`;
  // The copy keeps the two pages in the same places to each other, so this link has to stay as it
  // was written.
  const back = '<a href="../index.html">Back</a>';
  // Lies one folder deeper than the main page, so its picture needs another relative address in
  // the copy.
  write('ben/Trips/more/list.html', `${back}<img src="../../Post/map.svg">${card('bk_ben')}`);
  write('ben/Post/map.svg', '<svg id="map"/>');
  write('ben/Post/sea.svg', '<svg id="sea"/>');
  // Files outside the published folder are named in the wish to be published with it.
  const files = ['../Post/map.svg', '../Post/sea.svg'];
  const wish = { visibility: 'public', feedListed: true, files };
  await ask('POST /workspaces/ws-ben/folders/Trips/publish', wish, ben);
  // Changed after the publishing and not published again. A copy made from the author's folder
  // would show this text.
  write('ben/Trips/index.html', 'not published');

  // The search looks at the words of pages, too, so the right one is picked by its exact title.
  const { slug } = (await list('q=trips')).items.find(({ title }) => title === 'Trips')!;
  const copy = await ask<ClonedPage>(`POST /feed/${slug}/clone`, {}, await signIn('emil'));
  expect(copy).toEqual({
    workspaceSlug: 'emil',
    folderSlug: 'Trips',
    editorPath: '/app/emil/Trips/index.html',
  });
  const read = (name: string) => readFileSync(fileOf(`emil/Trips/${name}`), 'utf8');
  // The picture with a relative address and the one with the service's media address both end in
  // the same folder of the copy.
  expect(read('index.html')).toBe('<h1>Trips</h1><img src="_included/map.svg"><img src="_included/sea.svg">');
  // Whoever books there books with the person who has the copy.
  expect(read('more/list.html')).toBe(`${back}<img src="../_included/map.svg">${card('ws-emil')}`);
  expect(readdirSync(fileOf('emil/Trips/_included')).sort()).toEqual(['map.svg', 'sea.svg']);
});

test('a copy that gets another name before all of it is there is whole', async () => {
  // Enough files for the renaming below to fall into the middle of the copying.
  const pages = Array.from({ length: 80 }, (_, at) => `stop ${at}.html`);
  write('ben/Tour/index.html', '<h1>Tour</h1>');
  for (const page of pages) write(`ben/Tour/${page}`, page);
  const wish = { visibility: 'public', feedListed: true };
  await ask('POST /workspaces/ws-ben/folders/Tour/publish', wish, ben);
  const { slug } = (await list('q=tour')).items.find(({ title }) => title === 'Tour')!;
  const emil = await signIn('emil');
  // Not awaited yet, since the renaming has to happen while this call is still at work.
  const copied = ask<ClonedPage>(`POST /feed/${slug}/clone`, {}, emil);
  // Looks every millisecond until one of the pages is there, which shows that the folder has been
  // made and is being filled.
  await expect.poll(() => existsSync(fileOf('emil/Tour/stop 3.html')), { interval: 1 }).toBe(true);
  await ask('POST /items/rename', { path: 'emil/Tour', newName: 'Our tour' }, emil);
  expect((await copied).folderSlug).toBe('Our tour');
  // The 80 pages and index.html. Files written to the old name would be missing here and would
  // bring back the old folder, which the next line looks for.
  expect(readdirSync(fileOf('emil/Our tour'))).toHaveLength(pages.length + 1);
  expect(existsSync(fileOf('emil/Tour'))).toBe(false);
});

test('a reader finds nothing of whom they have blocked, and others do', async () => {
  const reader = await signIn('chiara');
  const find = async (cookie: string) => titles(await list('q=okafor', cookie)).length;
  // Shows that there is something to find, or the zero after the blocking would prove nothing.
  expect(await find(reader)).toBeGreaterThan(0);
  await ask('POST /safety/block', { userId: 'ben' }, reader);
  expect(await find(reader)).toBe(0);
  // Blocking changes the list for the one who blocked: Ben still finds his own pages.
  expect(await find(ben)).toBeGreaterThan(0);
});

test('whoever reports one page over and over pushes out no report of another', async () => {
  const report = (slug: string, text: string) => ask(`POST /feed/${slug}/report`, { reason: 'other', text });
  const { slug } = (await list('q=wine')).items[0]!;
  await report('lantern-night', 'It shows my address');
  // Sixty reports of one page, of which the last 50 are to stay. With the one of the other page
  // that makes 51, the oldest still first and 59 at the end.
  for (let count = 0; count < 60; count++) await report(slug, `${count}`);
  const { reports } = JSON.parse(readFileSync(join(folder, 'feed.json'), 'utf8'));
  const texts: string[] = reports.map(({ text }: { text: string }) => text);
  expect([texts[0], texts.length, texts.at(-1)]).toEqual(['It shows my address', 51, '59']);
});

test('a page whose photo alone is another one has another picture on its card', async () => {
  const picture = async (photo: string) => {
    write('ben/Boats/index.html', '<h1>Boats</h1><img src="photo.svg">');
    write('ben/Boats/photo.svg', photo);
    const wish = { visibility: 'public', feedListed: true };
    await ask('POST /workspaces/ws-ben/folders/Boats/publish', wish, ben);
    return (await list('q=boats')).items.find(({ title }) => title === 'Boats')!.picture;
  };
  const first = await picture('<svg id="sail"/>');
  // The text of the page is the same in all three rounds, so the photo alone makes the difference.
  // With the first photo again the address is the first again: it depends on what is in the files
  // and not on when they were published.
  expect(await picture('<svg id="oars"/>')).not.toBe(first);
  expect(await picture('<svg id="sail"/>')).toBe(first);
});

test('a folder’s main page that was published alone has the folder’s name', async () => {
  write('ben/Regatta/index.html', '<h1>Boats race</h1>');
  const wish = { file: 'index.html', visibility: 'public', feedListed: true };
  await ask('POST /workspaces/ws-ben/folders/Regatta/publish/file', wish, ben);
  // Found by a word of its heading, but listed under the name of the folder.
  expect(titles(await list('q=race+okafor'))).toEqual(['Regatta']);
});

test('a page that was published alone is in it, and the copy of an old one keeps its accents', async () => {
  write('ben/Recipes/menu.html', '');
  // Written again as Latin-1, where é is a single byte that is not valid UTF-8 here. The line
  // before has made the folder.
  writeFileSync(fileOf('ben/Recipes/menu.html'), Buffer.from('<h1>Café menu</h1>', 'latin1'));
  // Called without a value, feedListed is undefined, and JSON leaves it out, so the request looks
  // like one that doesn't know of the feed.
  const publish = (feedListed?: boolean) =>
    ask(
      'POST /workspaces/ws-ben/folders/Recipes/publish/file',
      { file: 'menu.html', visibility: 'public', feedListed },
      ben,
    );
  // Such a page may have been published before anybody could ask for it to be listed.
  await publish();
  // Public alone is not enough to be listed.
  expect(titles(await list('q=menu+okafor'))).toEqual([]);
  await publish(true);
  const { slug } = (await list('q=menu+okafor')).items[0]!;
  const { folderSlug } = await ask<ClonedPage>(`POST /feed/${slug}/clone`, {}, await signIn('emil'));
  // The page was menu.html and alone, so it is the index.html of its copy. The accent is there
  // only if the old bytes were read in their own encoding.
  expect(readFileSync(fileOf(`emil/${folderSlug}/index.html`), 'utf8')).toContain('Café menu');
});

test('the forms of a copy collect for whoever has it', async () => {
  const { slug } = (await list('ws_ids=ws-harbour')).items[0]!;
  await ask(`POST /feed/${slug}/clone`, {}, await signIn('emil'));
  // Reads the key that the form writes with from the page of the sample and from its copy, which
  // has the same folder name.
  const keys = ['harbour', 'emil'].map((workspace) => {
    const page = readFileSync(fileOf(`${workspace}/Open day/index.html`), 'utf8');
    return /data-lx-write-key-id="([^"]+)/.exec(page)?.[1];
  });
  // Both must have a key. If one were missing, the two would differ as well, and the next line
  // would pass for the wrong reason.
  expect(keys.every(Boolean)).toBe(true);
  expect(keys[0]).not.toBe(keys[1]);
});
