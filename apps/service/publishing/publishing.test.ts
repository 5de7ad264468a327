// Publishing over the service's own routes, looked at as a stranger sees it: by another host, and without a session.
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { ResponsesList } from '#shared/responses/routes.ts';
import {
  folderInRoute,
  type PublishedFile,
  type PublishResult,
  type PublishStatus,
  type PublishValidation,
} from '#shared/service/publishing.ts';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { type Service, startService } from '../service.ts';
import { cookieOf } from '../test-cookies.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import { usedFiles } from './used-files.ts';

/**
 * One service over one temporary folder serves all tests, in their order. What a test leaves
 * outside `Night market` is still there for the next one, which is why many of them tidy up at
 * their end.
 */
let folder: string;
let service: Service;
let cookie: string;
/**
 * A function, because `folder` gets its value only in `beforeAll`.
 */
const files = () => join(folder, 'workspaces/harbour/Night market');

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-publishing-'));
  // Port 0 lets the system choose a free one, so addresses have to be built from `service.origin`.
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
  // Ben is the one who asks wherever a test names nobody else.
  cookie = await signIn('ben');
});
beforeEach(async () => {
  // With all that was decided about what lies in it.
  await ask('DELETE /items/harbour/Night%20market');
  // Creates `Night market` along with `pictures`, since the deletion before took both.
  mkdirSync(join(files(), 'pictures'), { recursive: true });
  // The page shows one picture from its own folder and one from beside it, and links to a second
  // page. So it covers what lies within, what is brought from elsewhere, and what is merely linked
  // to.
  write(
    'index.html',
    '<h1>Night market</h1><img src="pictures/lamp.svg"><img src="../Poster.svg"><a href="prices.html">',
  );
  write('prices.html', '<h1>Prices</h1>');
  write('pictures/lamp.svg', '<svg/>');
  // Has a name that starts with a dot, to show that such a page doesn't go out with the others.
  write('.notes.html', 'secret');
  writeFileSync(join(files(), '../Poster.svg'), '<svg id="poster"/>');
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Writes straight to the disk, past the service's routes, as another program would. A name with
 * `../` in front lands beside the folder.
 */
const write = (name: string, text: string) => writeFileSync(join(files(), name), text);
const PUBLISH = '/workspaces/ws-harbour/folders/Night%20market/publish';

async function signIn(person: string): Promise<string> {
  return await cookieOf(service.origin, person);
}

/**
 * Gives the body whatever the status is: a refusal doesn't throw but shows in its `statusCode`, so
 * a test that doesn't look at it won't notice a failed step.
 */
async function ask<Answer>(
  route: string,
  body?: object,
  as = cookie,
): Promise<Answer & { statusCode?: number }> {
  // Cuts at every blank and keeps the first two parts, so blanks in a path have to be written as
  // `%20`.
  const [method, path] = route.split(' ');
  const headers = { cookie: as, 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: body && JSON.stringify(body),
  });
  return answer.json();
}

/** Node finds no host below "localhost" everywhere; the service only reads its name. */
function visit(
  address: string,
  method = 'GET',
  body = '',
): Promise<{ status: number; text: string; location?: string | undefined; readers?: string | undefined }> {
  const { host, port, pathname } = new URL(address);
  return new Promise((resolve, reject) => {
    // The host of the site goes into the header, while the connection is made to 127.0.0.1. Ben's
    // cookie goes along, so a 404 from a site is not for want of a session.
    const headers = { host, cookie, 'Content-Type': 'application/json' };
    // `request` follows no redirects, so a 302 and its `location` reach the test as they are. Just
    // the path is sent on; a query would be lost.
    request({ host: '127.0.0.1', port, path: pathname, method, headers }, async (answer) => {
      const text = Buffer.concat(await answer.toArray()).toString();
      // `readers` tells which origins may read the answer in a browser; undefined means that the
      // header wasn't sent.
      const { location, 'access-control-allow-origin': readers } = answer.headers;
      resolve({ status: answer.statusCode!, text, location, readers });
    })
      .on('error', reject)
      .end(body);
  });
}

test('the check before publishing says of a file in a colleague’s private folder that it is missing, as of any other', async () => {
  // Ada makes the private folder and Ben asks, so to him the file in it must look like one that
  // doesn't exist.
  const ada = await signIn('ada');
  await ask('POST /folders', { parentPath: 'harbour', name: 'Vault', accessScope: 'PRIVATE' }, ada);
  writeFileSync(join(files(), '../Vault/scan.png'), 'passport');
  write('index.html', '<img src="../Vault/scan.png"><img src="../Vault/none.png">');
  // One of the pictures is there but closed, the other was never there. Both are counted, and the
  // sum of 2 doesn't tell them apart.
  const missing = [{ code: 'missingMedia', file: 'index.html', count: 2 }];
  expect((await ask<PublishValidation>(`POST ${PUBLISH}/validate`)).warnings).toEqual(missing);
});

test('a folder is published with what its pages show, and stays as it was until it is published again', async () => {
  expect(await ask<PublishValidation>(`POST ${PUBLISH}/validate`)).toEqual({ errors: [], warnings: [] });
  const { url, token } = await ask<PublishResult>(`POST ${PUBLISH}`, {
    visibility: 'public',
    feedListed: false,
  });
  // The folder has an `index.html`, so its address ends with the folder, and a public one has no
  // token.
  expect([new URL(url).pathname, token]).toEqual(['/Night%20market/', null]);
  // The paths are resolved against the folder's address, so `../Poster.svg` is asked for beside
  // it, where the page itself would look for it.
  const seen = await Promise.all(
    [
      '',
      'prices',
      'prices.html',
      'pictures/lamp.svg',
      '../Poster.svg',
      '.notes.html',
      '../Spring%20fair/Plan/',
    ].map(async (path) => (await visit(new URL(path, url).href)).status),
  );
  // The last two are the page with a dot in front and a folder that no page shows: neither has
  // come along.
  expect(seen).toEqual([200, 200, 200, 200, 200, 404, 404]);

  write('prices.html', '<h1>Higher prices</h1>');
  // Visitors get the state of the last publishing, not the file as it is now.
  expect((await visit(`${url}prices`)).text).toContain('<h1>Prices</h1>');
  const status = (file = '') => ask<PublishStatus>(`GET ${PUBLISH}/status${file}`);
  expect((await status()).changedSinceLive).toBe(true);
  // The change is told of the page that has it: the folder as a whole has changed, `index.html` in
  // it hasn't.
  expect((await status('?file=index.html')).changedSinceLive).toBe(false);
  const drive = '/workspaces/ws-harbour/folders/drive?path=harbour/Night%20market&sort=name&type=file';
  const { items } = await ask<{ items: object[] }>(`GET ${drive}`);
  expect(items).toMatchObject([
    { name: 'index.html', isPublished: true, changedSinceLive: false },
    { name: 'prices.html', isPublished: true, changedSinceLive: true },
  ]);
  const { tree } = await ask<{ tree: object[] }>('POST /folders/import', { path: 'harbour/Night market' });
  expect(tree).toContainEqual(
    expect.objectContaining({ name: 'prices.html', publishStatus: 'PUBLISHED_PUBLIC', changedSinceLive: true }),
  );
  // Publishing the one page brings the folder's site up to date as well, after which the folder
  // has no changes left.
  await ask(`POST ${PUBLISH}/file`, { file: 'prices.html', visibility: 'public' });
  expect((await visit(`${url}prices`)).text).toContain('Higher prices');
  expect((await status()).changedSinceLive).toBe(false);

  await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'prices.html' });
  // Taking one page off leaves the rest of the folder where it is.
  expect([(await visit(`${url}prices`)).status, (await visit(url)).status]).toEqual([404, 200]);
  await ask(`DELETE ${PUBLISH}`);
  expect((await visit(url)).status).toBe(404);
  expect(await status()).toMatchObject({ status: 'DRAFT', url: null });
});

test('whoever publishes a page hears which files of other folders it takes along, until they are on the web with it', async () => {
  // The picture is named by a route of the service, not by a relative path, and has to be
  // recognised as a file of another folder all the same.
  const scan = '/api/v1/media/raw/harbour/Spring%20fair/media/quay.svg';
  write('lamps.html', `<img src="pictures/lamp.svg"><img width="3" height="3" src="${scan}">`);
  const check = async () =>
    (await ask<PublishValidation>(`POST ${PUBLISH}/validate-file`, { file: 'lamps.html' })).warnings;
  // Named by its path below the workspace. `pictures/lamp.svg` isn't on the list, as it belongs to
  // the page's own folder.
  const names = ['Spring fair/media/quay.svg'];
  expect(await check()).toEqual([{ code: 'fromElsewhere', file: 'lamps.html', names }]);
  await ask(`POST ${PUBLISH}/file`, { file: 'lamps.html', visibility: 'public' });
  // Once the picture is out with the page, it is no news any more, and the warning goes away.
  expect(await check()).toEqual([]);
});

test('an unlisted page is found by its link alone, and a new link kills the old one', async () => {
  const wish = { file: 'index.html', visibility: 'unlisted' };
  const first = await ask<PublishResult>(`POST ${PUBLISH}/file`, wish);
  const again = await ask<PublishResult>(`POST ${PUBLISH}/file`, wish);
  // Publishing again with the same wish must not change the link, or those who have it would be
  // locked out by an update.
  expect(again).toEqual(first);
  expect((await visit(first.url)).text).toContain('Night market');
  expect((await visit(new URL('pictures/lamp.svg', first.url).href)).status).toBe(200);
  // Without its token, the address is the one that a public page would have, and nothing is found
  // there.
  expect((await visit(first.url.replace(`_/${first.token}/`, ''))).status).toBe(404);
  // `index.html` links to this page but doesn't show it, so it isn't brought along.
  expect((await visit(new URL('prices', first.url).href)).status).toBe(404);

  const { token } = await ask<{ token: string }>(`POST ${PUBLISH}/reset-link`, { token: first.token });
  expect((await visit(first.url)).status).toBe(404);
  // The rest of the address stays the same; just the token in it is exchanged.
  expect((await visit(first.url.replace(first.token!, token))).status).toBe(200);
  // The old token names nothing after the first reset, so it can't be used for a second one.
  expect((await ask(`POST ${PUBLISH}/reset-link`, { token: first.token })).statusCode).toBe(409);
  await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'index.html' });
});

test('the link to an unlisted page or folder still opens it once everybody can find it', async () => {
  // Once for a page alone and once for the whole folder, as these go through different routes.
  for (const [route, wish] of [
    [`POST ${PUBLISH}/file`, { file: 'index.html' }],
    [`POST ${PUBLISH}`, {}],
  ] as const) {
    const { url } = await ask<PublishResult>(route, { ...wish, visibility: 'unlisted' });
    const open = await ask<PublishResult>(route, { ...wish, visibility: 'public' });
    expect(open.url).not.toBe(url);
    // The link with the token and the open address both lead to the page now.
    for (const address of [url, open.url]) expect((await visit(address)).text).toContain('Night market');
    // The folder's route also takes off the page that was published alone in the first round, and
    // its link ends with it.
    await ask(`DELETE ${PUBLISH}`);
    expect((await visit(url)).status).toBe(404);
  }
});

test('the pictures of an unlisted page open with its link alone, also those named under a route of the service', async () => {
  const route = '/api/v1/media/raw/harbour/Poster.svg';
  // Named once in an attribute and once in a style, since both have to be rewritten.
  write('index.html', `<img src="${route}"><p style="background: url(${route})">`);
  const wish = { file: 'index.html', visibility: 'unlisted' };
  const { url, token } = await ask<PublishResult>(`POST ${PUBLISH}/file`, wish);
  const named = [...(await visit(url)).text.matchAll(/[\w/-]+\/Poster\.svg/g)].map(([address]) => address);
  // In the page that visitors get, the token stands in front of the route, so the browser asks for
  // the picture by the same link.
  expect(named).toEqual([`/_/${token}${route}`, `/_/${token}${route}`]);
  expect((await visit(new URL(named[0]!, url).href)).text).toContain('poster');
  // The bare route opens nothing as long as the page is unlisted, but does as soon as the page is
  // public.
  expect((await visit(new URL(route, url).href)).status).toBe(404);
  await ask(`POST ${PUBLISH}/file`, { ...wish, visibility: 'public' });
  expect((await visit(new URL(route, url).href)).status).toBe(200);
  await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'index.html' });
});

test('whoever may write in a shared folder alone gets nothing else onto the web that its owner hasn’t seen', async () => {
  const route = '/api/v1/media/raw/harbour/Spring%20fair/media/quay.svg';
  // A role is given with POST, and null takes it back with PATCH.
  const share = (role: string | null) =>
    ask(`${role ? 'POST' : 'PATCH'} /workspaces/ws-harbour/share`, {
      folderId: 'harbour/Night market',
      emailOrUserId: 'emil@lumivex.test',
      role,
    });
  await share('EDITOR');
  write('index.html', `<img src="pictures/lamp.svg"><img src="${route}">`);
  const { files } = await ask<{ files: { path: string }[] }>(`GET ${PUBLISH}/files`);
  // The file from elsewhere comes first, under a path that leads out of the folder.
  expect(files.map(({ path }) => path)).toEqual([
    ...['../Spring fair/media/quay.svg', 'index.html', 'pictures/lamp.svg', 'prices.html'],
  ]);
  const checked = await ask<PublishValidation>(`POST ${PUBLISH}/validate-file`, { file: 'index.html' });
  // The picture exists, and Ben can see it, but in a shared folder it won't go along unasked. For
  // this page it is therefore missing: 2 wanted, 1 brought, count 1.
  expect(checked.warnings).toEqual([{ code: 'missingMedia', file: 'index.html', count: 1 }]);

  const seen = async (wish: object) => {
    const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public', ...wish });
    const found = ['pictures/lamp.svg', route].map((path) => visit(new URL(path, url).href));
    return (await Promise.all(found)).map(({ status }) => status);
  };
  // Published without a list, the foreign picture stays behind. Named on the list, it goes out,
  // and it stays when the next request names nothing.
  expect(await seen({})).toEqual([200, 404]);
  expect(await seen({ files: ['../Spring fair/media/quay.svg'] })).toEqual([200, 200]);
  expect(await seen({})).toEqual([200, 200]);
  await ask(`DELETE ${PUBLISH}`);
  await share(null);
  // The folder has been off the web, and the sharing has ended. The picture goes out without being
  // named.
  expect(await seen({})).toEqual([200, 200]);
  await ask(`DELETE ${PUBLISH}`);
});

test.each([
  [
    'a name with brackets, in quotes',
    '<p style="background: url(&quot;Harbour (2).png&quot;)">',
    ['Harbour (2).png'],
  ],
  [
    'names with blanks and commas',
    '<img src="One, two.png"><img srcset="a.png 1x, b.png 2x">',
    ['One, two.png', 'a.png', 'b.png'],
  ],
  [
    'what an explainer says and plays',
    `<script type="application/json" data-lxm-data>${JSON.stringify({
      title: 'Quay',
      scenes: [
        { id: 's1', clips: { for: 'a1', src: 'media/s1-a1.mp3', dur: 2 } },
        { id: 's2', film: { src: 'media/s2.webm', poster: 'media/s2.webp', dur: 4 } },
      ],
    })}</script>`,
    ['media/s1-a1.mp3', 'media/s2.webm', 'media/s2.webp'],
  ],
  ['an endless row of openings', 'url('.repeat(50_000), []],
])('what a page shows is found: %s', async (_what, html, names) => {
  // The last case is 200,000 characters of openings that are never closed. A search that starts
  // over at each of them would take far longer than the second allowed here.
  const started = workedMs();
  // In the case with commas, `One, two.png` has to stay whole in `src`, while the same sign
  // separates two names in `srcset`.
  expect((await usedFiles(html, 'index.html')).beside).toEqual(names);
  expect(workedMs() - started).toBeLessThan(1000);
});

test('a page that was published before its folder never shows an older copy than the folder does', async () => {
  // One page is published openly and one by link, both before the folder, so that there are older
  // copies for it to get on with.
  const page = await ask<PublishResult>(`POST ${PUBLISH}/file`, { file: 'prices.html', visibility: 'public' });
  const hidden = await ask<PublishResult>(`POST ${PUBLISH}/file`, {
    file: 'index.html',
    visibility: 'unlisted',
  });
  write('prices.html', 'new prices');
  write('index.html', 'new market');
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public' });
  const read = async (address: string) => (await visit(address)).text;
  // All three addresses show the new text, although only the folder was published again.
  expect([await read(page.url), await read(hidden.url), await read(url)]).toEqual([
    expect.stringContaining('new prices'),
    expect.stringContaining('new market'),
    expect.stringContaining('new market'),
  ]);
  // With its main page now open by link alone, the folder's address shows a list of its pages
  // instead, and the page keeps its old link.
  await ask(`POST ${PUBLISH}/file`, { file: 'index.html', visibility: 'unlisted' });
  expect([(await visit(url)).text, (await visit(hidden.url)).status]).toEqual([
    expect.stringContaining('The pages in this folder'),
    200,
  ]);
  await ask(`DELETE ${PUBLISH}`);
  // Taking off the folder ends the link of the page in it, too.
  expect((await visit(hidden.url)).status).toBe(404);
});

test('a page that was taken off the web stays off when its folder is published again, until it is published itself', async () => {
  const publish = () => ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public' });
  const { url } = await publish();
  const seen = async () => (await visit(`${url}prices`)).status;
  await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'prices.html' });
  // Publishing the folder again must not undo the decision about the single page.
  await publish();
  expect(await seen()).toBe(404);
  const { files: listed } = await ask<{ files: PublishedFile[] }>(`GET ${PUBLISH}/files`);
  expect(listed.map(({ path }) => path)).not.toContain('prices.html');
  // A page that is left out on purpose is no difference between the folder and its site.
  expect((await ask<PublishStatus>(`GET ${PUBLISH}/status`)).changedSinceLive).toBe(false);
  await ask(`DELETE ${PUBLISH}`);
  await publish();
  // The decision also outlasts the site itself: the folder was taken off and published anew, and
  // the page is still out.
  expect([await seen(), (await visit(url)).status]).toEqual([404, 200]);
  // Also under another name, and when only those with its link may see it.
  await ask('POST /items/rename', { path: 'harbour/Night market/prices.html', newName: 'costs.html' });
  await publish();
  expect((await visit(`${url}costs`)).status).toBe(404);
  // Published by its link alone, the page opens there but still doesn't come back with the folder.
  const student = await ask<PublishResult>(`POST ${PUBLISH}/file`, {
    file: 'costs.html',
    visibility: 'unlisted',
  });
  await publish();
  expect([(await visit(`${url}costs`)).status, (await visit(student.url)).status]).toEqual([404, 200]);

  await ask(`POST ${PUBLISH}/file`, { file: 'costs.html', visibility: 'public' });
  write('costs.html', '<h1>New costs</h1>');
  // Having been published openly by itself, the page belongs to the folder again, so its new text
  // goes out with that.
  await publish();
  expect((await visit(`${url}costs`)).text).toContain('New costs');
  await ask(`DELETE ${PUBLISH}`);
});

test('whoever publishes hears of links that lead nowhere, and of tables that no page leads to', async () => {
  write('index.html', '<a href="prices">Prices</a><a href="fees.csv">Fees</a><a href="old.html">Old</a>');
  write('fees.csv', 'pitch,fee');
  write('members.csv', 'mail');
  // Reduces the warnings to code and count, so that the numbers can be compared from step to step.
  const dead = async (route: string, body?: object) =>
    (await ask<PublishValidation>(`POST ${PUBLISH}/${route}`, body)).warnings.map(({ code, count }) => [
      code,
      count,
    ]);
  // `prices` is found as `prices.html`, and `fees.csv` goes out with the folder. Only `old.html`
  // leads nowhere.
  expect(await dead('validate')).toEqual([['deadLinks', 1]]);
  // The same page by itself: nothing else goes out with it and nothing is on the web yet, so all
  // three links are dead.
  expect(await dead('validate-file', { file: 'index.html' })).toEqual([['deadLinks', 3]]);
  const { files: listed } = await ask<{ files: PublishedFile[] }>(`GET ${PUBLISH}/files`);
  // `fees.csv` is linked to, `members.csv` isn't. So there is one marked file, and it stands at
  // the very top.
  expect(listed.filter(({ isUnlinked }) => isUnlinked)).toEqual([listed[0]]);
  expect(listed[0]!.path).toBe('members.csv');

  await ask(`POST ${PUBLISH}`, { visibility: 'public' });
  // With the folder on the web, the links to `prices` and `fees.csv` lead somewhere, also for the
  // page alone.
  expect(await dead('validate-file', { file: 'index.html' })).toEqual([['deadLinks', 1]]);
  await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'prices.html' });
  // The page that was taken off won't go out with the folder, so the link to it counts along with
  // the one to `old.html`.
  expect(await dead('validate')).toEqual([['deadLinks', 2]]);
  await ask(`POST ${PUBLISH}/file`, { file: 'prices.html' });
  await ask(`DELETE ${PUBLISH}`);
});

test('a folder whose only page was taken off the web is published again by itself', async () => {
  mkdirSync(join(files(), 'Flyer'));
  write('Flyer/index.html', 'Flyer');
  const flyer = `/workspaces/ws-harbour/folders/${encodeURIComponent('Night market/Flyer')}/publish`;
  await ask(`POST ${PUBLISH}`, { visibility: 'public' });
  await ask(`POST ${flyer}/unpublish-file`, { file: 'index.html' });
  // The folder's only page was taken off before. That must not end in `noPages`, or the folder
  // could never be published by itself again.
  expect((await ask<PublishValidation>(`POST ${flyer}/validate`)).errors).toEqual([]);
  const { url } = await ask<PublishResult>(`POST ${flyer}`, { visibility: 'unlisted' });
  expect((await visit(url)).text).toContain('Flyer');
  await ask(`DELETE ${flyer}`);
  await ask(`DELETE ${PUBLISH}`);
});

test('a folder with the workspace’s own name is none of the pages beside it', async () => {
  // `folderInRoute` has to spell the two differently: `harbour` is the workspace itself,
  // `harbour/harbour` a folder in it that has the same name.
  const [beside, inside] = ['harbour', 'harbour/harbour'].map(
    (path) => `/workspaces/ws-harbour/folders/${encodeURIComponent(folderInRoute(path))}/publish`,
  );
  const place = join(files(), '..');
  mkdirSync(join(place, 'harbour'));
  writeFileSync(join(place, 'harbour/menu.html'), 'Inside');
  writeFileSync(join(place, 'menu.html'), 'Beside');
  const urls: string[] = [];
  // The order of the addresses is that of the expectations below: first the page inside, then the
  // one beside.
  for (const folder of [inside, beside])
    urls.push(
      (await ask<PublishResult>(`POST ${folder}/file`, { file: 'menu.html', visibility: 'public' })).url,
    );
  // Undefined stands for a page that shows neither word, that is, one that is off the web.
  const shown = () => Promise.all(urls.map(async (url) => /Inside|Beside/.exec((await visit(url)).text)?.[0]));
  expect(await shown()).toEqual(['Inside', 'Beside']);
  await ask(`POST ${beside}/unpublish-file`, { file: 'menu.html' });
  // Had the two places been mixed up, this would have taken the inner page off as well, or
  // instead.
  expect(await shown()).toEqual(['Inside', undefined]);
  await ask(`POST ${inside}/unpublish-file`, { file: 'menu.html' });
  rmSync(join(place, 'harbour'), { recursive: true });
  rmSync(join(place, 'menu.html'));
});

test('a folder that is open to everybody takes no inner folder along that only its link opens', async () => {
  mkdirSync(join(files(), 'Talks/Inner'), { recursive: true });
  write('Talks/Inner/index.html', 'For invited guests');
  const talks = `/workspaces/ws-harbour/folders/${encodeURIComponent('Night market/Talks')}/publish`;
  const inner = `/workspaces/ws-harbour/folders/${encodeURIComponent('Night market/Talks/Inner')}/publish`;
  await ask(`POST ${PUBLISH}`, { visibility: 'public' });
  await ask(`POST ${inner}`, { visibility: 'unlisted' });
  // `Talks` has no page but the one in `Inner`, which is unlisted. So there is a page, just none
  // that may go along: `onlyByLink` and not `noPages`.
  expect((await ask<PublishValidation>(`POST ${talks}/validate`)).errors).toEqual([{ code: 'onlyByLink' }]);
  await ask(`DELETE ${inner}`);
  await ask(`DELETE ${PUBLISH}`);
});

test('a page that was taken out behind the form of an inner folder goes out with its own one, each time', async () => {
  mkdirSync(join(files(), 'Orders'));
  // The redirect makes `prices.html` the page that visitors see after the form, although it lies
  // outside `Orders`.
  write('Orders/index.html', '<form data-lx-redirect="../prices.html"></form>');
  const inner = encodeURIComponent('Night market/Orders');
  // The list names the page from elsewhere, as a publisher's dialog would send it.
  const along = { visibility: 'public', files: ['../prices.html'] };
  await ask(`POST /workspaces/ws-harbour/folders/${inner}/publish`, along);
  await ask(`POST ${PUBLISH}/file`, { file: 'prices.html', visibility: 'public' });
  await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'prices.html' });
  // Done twice, because the second round starts from what the first has left behind, and the page
  // could get lost there.
  for (const _ of ['published', 'published again']) {
    const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public' });
    expect((await visit(`${url}prices`)).status).toBe(200);
  }
  await ask(`DELETE ${PUBLISH}`);
});

test('a folder that is published in a published one shows what it holds now', async () => {
  mkdirSync(join(files(), 'Orders'));
  write('Orders/index.html', 'old orders');
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public' });
  write('Orders/index.html', 'new orders');
  const inner = encodeURIComponent('Night market/Orders');
  await ask(`POST /workspaces/ws-harbour/folders/${inner}/publish`, { visibility: 'public' });
  // Asked for by the outer folder's address, which was published before the change. Publishing the
  // inner folder has to renew what is shown there, too.
  expect((await visit(`${url}Orders/`)).text).toContain('new orders');
  await ask(`DELETE ${PUBLISH}`);
});

test('what was taken off the web doesn’t come by the link of an inner folder; its pictures are shown where others show them', async () => {
  const inner = (name: string) =>
    `/workspaces/ws-harbour/folders/${encodeURIComponent(`Night market/${name}`)}`;
  mkdirSync(join(files(), 'Orders'));
  write('Orders/index.html', 'orders');
  write('Orders/old.html', 'old orders');
  write('pictures/list.html', 'All pictures');
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public' });
  await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'Orders/old.html' });
  const linked = await ask<PublishResult>(`POST ${inner('Orders')}/publish`, { visibility: 'unlisted' });
  // `old.html` was taken off by way of the outer folder. Publishing the inner one by link must
  // respect that and leave it out.
  expect([(await visit(linked.url)).status, (await visit(`${linked.url}old`)).status]).toEqual([200, 404]);
  // Everybody saw the others with the folder around them.
  expect((await visit(`${url}Orders/`)).status).toBe(404);

  // Takes a folder of pictures off the web while a page around it still shows one of them.
  await ask(`DELETE ${inner('pictures')}/publish`);
  for (const _ of ['as it is', 'published again']) {
    const seen = ['pictures/list', 'pictures/lamp.svg'].map(async (path) => (await visit(url + path)).status);
    // The page in it is gone, but the lamp is still there, as `index.html` shows it.
    expect(await Promise.all(seen)).toEqual([404, 200]);
    expect((await ask<PublishStatus>(`GET ${inner('pictures')}/publish/status`)).status).toBe('DRAFT');
    await ask(`POST ${PUBLISH}`, { visibility: 'public' });
  }
  // The missing page was decided on, so the outer folder counts as up to date.
  expect((await ask<PublishStatus>(`GET ${PUBLISH}/status`)).changedSinceLive).toBe(false);
  await ask(`DELETE ${PUBLISH}`);
});

test('visitors don’t see what its writers only suggest to each other', async () => {
  const by = 'data-lx-suggestion="s1" data-lx-suggestion-by="Ben"';
  write('fees.html', `<p>A pitch is <del ${by}>20</del><ins ${by}>45</ins> €.</p>`);
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}/file`, { file: 'fees.html', visibility: 'public' });
  // Visitors get the text as it was before the suggestion: what it would delete stays, and what it
  // would insert is left out along with its marks.
  expect((await visit(url)).text).toContain('<p>A pitch is 20 €.</p>');
  await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'fees.html' });
});

test('a page that is deleted by mistake and put back goes out with its folder again', async () => {
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public' });
  const { trashKey } = await ask<{ trashKey: string }>('DELETE /items/harbour/Night%20market/prices.html');
  // What is deleted goes off the web at once, without any publishing.
  expect((await visit(`${url}prices`)).status).toBe(404);
  const originalPath = 'harbour/Night market/prices.html';
  await ask('POST /media/trash/restore', { trashKey, originalPath });
  // The page is in its folder again but not on the web, which is a change that waits to be
  // published.
  expect((await ask<PublishStatus>(`GET ${PUBLISH}/status`)).changedSinceLive).toBe(true);
  await ask(`POST ${PUBLISH}`, { visibility: 'public' });
  expect((await visit(`${url}prices`)).status).toBe(200);
  await ask(`DELETE ${PUBLISH}`);
});

test('the link to a page that is deleted by mistake and put back opens it once it is published again', async () => {
  const wish = { file: 'prices.html', visibility: 'unlisted' };
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}/file`, wish);
  const { trashKey } = await ask<{ trashKey: string }>('DELETE /items/harbour/Night%20market/prices.html');
  // Takes the place of the deleted page, so that the name alone can't decide whose link it is.
  write('prices.html', 'Another page of this name');
  const other = await ask<PublishResult>(`POST ${PUBLISH}/file`, wish);
  // The other page gets a link of its own, and the old one doesn't open it.
  expect([other.url === url, (await visit(url)).status]).toEqual([false, 404]);
  await ask('DELETE /items/harbour/Night%20market/prices.html');
  await ask('POST /media/trash/restore', { trashKey, originalPath: 'harbour/Night market/prices.html' });
  // Putting the page back doesn't publish it. Its former link works again only after the next
  // step.
  expect((await visit(url)).status).toBe(404);
  expect((await ask<PublishResult>(`POST ${PUBLISH}/file`, wish)).url).toBe(url);
  await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'prices.html' });
});

test('the link to a page that was put back never opens another one that has taken its place since', async () => {
  const wish = { file: 'prices.html', visibility: 'unlisted' };
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}/file`, wish);
  const { trashKey } = await ask<{ trashKey: string }>('DELETE /items/harbour/Night%20market/prices.html');
  await ask('POST /media/trash/restore', { trashKey, originalPath: 'harbour/Night market/prices.html' });
  // Removes the restored page past the service, which therefore isn't told that the page has gone.
  rmSync(join(files(), 'prices.html'));
  const other = { folderPath: 'harbour/Night market', fileName: 'prices.html', content: '<p>For the crew</p>' };
  await ask('POST /files', other);
  // The link was kept for the page that had been put back. The one now of the same name must get
  // another.
  expect((await ask<PublishResult>(`POST ${PUBLISH}/file`, wish)).url).not.toBe(url);
  await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'prices.html' });
});

test('a page that is moved out of its published folder is off the web; what stays shows its pictures as before', async () => {
  // Made on disk and never published, so whatever is moved there leaves the web.
  mkdirSync(join(files(), '../Drawer'), { recursive: true });
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public' });
  const move = (name: string) =>
    ask('POST /items/move', {
      sourcePath: `harbour/Night market/${name}`,
      destinationFolder: 'harbour/Drawer',
    });
  // The answer tells that the move has taken the page off the web. For the pictures it doesn't,
  // since the pages that show them go on doing so.
  expect(await move('prices.html')).toMatchObject({ offWeb: true });
  expect(await move('pictures')).not.toHaveProperty('offWeb');
  const seen = ['prices', '../Drawer/prices.html', 'pictures/lamp.svg', ''].map(
    async (path) => (await visit(new URL(path, url).href)).status,
  );
  // The page is found neither at its old place nor at its new one, while the lamp is still shown
  // at the address that the page uses.
  expect(await Promise.all(seen)).toEqual([404, 404, 200, 200]);
  await ask(`DELETE ${PUBLISH}`);

  // In another folder that everybody sees, it stays on the web, with its picture.
  await ask('POST /items/move', {
    sourcePath: 'harbour/Drawer/pictures',
    destinationFolder: 'harbour/Night market',
  });
  write('trips.html', '<img src="pictures/lamp.svg">');
  await ask(`POST ${PUBLISH}`, { visibility: 'public' });
  const moved = await ask('POST /items/move', {
    sourcePath: 'harbour/Night market/trips.html',
    destinationFolder: 'harbour/Open day',
  });
  expect(moved).not.toHaveProperty('offWeb');
  // `Open day` is on the web already, so the page that is moved there stays to be seen.
  const trips = new URL('../Open%20day/trips.html', url).href;
  expect([(await visit(trips)).status, (await visit(new URL('pictures/lamp.svg', trips).href)).status]).toEqual(
    [200, 200],
  );
  // The old address sends visitors on, so links that were given away keep working.
  expect(await visit(`${url}trips`)).toMatchObject({ status: 302, location: trips });
  // Removed by hand, as `beforeEach` empties `Night market` alone.
  await ask('DELETE /items/harbour/Open%20day/trips.html');
  await ask(`DELETE ${PUBLISH}`);

  // One that was published alone goes on being seen where it is now, with its picture.
  mkdirSync(join(files(), 'pictures'), { recursive: true });
  write('pictures/lamp.svg', '<svg/>');
  write('lamps.html', '<img src="pictures/lamp.svg">');
  await ask(`POST ${PUBLISH}/file`, { file: 'lamps.html', visibility: 'public' });
  await move('lamps.html');
  const now = new URL('../Drawer/lamps.html', url).href;
  const picture = new URL('pictures/lamp.svg', now).href;
  // The picture was left behind in the old folder, yet the page's relative address still finds it
  // from the new place.
  expect([(await visit(now)).status, (await visit(picture)).status]).toEqual([200, 200]);
  rmSync(join(files(), '../Drawer'), { recursive: true });
});

test('what is moved out of its published folder and back is on the web as before, unless it was decided otherwise', async () => {
  mkdirSync(join(files(), '../Drawer'), { recursive: true });
  const move = (path: string, to: string) =>
    ask('POST /items/move', { sourcePath: `harbour/${path}`, destinationFolder: `harbour/${to}` });
  const out = () => move('Night market/prices.html', 'Drawer');
  const back = () => move('Drawer/prices.html', 'Night market');
  // Both ways of publishing have to behave the same, so the whole course is run for each.
  for (const visibility of ['public', 'unlisted']) {
    const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility });
    const seen = async () => (await visit(`${url}prices`)).status;
    await out();
    expect(await seen()).toBe(404);
    // Changed while it was outside. What comes back to the web must be the published state, not
    // this.
    writeFileSync(join(files(), '../Drawer/prices.html'), 'not for all yet');
    await back();
    expect((await visit(`${url}prices`)).text).toContain('<h1>Prices</h1>');
    // The file now differs from what visitors see, so the folder has something to publish.
    expect((await ask<PublishStatus>(`GET ${PUBLISH}/status`)).changedSinceLive).toBe(true);
    write('prices.html', '<h1>Prices</h1>');

    // Also when nothing else was there to see.
    for (const name of ['index.html', 'prices.html']) await move(`Night market/${name}`, 'Drawer');
    // With both pages gone, there is nothing left to show, and the folder counts as a draft.
    expect((await ask<PublishStatus>(`GET ${PUBLISH}/status`)).status).toBe('DRAFT');
    await back();
    // One page coming back is enough to bring the folder back as well.
    expect([await seen(), (await visit(url)).status]).toEqual([200, 200]);
    await move('Drawer/index.html', 'Night market');

    await out();
    // Published while the page was away: that decides on a site without it, so its return changes
    // nothing.
    await ask(`POST ${PUBLISH}`, { visibility });
    await back();
    expect(await seen()).toBe(404);
    await ask(`POST ${PUBLISH}`, { visibility });
    await out();
    // The published page is deleted in the drawer, and another takes its name. Coming back under
    // the same path must not be enough to be shown.
    await ask('DELETE /items/harbour/Drawer/prices.html');
    writeFileSync(join(files(), '../Drawer/prices.html'), 'another page');
    await back();
    expect(await seen()).toBe(404);
    // Puts the first text back for the second round.
    write('prices.html', '<h1>Prices</h1>');
    await ask(`DELETE ${PUBLISH}`);
  }
  rmSync(join(files(), '../Drawer'), { recursive: true });
});

test('what is published goes where its folder goes, with those who have the old link, and ends with it', async () => {
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public' });
  const { folder: found } = await ask<{ folder: { id: string } }>(
    'GET /workspaces/ws-harbour/folders/resolve-path?q=harbour/Night%20market',
  );
  await ask('POST /items/rename', { path: 'harbour/Night market', newName: 'Day market' });
  // Asks by the id that was found under the old name, to show that ids survive a rename.
  const status = () => ask<PublishStatus>(`GET /workspaces/ws-harbour/folders/${found.id}/publish/status`);
  expect((await status()).url).toBe(url.replace('Night', 'Day'));
  expect((await visit(url.replace('Night', 'Day'))).status).toBe(200);
  expect(await visit(url)).toMatchObject({ status: 302, location: url.replace('Night', 'Day') });
  // The page behind the old address is found without its ending, and the visitor is sent on to its
  // full name.
  expect((await visit(`${url}prices`)).location).toBe(`${url.replace('Night', 'Day')}prices.html`);
  // Renamed back on disk, not by the service, so the site is still kept under `Day market`, where
  // the next line takes it off.
  renameSync(join(files(), '../Day market'), files());
  await ask('DELETE /workspaces/ws-harbour/folders/Day%20market/publish');
  // With the site, its redirect ends: the old address doesn't lead anywhere any more, although a
  // folder of that name exists.
  expect((await visit(url)).status).toBe(404);
});

test('the QR code of a page leads there also where its folder got another name before it was on the web', async () => {
  await ask('POST /files/harbour/New%20folder/Poster.html', { content: 'Regatta' });
  const site = `http://harbour.sites.localhost:${new URL(service.origin).port}/`;
  await ask('POST /items/rename', { path: 'harbour/New folder', newName: 'Posters' });
  // Nothing is published yet, so the old address gives away nothing, not even the new name.
  expect((await visit(`${site}New%20folder/Poster.html`)).status).toBe(404);
  await ask('POST /workspaces/ws-harbour/folders/Posters/publish', { visibility: 'public' });
  // The rename happened before there was a site, and is still known when the first visitor comes
  // with the old address.
  expect(await visit(`${site}New%20folder/Poster.html`)).toMatchObject({
    status: 302,
    location: `${site}Posters/Poster.html`,
  });
  await ask('DELETE /workspaces/ws-harbour/folders/Posters/publish');
  expect((await visit(`${site}New%20folder/Poster.html`)).status).toBe(404);
});

test('a folder that has just got another name can be taken off the web at once', async () => {
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public' });
  // What belongs to its pages takes a while to follow.
  const comments = join(folder, 'workspaces/harbour/.lumivex/comments');
  mkdirSync(comments, { recursive: true });
  // 400 files that have to follow the rename, so that it takes long enough for the requests below
  // to fall into the middle of it.
  for (let at = 0; at < 400; at++) {
    const page = `Night market/${at}.html`;
    // The files are named by the first 32 hex digits of the SHA-256 of the page's path, so each of
    // them needs a new name when the folder gets one.
    const name = createHash('sha256').update(page).digest('hex').slice(0, 32);
    writeFileSync(join(comments, `${name}.json`), JSON.stringify({ v: 1, page, comments: {} }));
  }
  // Not awaited: the next requests have to come while this is still under way.
  const renamed = ask('POST /items/rename', { path: 'harbour/Night market', newName: 'Day market' });
  // Looks each millisecond for the folder's new name on disk. From then on it can be asked for,
  // while its belongings may still be on their way.
  await expect.poll(() => existsSync(join(files(), '../Day market')), { interval: 1 }).toBe(true);
  const now = '/workspaces/ws-harbour/folders/Day%20market/publish';
  // Has to wait until the site has followed. An answer given too early would be that of an
  // unpublished folder.
  expect((await ask<PublishStatus>(`GET ${now}/status`)).status).toBe('PUBLISHED');
  expect(await ask(`DELETE ${now}`)).toEqual({ success: true });
  // Awaited before the clean-up, so that nothing is still being moved when the folder is removed.
  await renamed;
  expect((await visit(url.replace('Night', 'Day'))).status).toBe(404);
  rmSync(join(files(), '../Day market'), { recursive: true });
});

test('whoever publishes a page or a folder just as that gets another name finds it on the web', async () => {
  const names = Array.from({ length: 8 }, (_, at) => `Stall ${at}`);
  const at = (name: string) => join(files(), '..', name);
  for (const [turn, name] of names.entries()) {
    mkdirSync(at(name));
    for (let page = 0; page < 20; page++) writeFileSync(join(at(name), `${page}.html`), `<p>${name} ${page}`);
    // Turns alternate: the even ones publish the whole folder, the odd ones a single page in it.
    const [route, wish] = turn % 2 ? ['/file', { file: '7.html' }] : ['', {}];
    const publish = (of: string) => `/workspaces/ws-harbour/folders/${encodeURIComponent(of)}/publish`;
    // Both requests are sent at the same time, and either may come first. In both cases the new
    // name must be on the web.
    await Promise.all([
      ask<PublishResult>(`POST ${publish(name)}${route}`, wish),
      ask('POST /items/rename', { path: `harbour/${name}`, newName: `New ${name}` }),
    ]);
    const query = turn % 2 ? '?file=7.html' : '';
    // Asked under the new name, where the site has to be whichever request won.
    const { status, url } = await ask<PublishStatus>(`GET ${publish(`New ${name}`)}/status${query}`);
    expect([status, (await visit(url!)).status]).toEqual(['PUBLISHED', 200]);
    rmSync(at(`New ${name}`), { recursive: true });
  }
});

test('so does whoever publishes a page beside the folders', async () => {
  const at = (name: string) => join(files(), '..', name);
  for (let turn = 0; turn < 12; turn++) {
    const [file, newName] = [`Stall ${turn}.html`, `New stall ${turn}.html`];
    writeFileSync(at(file), `<p>Stall ${turn}`);
    // A failed request doesn't fail the test here; what counts is the status at the end.
    const publishing = ask('POST /workspaces/ws-harbour/publish-root/file', { file }).catch(() => null);
    // Waits from 0 to 5.5 ms in steps of half a millisecond, so that the rename hits the
    // publishing at a different point each time.
    await sleep(turn / 2);
    await ask('POST /items/rename', { path: `harbour/${file}`, newName });
    await publishing;
    const query = new URLSearchParams({ file: newName });
    const { status } = await ask<PublishStatus>(`GET /workspaces/ws-harbour/publish-root/file?${query}`);
    expect(status, `after ${turn / 2} ms`).toBe('PUBLISHED');
    rmSync(at(newName));
  }
});

test('the old link of a page that was published alone leads on, also when it is the first one of its folder', async () => {
  // The address of `index.html` is that of its folder, and the unlisted page has a token in its
  // own. Both forms have to be led on.
  for (const [file, visibility] of [
    ['index.html', 'public'],
    ['prices.html', 'unlisted'],
  ]) {
    const { url } = await ask<PublishResult>(`POST ${PUBLISH}/file`, { file, visibility });
    await ask('POST /items/rename', { path: 'harbour/Night market', newName: 'Day market' });
    const { status, location } = await visit(url);
    expect([status, (await visit(location!)).status], file).toEqual([302, 200]);
    // Renamed back by the service, so that the second round finds the folder under its first name.
    await ask('POST /items/rename', { path: 'harbour/Day market', newName: 'Night market' });
    await ask(`DELETE ${PUBLISH}`);
  }
});

test('a page that is published alone brings along what people see once they have sent its form', async () => {
  // The address is encoded and has a query. Both have to be resolved before it matches the file
  // `thank you.html`.
  write('index.html', '<form><button data-veska-rune-redirect="thank%20you.html?x">Send</button></form>');
  write('thank you.html', '<img src="pictures/lamp.svg"><h1>Thanks</h1>');
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}/file`, {
    file: 'index.html',
    visibility: 'unlisted',
  });
  const seen = ['thank%20you.html', 'pictures/lamp.svg', 'prices'].map(
    async (path) => (await visit(new URL(path, url).href)).status,
  );
  // The page after the form comes along, and so does the picture that it shows. `prices.html` has
  // nothing to do with the form and stays behind.
  expect(await Promise.all(seen)).toEqual([200, 200, 404]);
  await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'index.html' });
  expect((await ask<PublishStatus>(`GET ${PUBLISH}/status?file=index.html`)).status).toBe('DRAFT');
  // What was brought along goes off the web together with the page that brought it.
  expect((await visit(new URL('thank%20you.html', url).href)).status).toBe(404);
});

test('such a page from elsewhere is on the list of what goes out, and goes off the web with the folder', async () => {
  write('index.html', '<form><button data-veska-rune-redirect="../Thanks.html">Send</button></form>');
  write('../Thanks.html', '<h1>Thanks</h1>');
  const { files: listed } = await ask<{ files: PublishedFile[] }>(`GET ${PUBLISH}/files`);
  // Pages from elsewhere stand at the top, where the publisher sees them, just as pictures do.
  expect(listed[0]?.path).toBe('../Thanks.html');
  // The redirect leads to a page that goes out as well, so it is no dead link.
  expect(await ask<PublishValidation>(`POST ${PUBLISH}/validate`)).toEqual({ errors: [], warnings: [] });
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public' });
  const thanks = new URL('../Thanks.html', url).href;
  expect((await visit(thanks)).status).toBe(200);
  await ask(`DELETE ${PUBLISH}`);
  expect((await visit(thanks)).status).toBe(404);
  rmSync(join(files(), '../Thanks.html'));
});

test('a class gets a page as its teacher has it, also when people still saw an older one', async () => {
  const { url } = await ask<PublishResult>(`POST ${PUBLISH}`, { visibility: 'public' });
  // The folder is out already, but with an older text. "If needed" therefore has to mean more than
  // "if it isn't on the web".
  write('prices.html', '<h1>Put right</h1>');
  const pageId = pageIdOf('harbour/Night market/prices.html');
  const { id: classId } = await ask<{ id: string }>('POST /classes', { pageId, name: '9', names: ['Ida'] });
  await ask('POST /assignments', { classId, pageId, publishIfNeeded: true });
  expect((await visit(`${url}prices`)).text).toContain('Put right');
});

test('only who may write publishes, and a site answers nothing but its own', async () => {
  // Chiara is signed in but may not write here, which gives a 403. The next request comes with no
  // session at all and gets a 401.
  expect((await ask(`POST ${PUBLISH}`, {}, await signIn('chiara'))).statusCode).toBe(403);
  expect((await ask(`GET ${PUBLISH}/status`, undefined, '')).statusCode).toBe(401);
  // Nobody publishes a whole workspace, nor gets a list of everybody's files by asking what would go out.
  for (const route of ['GET files', 'POST validate']) {
    const [method, step] = route.split(' ');
    // The workspace's own slug in the place of a folder stands for the whole workspace, and
    // `folderIn` makes it "".
    const asked = `${method} /workspaces/ws-harbour/folders/harbour/publish/${step}`;
    expect((await ask(asked)).statusCode, route).toBe(404);
  }
  const site = `http://harbour.sites.localhost:${new URL(service.origin).port}`;
  // These are addresses of the service itself. On the host of a site none of them may answer, not
  // even to somebody who is signed in.
  for (const path of [
    '/api/v1/auth/me',
    '/api/v1/workspaces',
    '/outbox',
    '/api/v1/media/raw/harbour/Spring%20fair/media/quay.svg',
  ])
    expect((await visit(site + path)).status, path).toBe(404);
  const answer = JSON.stringify({ data: { responses: {} } });
  // A key that no published page contains is refused with a 410, but in a way that the page that
  // sent it can read.
  expect(await visit(`${site}/api/v1/ds/lwk_notinanypage`, 'POST', answer)).toMatchObject({
    status: 410,
    readers: '*',
  });
});

test.each([
  ['harbour', 'Open day'],
  ['dana', 'For everybody/Learn to swim'],
])('the form of %s, %s, takes answers also from a frame without an origin', async (workspace, path) => {
  const form = readFileSync(join(folder, 'workspaces', workspace, path, 'index.html'), 'utf8');
  // The key is read out of the sample page itself, so the test uses the very form that visitors
  // would send.
  const key = /\blk_[\da-f]+/.exec(form)![0];
  const address = `http://${workspace}.sites.localhost:${new URL(service.origin).port}/api/v1/ds/${key}`;
  // A browser asks with OPTIONS first. A frame without an origin can be let in only by `*`, as it
  // has no name to be listed by.
  expect(await visit(address, 'OPTIONS')).toMatchObject({ status: 204, readers: '*' });
  const sent = await visit(address, 'POST', JSON.stringify({ data: { name: 'Ida' } }));
  expect(sent).toMatchObject({ status: 201, readers: '*' });
  // The same host with another route: being open to all holds for the answers to forms, not for
  // the rest.
  const elsewhere = await visit(address.replace(/ds.*/, 'auth/me'), 'OPTIONS');
  expect([elsewhere.status, elsewhere.readers]).toEqual([404, undefined]);
});

test('booking cards and galleries are filled and sent in a frame without an origin, too', async () => {
  const card = `http://harbour.sites.localhost:${new URL(service.origin).port}/api/v1/booking-cards/harbour`;
  expect(await visit(card)).toMatchObject({ status: 200, readers: '*' });
  expect(await visit(`${card}/bookings`, 'OPTIONS')).toMatchObject({ status: 204, readers: '*' });
  // An empty booking is refused, yet with the same header, so that the card can read why.
  expect(await visit(`${card}/bookings`, 'POST', '{}')).toMatchObject({ status: 400, readers: '*' });
});

test('what visitors send a plain form with is kept with its page, once, and no longer than they see it', async () => {
  write(
    'rsvp.html',
    '<form action="send.php" method="post"><input name="who"><input type="file" name="cv"></form>',
  );
  const pageId = encodeURIComponent(pageIdOf('harbour/Night market/rsvp.html'));
  const answers = async () =>
    (await ask<ResponsesList>(`GET /pages/${pageId}/responses`)).submissions.map(({ data }) => data);
  const send = async (address: string, who: string, entryId: string) => {
    // Of a file field, its name, size and type are sent, not what is in it.
    const responses = { who, cv: { fileName: 'cv.pdf', fileSize: 4, fileType: 'application/pdf' } };
    const data = { schemaContract: GENERIC_ENTRY_CONTRACT, entryId, revision: 1, responses };
    // The page is named by its path on the site, so an unlisted one carries its token here.
    const body = JSON.stringify({ pagePath: new URL(address).pathname, data });
    return (await visit(new URL('/api/v1/form-answers', address).href, 'POST', body)).status;
  };
  const { warnings } = await ask<PublishValidation>(`POST ${PUBLISH}/validate-file`, { file: 'rsvp.html' });
  // The form is sent to `send.php`, which belongs to no other site, and it asks for a file.
  expect(warnings).toEqual([{ code: 'takesFiles', file: 'rsvp.html' }]);
  write('tool.html', '<input type="file"><form action="https://a.example/x"><input type="file"></form>');
  const tool = await ask<PublishValidation>(`POST ${PUBLISH}/validate-file`, { file: 'tool.html' });
  // The first field stands outside of any form, and the second is in one that goes to another
  // site. Neither counts.
  expect(tool.warnings).toEqual([]);
  for (const visibility of ['public', 'unlisted'] as const) {
    const { url } = await ask<PublishResult>(`POST ${PUBLISH}/file`, { file: 'rsvp.html', visibility });
    expect((await visit(url)).text).toContain('/static/lx-site-forms.js');
    // The reply to the first one was lost on its way.
    for (const _ of ['sent', 'sent again']) expect(await send(url, visibility, visibility)).toBe(201);
    // The other page isn't on the web, so it takes no answers, even though its folder and its
    // token are right.
    expect(await send(url.replace('rsvp', 'prices'), 'x', 'x')).toBe(410);
    await ask(`POST ${PUBLISH}/unpublish-file`, { file: 'rsvp.html' });
    // Taken off the web, the form takes nothing more from a page that somebody still has open.
    expect(await send(url, 'late', 'late')).toBe(410);
  }
  // Four accepted sendings make two entries, the newest first. The refused ones have left nothing
  // behind.
  expect(await answers()).toMatchObject([{ who: 'unlisted', cv: { fileName: 'cv.pdf' } }, { who: 'public' }]);
  // Names the page by its drive path and goes to the service's own host without a session: that
  // way in is closed.
  const crafted = { pagePath: 'harbour/Night market/rsvp.html', data: { who: 'Nobody' } };
  expect((await ask('POST /form-answers', crafted, '')).statusCode).toBe(401);
});

test('the form on a workspace’s own page takes answers, too', async () => {
  const home = join(files(), '../index.html');
  // The workspace may have such a page already. It is kept here and put back at the end, since
  // later tests share the folder.
  const before = existsSync(home) ? readFileSync(home) : null;
  const form = { pagePath: 'harbour/index.html', formId: 'news', title: 'News', fields: [{ name: 'mail' }] };
  const { writeKey } = await ask<{ writeKey: string }>('POST /form-keys', form);
  writeFileSync(home, `<form><button data-lx-save="news" data-lx-write-target="${writeKey}"></form>`);
  const site = `http://harbour.sites.localhost:${new URL(service.origin).port}/`;
  // Nothing was published before this: the workspace's main page is live by itself, as soon as the
  // file is there.
  expect((await visit(site)).text).toContain(writeKey);
  const answer = JSON.stringify({ data: { responses: { mail: 'a@x' } } });
  expect((await visit(`${site}api/v1/ds/${writeKey}`, 'POST', answer)).status).toBe(201);
  if (before) writeFileSync(home, before);
  else rmSync(home);
});

test('sites and their visits stay when their workspace gets another address', async () => {
  const ada = await signIn('ada');
  const visits = async () => {
    const { pages } = await ask<{ pages: { label: string; views: number }[] }>(
      'GET /workspaces/ws-harbour/activity?days=30',
    );
    return pages.map(({ label, views }) => ({ label, views }));
  };
  // There have to be some visits to begin with, or the comparison after the change would hold for
  // two empty lists.
  const before = await visits();
  expect(before).not.toEqual([]);
  const port = new URL(service.origin).port;
  await ask('PATCH /workspaces/ws-harbour', { slug: 'quayside' }, ada);
  expect(await visits()).toEqual(before);
  expect((await visit(`http://quayside.sites.localhost:${port}/Open%20day/`)).status).toBe(200);
  // The sites move to the new address, and nothing is left to answer at the old one.
  expect((await visit(`http://harbour.sites.localhost:${port}/Open%20day/`)).status).toBe(404);
  // Put back, as the other tests ask for `harbour` by name.
  await ask('PATCH /workspaces/ws-harbour', { slug: 'harbour' }, ada);
});

test('the links that somebody has sent lead to their pages also when they have another name by now', async () => {
  const site = `sites.localhost:${new URL(service.origin).port}/For%20everybody/Learn%20to%20swim/`;
  const seen = async () => [
    (await visit(`http://dana.${site}`)).status,
    (await visit(`http://dana-quay.${site}`)).status,
  ];
  expect(await seen()).toEqual([200, 404]);
  // The name of the person decides the address of their sites, so a new name gives a second one.
  await ask('PATCH /account/profile', { displayName: 'Dana Quay' }, await signIn('dana'));
  // The new address opens, and the old one goes on doing so, unlike after a change of a
  // workspace's address by hand.
  expect(await seen()).toEqual([200, 200]);
});

test('a page beside the folders that opens by its link alone stays so when it is updated', async () => {
  writeFileSync(join(files(), '../Flyer.html'), '<h1>Flyer</h1>');
  const page = { file: 'Flyer.html' };
  // The slug in the place of the folder means the workspace itself, so the page is published
  // beside the folders.
  const byLink = 'POST /workspaces/ws-harbour/folders/harbour/publish/file';
  const { url } = await ask<PublishResult>(byLink, { ...page, visibility: 'unlisted' });
  expect(url).toContain('/_/');
  // This request says nothing about visibility. The page keeps what it had, including its token,
  // so the address is the same as before.
  expect(await ask('POST /workspaces/ws-harbour/publish-root/file', page)).toMatchObject({ url });
});
