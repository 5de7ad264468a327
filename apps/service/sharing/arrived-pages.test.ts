// What somebody else has written stays theirs in the workspace of whoever has taken it in, by whichever road it came.
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { blankDocumentHtml } from '#shared/page/format/blank-document.ts';
import { isWrittenByOthers } from '../../desktop/main/private-share/written-by-others.ts';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { type Service, startService } from '../service.ts';

let folder: string;
let service: Service;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-arrived-'));
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function ask<Answer>(person: string, route: string, body?: object): Promise<Answer> {
  // The cookies come with the redirect itself. If `fetch` followed it, the headers read below
  // would be those of the page it leads to.
  const signedIn = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
  const cookies = signedIn.headers.getSetCookie().map((line) => line.split(';')[0]);
  const headers = { cookie: cookies.join('; '), origin: service.origin, 'Content-Type': 'application/json' };
  const [method, path] = route.split(' ');
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: body && JSON.stringify(body),
  });
  // The status isn't looked at: a refusal comes back as its JSON, too, and the caller has to tell
  // it apart, as `answersFor` does.
  return (await answer.json()) as Answer;
}

/**
 * Puts a file straight into the workspaces' folder, past the service, with all the folders above
 * it.
 */
function write(path: string, text: string): void {
  const file = join(folder, 'workspaces', path);
  mkdirSync(join(file, '..'), { recursive: true });
  writeFileSync(file, text);
}

/**
 * Asks the files on disk and not the service. The first part of the path is the workspace's folder
 * and the rest lies within it: `emil/Film/index.html` is `Film/index.html` in `emil`. That first
 * part has to be the folder's name on disk, which isn't always the workspace's slug.
 */
function isStrangers(path: string): Promise<boolean> {
  const [slug = '', ...rest] = path.split('/');
  const store = new LocalStore(join(folder, 'workspaces', slug), { moveToTrash: async () => {} });
  return isWrittenByOthers(store, rest.join('/'));
}

const transfer = async (person: string, sourcePath: string, destWorkspaceSlug: string, mode: string) =>
  (
    await ask<{ destPath: string }>(person, 'POST /files/transfer-folder', {
      sourcePath,
      destWorkspaceSlug,
      mode,
    })
  ).destPath;

/**
 * Each road takes a folder of ben's and answers where it lies afterwards, which may be under
 * another name. The last value says whether its pages count as somebody else's there. Later tests
 * use the first road to send emil a folder.
 */
const ROADS: [road: string, take: (folder: string) => Promise<string>, isTheirs: boolean][] = [
  [
    'an offer that was accepted',
    async (path) => {
      const offer = { sourcePaths: [path], destWorkspaceId: 'ws-emil' };
      const { id } = await ask<{ id: string }>('ben', 'POST /folder-deliveries', offer);
      const { folders } = await ask<{ folders: { path: string }[] }>(
        'emil',
        `POST /folder-deliveries/${id}/accept`,
      );
      return folders[0]!.path;
    },
    true,
  ],
  [
    'the copy of a folder that is shared with somebody',
    async (path) => {
      const share = { folderId: path, folderPath: path, emailOrUserId: 'emil@lumivex.test', role: 'VIEWER' };
      // Emil is let in as a reader, and that is enough to take a copy.
      await ask('ben', 'POST /workspaces/ws-ben/share', share);
      return transfer('emil', path, 'emil', 'copy');
    },
    true,
  ],
  ['the person’s own folder, moved into their team', (path) => transfer('ben', path, 'harbour', 'move'), false],
];

/** What a page's scripts get with this key. */
async function answersFor(page: string, key: string): Promise<number | string> {
  const path = `/ds/${key}?pagePath=${encodeURIComponent(page)}`;
  // A total of 0 is an answer like any other, so `??` is needed here: `||` would turn it into a
  // refusal.
  return (await ask<{ total?: number }>('emil', `GET ${path}`)).total ?? 'refused';
}

test.each(ROADS)('%s', async (road, take, isTheirs) => {
  // The number is the road's place in the table, `Trip 0` to `Trip 2`, so that no folder meets one
  // that came by another road.
  const name = `Trip ${ROADS.findIndex(([one]) => one === road)}`;
  const pagePath = `ben/${name}/form.html`;
  const wire = { pagePath, title: 'Boats', html: '<form data-lx-quiz="Boats"><input name="a"></form>' };
  write(pagePath, (await ask<{ html: string }>('ben', 'POST /capture-pages/wire', wire)).html);
  write(`ben/${name}/index.html`, `<p>${name}</p><img src="media/sea.png">`);
  write(`ben/${name}/media/sea.png`, name);
  write(`ben/${name}/Untitled.html`, blankDocumentHtml('Untitled'));
  // Until just now, Ben has written there.
  const text = `<p>${name}, the last words</p><img src="media/sea.png">`;
  await ask('ben', `POST /files/${encodeURI(`ben/${name}/index.html`)}`, { content: text });
  const arrived = await take(`ben/${name}`);
  const page = `${arrived}/index.html`;
  expect(await isStrangers(page)).toBe(isTheirs);
  // A folder moved by its own person is done here. What follows is about what somebody else's page
  // may read.
  if (!isTheirs) return;

  const survey = { pagePath: 'emil/Survey.html', formId: 'f', title: 'Survey', fields: [{ name: 'mail' }] };
  // Every new page says the same as one that has come.
  write(survey.pagePath, blankDocumentHtml('Untitled'));
  // The text is the same as that of Untitled.html, which has just come from ben. Equal content
  // alone mustn't make emil's own page a stranger's.
  expect(await isStrangers(survey.pagePath)).toBe(false);
  const { writeKey } = await ask<{ writeKey: string }>('emil', 'POST /form-keys', survey);
  // Wiring the form has written a key into ben's page, and it has travelled with the file. Without
  // one in the copy, `exec` gives null and the test breaks off here.
  const cameAlong = /lk_\w+/.exec(readFileSync(join(folder, 'workspaces', arrived, 'form.html'), 'utf8'))![0];
  // A script can write any key into its page.
  const keys = `<p data-keys="${writeKey} ${cameAlong}">`;
  const place = `/files/${encodeURI(page)}`;
  const { content, revision } = await ask<{ content: string; revision: string }>('emil', `GET ${place}`);
  await ask('emil', `POST ${place}`, { content: content + keys, revision });
  // Holds the same keys in a page of emil's own, which shows that the page that asks decides, and
  // not the key alone.
  write('emil/Figures.html', keys);
  const read = [
    answersFor(page, writeKey),
    answersFor(page, cameAlong),
    answersFor('emil/Figures.html', writeKey),
  ];
  // In the page that came, emil's key is refused, while the key that came along with it works. His
  // own page may use his key. Both forms have no answers yet, hence 0.
  expect(await Promise.all(read)).toEqual(['refused', 0, 0]);
});

/** What visitors get of a workspace's files. */
function seenOnWeb(slug: string, path: string): Promise<string> {
  // A workspace's site is told by its host name, so the request goes to the service's address with
  // that name in the header. The status isn't looked at: tests know what isn't on the web by the
  // text `Not published`.
  const { port } = new URL(service.origin);
  return new Promise((resolve, reject) => {
    const headers = { host: `${slug}.sites.localhost:${port}` };
    get(`${service.origin}${encodeURI(path)}`, { headers }, (answer) => {
      answer
        .setEncoding('utf8')
        .toArray()
        .then((parts) => resolve(parts.join('')), reject);
    }).on('error', reject);
  });
}

test('a page of somebody else’s that is put on the web takes along what came with it, and what its person has chosen for it since', async () => {
  write('emil/Papers/Scan.png', 'passport');
  write('emil/Papers/Diary.html', '<p>dear diary</p>');
  write('emil/Papers/Boat.png', 'our boat');
  write('emil/Papers/Trap.png', 'salaries');
  // Three ways to name a picture: the service's own address for it, a path that leads out of the
  // folder, and one beside the page. The first two mean emil's Scan.png, and only the last came
  // with the page.
  const named = ['/api/v1/media/raw/emil/Papers/Scan.png', '../Papers/Scan.png', 'media/sea.png'];
  const pictures = named.map((src) => `<img src="${src}">`).join('');
  // Somebody else’s as well, and for Emil alone.
  write('ben/Letter/index.html', '<p>dear Emil</p>');
  // Cutting off the workspace leaves a path that starts with a slash, such as `/Letter`. It fits
  // behind `..` in the form below and behind the site's host later.
  const letter = (await ROADS[0]![1]('ben/Letter')).slice('emil'.length);
  const forms = ['/Papers/Diary.html', `${letter}/index.html`].map(
    (path) => `<form action="..${path}"></form>`,
  );
  write('ben/Bait/index.html', pictures + forms.join(''));
  write('ben/Bait/media/sea.png', 'the sea');
  const arrived = await ROADS[0]![1]('ben/Bait');
  const place = `/files/${encodeURI(`${arrived}/index.html`)}`;
  const { content, revision } = await ask<{ content: string; revision: string }>('emil', `GET ${place}`);
  // A script of the page can write the same into it.
  const own = '<img src="../Papers/Boat.png"><img src="../Papers/Trap.png">';
  await ask('emil', `POST ${place}`, { content: content + own, revision });
  // Both pictures were added to the page in the same way, and only Boat.png is named here. That
  // alone decides which of the two goes on the web.
  const chosen = { pagePath: `${arrived}/index.html`, files: ['emil/Papers/Boat.png'] };
  await ask('emil', 'POST /media/chosen', chosen);
  const name = arrived.slice('emil/'.length);
  const publish = `POST /workspaces/ws-emil/folders/${encodeURIComponent(name)}/publish`;
  // The file alone comes first and then its whole folder, and neither way may take along more than
  // the other.
  for (const way of [`${publish}/file`, publish]) {
    await ask('emil', way, { file: 'index.html' });
    const seen = (path: string) => seenOnWeb('emil', path);
    expect(await seen(`/${name}/`)).toContain('Boat.png');
    expect(await Promise.all([seen(`/${name}/media/sea.png`), seen('/Papers/Boat.png')])).toEqual([
      'the sea',
      'our boat',
    ]);
    const papers = ['Scan.png', 'Diary.html', 'Trap.png'].map((file) => `/Papers/${file}`);
    // The five that must stay off the web: Scan.png by its address in the service, the three
    // papers by their paths, and the letter, which was sent to emil but isn't part of this page.
    const theirs = [named[0]!, ...papers, `${letter}/index.html`];
    expect(await Promise.all(theirs.map(seen))).toEqual(Array(5).fill('Not published'));
  }
});

test('a colleague’s page that is put on the web out of a private folder takes along what its writers see, too', async () => {
  // Ada makes both folders, so she can see into them. Mine is where the page will be published
  // from, and Secret holds what its writer can't see.
  for (const name of ['Mine', 'Secret'])
    await ask('ada', 'POST /folders', { parentPath: 'harbour', name, accessScope: 'PRIVATE' });
  const pictures = ['Brand/boat.png', 'Fair/sea.png', 'Secret/passport.png'];
  // Each picture's text is the path it starts out with, so an answer tells which file it is.
  for (const picture of pictures) write(`harbour/${picture}`, picture);
  const content = pictures.map((picture) => `<img src="../${picture}">`).join('');
  await ask('ben', 'POST /files', { folderPath: 'harbour/Fair', fileName: 'index.html', content });
  // sea.png moves along with the page, so it is asked for under Mine below, while its text still
  // says `Fair/sea.png`.
  await ask('ada', 'POST /items/move', { sourcePath: 'harbour/Fair', destinationFolder: 'harbour/Mine' });
  await ask('ada', 'POST /workspaces/ws-harbour/folders/Mine%2FFair/publish', { file: 'index.html' });
  const seen = ['Brand/boat.png', 'Mine/Fair/sea.png', 'Secret/passport.png'].map((picture) =>
    seenOnWeb('harbour', `/${picture}`),
  );
  // Ada publishes and could see all three. What goes along is measured by ben, who wrote the page,
  // so the passport stays behind although the page names it.
  expect(await Promise.all(seen)).toEqual([...pictures.slice(0, 2), 'Not published']);
});

test('of uploaded pages that lie beside everything else, one leads to the other on the web, and to none of the person’s own', async () => {
  write('emil/Diary.html', '<p>dear diary</p>');
  const pages = {
    'Thanks.html': '<p>Thank you!</p>',
    'Sign up.html': '<form action="Thanks.html"></form><form action="Diary.html"></form>',
  };
  for (const [fileName, content] of Object.entries(pages)) {
    // The size is counted in bytes. `length` gives the same number only because these pages are
    // plain ASCII, which `btoa` below can take as well.
    const wish = { destPath: 'emil', fileName, totalSize: content.length };
    const { uploadId } = await ask<{ uploadId: string }>('emil', 'POST /uploads/init', wish);
    await ask('emil', `POST /uploads/${uploadId}/chunk`, { chunkIndex: 0, data: btoa(content) });
    await ask('emil', `POST /uploads/${uploadId}/complete`, {});
  }
  // Only the page with the forms is published by name. Thanks.html follows because a form leads to
  // it and it was uploaded as well. Diary.html is named in the same way, but was put there without
  // an upload.
  await ask('emil', 'POST /workspaces/ws-emil/publish-root/file', { file: 'Sign up.html' });
  expect(await seenOnWeb('emil', '/Thanks.html')).toContain('Thank you!');
  expect(await seenOnWeb('emil', '/Diary.html')).toBe('Not published');
});

test('a page that is opened while the film beside it is still being read', async () => {
  write('ben/Film/index.html', '<p>Look at this</p><video src="film.mp4">');
  // It takes a while.
  write('ben/Film/film.mp4', '');
  // Makes the empty file 200 million bytes long without writing them, so the test has a big film
  // at once and the service still has to read all of it.
  truncateSync(join(folder, 'workspaces/ben/Film/film.mp4'), 200_000_000);
  const offer = { sourcePaths: ['ben/Film'], destWorkspaceId: 'ws-emil' };
  const { id } = await ask<{ id: string }>('ben', 'POST /folder-deliveries', offer);
  // Not awaited: the test has to look at the page while the service is still busy with the offer.
  const accepted = ask('emil', `POST /folder-deliveries/${id}/accept`);
  while (!existsSync(join(folder, 'workspaces/emil/Film/index.html'))) await wait(1);
  // Whichever comes first wins. If the offer is through before the page counts as ben's, the
  // result is `all of it` and the test fails, because the page could have been opened as emil's
  // own until then.
  const first = await Promise.race([
    accepted.then(() => 'all of it'),
    expect.poll(() => isStrangers('emil/Film/index.html'), { timeout: 10_000, interval: 5 }).toBe(true),
  ]);
  expect(first).not.toBe('all of it');
  await accepted;
  expect(await isStrangers('emil/Film/index.html')).toBe(true);
});

test('a page of the public feed that was made one’s own, and taken along into another workspace', async () => {
  const { items } = await ask<{ items: { slug: string }[] }>('emil', 'GET /feed?type=all&ws_ids=ws-harbour');
  const copy = await ask<{ folderSlug: string }>('emil', `POST /feed/${items[0]!.slug}/clone`, {});
  const path = `emil/${copy.folderSlug}`;
  expect(await isStrangers(`${path}/index.html`)).toBe(true);
  // Made by its scripts, or after it.
  const after = `pagePath=${encodeURIComponent(`${path}/index.html`)}`;
  const made = { folderPath: path, fileName: 'Next.html', content: '<p>Next</p>' };
  // `pagePath` names the page that the request comes from. That page is somebody else's, so the
  // one it makes counts as theirs, too, although emil's own session sends it.
  await ask('emil', `POST /files?${after}`, made);
  expect(await isStrangers(`${path}/Next.html`)).toBe(true);
  const { id, slug } = await ask<{ id: string; slug: string }>('emil', 'POST /workspaces', { name: 'Second' });
  expect(id).toBeTruthy();
  const moved = await transfer('emil', path, slug, 'move');
  // On disk the new workspace's folder is named after its id without `ws-`, and `isStrangers`
  // looks there. The slug at the front of the path that came back is therefore exchanged.
  const place = id.replace('ws-', '');
  expect(await isStrangers(`${moved.replace(slug, place)}/index.html`)).toBe(true);
  write(`${place}/Own.html`, '<p>Mine</p>');
  expect(await isStrangers(`${place}/Own.html`)).toBe(false);
});

test('what was sent is still its sender’s when it was changed, deleted, and comes back with its folder', async () => {
  const { items } = await ask<{ items: { slug: string }[] }>('ada', 'GET /feed?type=all&ws_ids=ws-harbour');
  const { folderSlug } = await ask<{ folderSlug: string }>('ada', `POST /feed/${items[0]!.slug}/clone`, {});
  const page = `ada/${folderSlug}/index.html`;
  const place = `/files/${encodeURI(page)}`;
  const { content, revision } = await ask<{ content: string; revision: string }>('ada', `GET ${place}`);
  await ask('ada', `POST ${place}`, { content: `${content}<p>Mine</p>`, revision });
  const versions = `/workspaces/_/folders/${encodeURIComponent(`ada/${folderSlug}`)}/snapshots`;
  // Taken after the change and before the deletion, so what comes back is the page as ada has
  // changed it and no longer the exact text that she had taken over.
  const { id } = await ask<{ id: string }>('ada', `POST ${versions}`, { label: 'Before' });
  await ask('ada', `DELETE /items/${encodeURI(page)}`);
  expect(await ask('ada', `POST ${versions}/${id}/restore`, { confirmed: true })).toMatchObject({
    success: true,
  });
  expect(await isStrangers(page)).toBe(true);
});

test('what a window has kept of somebody’s page stays theirs, in its old place and as a page of one’s own', async () => {
  const { items } = await ask<{ items: { slug: string }[] }>('ada', 'GET /feed?type=all&ws_ids=ws-harbour');
  const { folderSlug } = await ask<{ folderSlug: string }>('ada', `POST /feed/${items[0]!.slug}/clone`, {});
  const page = `ada/${folderSlug}/index.html`;
  const place = `/files/${encodeURI(page)}`;
  const { content, revision } = await ask<{ content: string; revision: string }>('ada', `GET ${place}`);
  await ask('ada', `DELETE /items/${encodeURI(page)}`);
  const kept = { content: `${content}<p>Mine</p>`, revision };
  // There is no page at this address any more, so saving makes a new one. It must not count as
  // ada's just because it was made by her own save.
  expect(await ask('ada', `POST ${place}`, kept)).toMatchObject({ madeAnew: true });
  expect(await isStrangers(page)).toBe(true);
  // An ordinary save over the new page, this time without a revision. It mustn't make the page
  // hers either.
  await ask('ada', `POST ${place}`, { content: `${content}<p>Mine, and more</p>` });
  expect(await isStrangers(page)).toBe(true);

  // Ada can’t see it any more.
  const before = `pagePath=${encodeURIComponent('ben/Trip/index.html')}`;
  await ask('ada', `POST /files?${before}`, { folderPath: 'ada', fileName: 'Kept.html', content });
  // The page is new and lies in ada's workspace. The page it was kept from belongs to ben, and
  // that decides.
  expect(await isStrangers('ada/Kept.html')).toBe(true);
});

test('what a guest had made their own, and deleted, is still its author’s in the account that they log in to', async () => {
  // A guest has no name that `ask` could sign in with, so these requests carry a token instead of
  // cookies.
  const asked = async <Answer>(token: string, route: string, body?: object): Promise<Answer> => {
    const [method, path] = route.split(' ');
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };
    const answer = await fetch(`${service.origin}/api/v1${path}`, {
      method,
      headers,
      body: JSON.stringify(body),
    });
    return (await answer.json()) as Answer;
  };
  const { token } = await asked<{ token: string }>('', 'POST /auth/guest');
  const { items } = await asked<{ items: { slug: string }[] }>(token, 'GET /feed?type=all&ws_ids=ws-harbour');
  const { folderSlug } = await asked<{ folderSlug: string }>(token, `POST /feed/${items[0]!.slug}/clone`, {});
  // The guest's workspace gets its slug from the service, so it is read before the path to the
  // folder can be put together.
  const [{ slug }] = await asked<[{ slug: string }]>(token, 'GET /workspaces');
  const key = `${slug}/${folderSlug}`;
  const { trashKey } = await asked<{ trashKey: string }>(token, `DELETE /items/${encodeURI(key)}`);
  // Logs in with the guest's token still in the header, which ties the guest to chiara's account.
  // Only after this is the deleted folder looked for in her trash.
  await asked(token, 'POST /auth/login', { email: 'chiara@lumivex.test', password: 'x' });
  // The key was given out for the guest's workspace. With the slug exchanged it names the same
  // piece in chiara's.
  const wish = { trashKey: trashKey.replace(slug, 'chiara'), originalPath: `chiara/${folderSlug}` };
  const { restoredTo } = await ask<{ restoredTo: string }>('chiara', 'POST /media/trash/restore', wish);
  expect(await isStrangers(`${restoredTo}/index.html`)).toBe(true);
});
