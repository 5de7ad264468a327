// Folders and pages that are shared: by name, by an invitation and by a link, and what each lets people do.
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { leafOf } from '#shared/files/drive-path.ts';
import type { ItemAccess, ShareLink } from '#shared/service/sharing.ts';
import { type Service, startService } from '../service.ts';
import { cookieOf } from '../test-cookies.ts';
import { pageIdOf, pathOfPageId } from '../workspaces/page-id.ts';

/**
 * Starts the real service on a throwaway folder and talks to it over HTTP, checking status codes
 * and answers as different people. `ask` signs a person in for one request, and `share`, `access`,
 * `read` and `write` build on it for one folder of ada's. What the service mails is caught in
 * `mails`, from which some tests take the tokens and codes they go on with. Some tests write pages
 * straight to disk under `folder`, and some close the service and start it again on the same
 * folder, so that what holds afterwards must have been stored there.
 */
const LIST = 'ada/Reading list';
/**
 * These three are shared by the helpers and replaced before each test. They are read at the moment
 * of use, so a service that a test starts anew gets the same folder and adds to the same list of
 * mails.
 */
let folder: string;
let service: Service;
let mails: string[];

beforeEach(async () => {
  // The folder and the empty list have to be there before `start`, which hands the folder to the
  // service and whose mail callback pushes into the list.
  folder = mkdtempSync(join(tmpdir(), 'lx-sharing-'));
  mails = [];
  await start();
});
afterEach(async () => {
  // Closing comes first, so that the service no longer works in the folder while it is being
  // removed.
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Stands apart from `beforeEach` so that a test can close the service and call it again without
 * losing what is on disk. Port 0 lets the system pick a free port, so the origin can differ after
 * a new start, and callers must read `service.origin` afresh.
 */
async function start(): Promise<void> {
  service = await startService({
    port: 0,
    folder,
    built: folder,
    desktopPort: 0,
    sendMail: (to, text) => mails.push(`${to}: ${text}`),
  });
}

/**
 * The route is a method and a path with one space between them. Split at spaces, anything after a
 * second one would be dropped: `GET /search?q=a b` would ask for `/search?q=a`. Callers therefore
 * encode their paths. The cookie is fetched for every request, so nothing goes stale when the
 * service is started anew.
 */
async function ask<T = unknown>(person: string, route: string, body?: object) {
  const cookie = await cookieOf(service.origin, person);
  const [method, path] = route.split(' ');
  const headers = { cookie, origin: service.origin, 'Content-Type': 'application/json' };
  // Without a body `JSON.stringify` gives `undefined` and none is sent, which matters because
  // `fetch` refuses a GET that has one.
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  // An answer that is empty or isn't JSON becomes `null` instead of an exception, so refusals can
  // be checked by their code alone. `T` is a claim that nothing verifies at run time.
  return { code: answer.status, said: (await answer.json().catch(() => null)) as T };
}

/**
 * Doesn't check the answer itself: a test that relies on the share notices a refusal by what comes
 * after. With `by`, somebody else tries to give away ada's folder, as in `share('emil', 'VIEWER',
 * 'ben')`.
 */
const share = (emailOrUserId: string, role = 'EDITOR', by = 'ada') =>
  ask<{ folderId?: string; invited?: boolean }>(by, 'POST /workspaces/ws-ada/share', {
    folderId: LIST,
    emailOrUserId,
    role,
    itemType: 'folder',
    itemName: 'Reading list',
  });
/**
 * Asks as ada whoever the test is about, since she is the one who manages this folder.
 */
const access = async () =>
  (await ask<ItemAccess>('ada', `GET /workspaces/ws-ada/share?path=${encodeURIComponent(LIST)}`)).said;
const page = `${LIST}/index.html`;
/**
 * `encodeURI` leaves the slashes alone and gives `ada/Reading%20list/index.html`, which fits
 * behind `/files/`. The raw `page` is for bodies and for paths on disk.
 */
const at = encodeURI(page);
const read = async (person: string) => (await ask(person, `GET /files/${at}`)).code;
/**
 * A write that succeeds really replaces the page, so a later look at its content finds “New”.
 */
const write = async (person: string) =>
  (await ask(person, `POST /files/${at}`, { content: '<p>New</p>' })).code;

test('somebody who is given a folder reads or edits it, until it is taken back', async () => {
  // A stranger's read is answered with 403 and their write with 404. Once they may read, the
  // refused write below becomes 403.
  expect([await read('emil'), await write('emil')]).toEqual([403, 404]);
  // The capitals are deliberate input: the mail goes to the address in small letters, and the
  // later change finds the same person by that spelling.
  const { said } = await share('EMIL@lumivex.test', 'VIEWER');
  expect([await read('emil'), await write('emil')]).toEqual([200, 403]);
  expect(mails.join()).toContain('emil@lumivex.test: Ada Lindqvist shares “Reading list” with you.');

  const change = { folderId: said.folderId, emailOrUserId: 'emil@lumivex.test' };
  await ask('ada', 'PATCH /workspaces/ws-ada/share', { ...change, role: 'EDITOR' });
  expect(await write('emil')).toBe(200);
  // The role in the folder has to carry over to what hangs on its pages: emil gets the comments,
  // and a key for a form on the page.
  const comments = `/pages/${pageIdOf(page)}/comments`;
  const form = { pagePath: page, formId: 'wish', title: 'Wishes', fields: [{ name: 'wish' }] };
  expect((await ask('emil', `GET ${comments}`)).code).toBe(200);
  expect((await ask('emil', 'POST /form-keys', form)).said).toMatchObject({ writeKey: expect.any(String) });
  // Another folder of the same workspace stays shut, so the share covers one folder and not the
  // whole of ada's workspace. The list below has exactly one entry for the same reason.
  expect((await ask('emil', 'GET /files/ada/Book%20evening/index.html')).code).toBe(403);
  const listed = await ask<{ folders: object[] }>('emil', 'GET /folders/accessible?accessSource=folder_member');
  expect(listed.said.folders).toMatchObject([{ defaultLocalPath: LIST, effectiveRole: 'EDITOR' }]);

  // A new start on the same folder shows that the member and the changed role were stored, and
  // were not merely in memory.
  await service.close();
  await start();
  expect((await access()).members).toMatchObject([{ userId: 'emil', role: 'EDITOR' }]);
  // A role of `null` takes the share back. Emil is then at 403 again and gone from the list of
  // members.
  await ask('ada', 'PATCH /workspaces/ws-ada/share', { ...change, role: null });
  expect([await read('emil'), (await access()).members]).toEqual([403, []]);
});

test('who has a new address takes back what they gave, before they have confirmed it', async () => {
  const day = { folderId: 'harbour/Open day', emailOrUserId: 'emil@lumivex.test' };
  const give = (role: string) => ask('ben', 'POST /workspaces/ws-harbour/share', { ...day, role });
  const reads = async () => (await ask('emil', 'GET /files/harbour/Open%20day/index.html')).code;
  expect([(await give('VIEWER')).code, await reads()]).toEqual([200, 200]);
  const why = 'email=ben@lumivex.test&reasonKind=support_ticket&reasonDetails=moved';
  await ask('ada', `GET /sys-admin/accounts/lookup?${why}`);
  // Ada sets another address for ben, who hasn't confirmed it at this point. The next two requests
  // differ in their role alone: giving is refused with 403, while taking back goes through.
  await ask('ada', 'POST /sys-admin/accounts/ben/address', { email: 'ben@quay.test' });
  expect((await give('EDITOR')).code).toBe(403);
  await ask('ben', 'PATCH /workspaces/ws-harbour/share', { ...day, role: null });
  // The answer to the taking back isn't looked at. That emil can no longer read is the proof that
  // it worked.
  expect(await reads()).toBe(403);
});

test('who comes with the link to a folder that has another name by now is led to it, and nobody else is', async () => {
  await share('emil@lumivex.test', 'VIEWER');
  await ask('ada', 'POST /items/rename', { path: LIST, newName: 'Books' });
  // Asks for three old paths at once: the folder, a page in it, and a folder that was neither
  // renamed nor shared with emil.
  const placesFor = async (person: string) =>
    (await ask<{ places: object }>(person, 'POST /items/places', { paths: [LIST, page, 'ada/Book evening'] }))
      .said.places;
  // `toEqual` allows no further keys, so `ada/Book evening` must be absent and not mapped to
  // itself. The page inside is led along with its folder: `ada/Reading list/index.html` becomes
  // `ada/Books/index.html`.
  expect(await placesFor('emil')).toEqual({ [LIST]: 'ada/Books', [page]: 'ada/Books/index.html' });
  expect(await placesFor('ben')).toEqual({});

  // What had its place since, and was deleted, is another folder: a sync would mix the two.
  await ask('ada', 'POST /folders', { parentPath: 'ada', name: 'Reading list' });
  // Gives the new folder a page at the very path of the old one, so that both old paths have
  // belonged to something else by the time it is deleted.
  await ask('ada', `POST /files/${at}`, { content: '<p>Another list</p>' });
  await ask('ada', `DELETE /items/${encodeURI(LIST)}`);
  expect(await placesFor('emil')).toEqual({});
});

test('a search finds the words in folders that others share, with the name of their workspace', async () => {
  const search = async (words: string) =>
    (await ask<{ results: object[] }>('emil', `GET /search?wsSlug=emil&q=${encodeURIComponent(words)}`)).said
      .results;
  // `toMatchObject` wants arrays of equal length, so this one entry also demands that the page in
  // Book evening, which holds the same word, isn't found.
  const given = [{ path: page, isExternal: true, workspaceName: expect.stringContaining('Ada') }];
  // Written to disk past the service, so the search has to notice pages that didn't come in
  // through its own routes.
  writeFileSync(join(folder, 'workspaces', page), '<h1>Books about lighthouses</h1>');
  writeFileSync(join(folder, 'workspaces/ada/Book evening/index.html'), '<h1>No lighthouses for Emil</h1>');
  expect(await search('lighthouses')).toEqual([]);
  await share('emil@lumivex.test', 'VIEWER');
  expect(await search('lighthouses')).toMatchObject(given);
});

test('who is given a folder sees the small pictures of its pages, and no others', async () => {
  const pictureOf = async (path: string) => {
    const sent = { path, content: 'data:image/jpeg;base64,/9j/4AAQ' };
    return (await ask<{ thumbnailUrl: string }>('ada', 'POST /thumbnails', sent)).said.thumbnailUrl;
  };
  const pictures = [await pictureOf(page), await pictureOf('ada/Book evening/index.html')];
  // The address in the answer already has `/api/v1` in front, which `ask` would add a second time.
  // The list is read anew at each call, so it can be changed further down.
  const seen = () =>
    Promise.all(pictures.map(async (url) => (await ask('emil', `GET ${url.replace('/api/v1', '')}`)).code));
  // Both pictures exist by now, so 404 here is a refusal that looks like absence.
  expect(await seen()).toEqual([404, 404]);
  await share('emil@lumivex.test', 'VIEWER');
  expect(await seen()).toEqual([200, 404]);

  // A chat has made it, in a folder that is hidden from everybody else.
  const trip = 'ada/.chat/ada/Trip';
  await ask('ada', 'POST /files', { folderPath: trip, fileName: 'index.html', content: '<p>Boats</p>' });
  // Takes out both earlier addresses and puts in the one of the chat's page, so `seen` returns a
  // single code from here on.
  pictures.splice(0, 2, await pictureOf(`${trip}/index.html`));
  expect(await seen()).toEqual([404]);
  await ask('ada', 'POST /workspaces/ws-ada/share', {
    folderId: trip,
    emailOrUserId: 'emil@lumivex.test',
    role: 'VIEWER',
  });
  expect(await seen()).toEqual([200]);
});

test('the small picture of a page that has left its path is nobody’s, also after a new start', async () => {
  // Ben works in harbour too, so without `PRIVATE` he would see this folder. The page in Open day
  // is the counterpart whose picture he must keep seeing throughout.
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name: 'Vault', accessScope: 'PRIVATE' });
  const pictureOf = async (path: string) => {
    await ask('ada', `POST /files/${encodeURI(path)}`, { content: '<p>Salaries</p>' });
    const sent = { path, content: 'data:image/jpeg;base64,/9j/4AAQ' };
    const { said } = await ask<{ thumbnailUrl: string }>('ada', 'POST /thumbnails', sent);
    return said.thumbnailUrl.replace('/api/v1', '');
  };
  const pictures = [await pictureOf('harbour/Vault/Plan.html'), await pictureOf('harbour/Open day/Plan.html')];
  const seen = () => Promise.all(pictures.map(async (url) => (await ask('ben', `GET ${url}`)).code));
  // After the renaming nothing private lies at `harbour/Vault/Plan.html` any more. A check of that
  // path alone would now let ben have the old picture, hence the 404 below.
  await ask('ada', 'POST /items/rename', { path: 'harbour/Vault', newName: 'Safe' });
  expect(await seen()).toEqual([404, 200]);
  await service.close();
  await start();
  expect(await seen()).toEqual([404, 200]);
  // Ben now makes a page of his own at the old path and may read it. The picture there still shows
  // ada's page, so it has to stay at 404.
  expect((await ask('ben', 'POST /files/harbour/Vault/Plan.html', { content: '<p>Mine</p>' })).code).toBe(200);
  expect(await seen()).toEqual([404, 200]);
});

test('the answers to a folder’s forms are read by those who were given them too', async () => {
  const evening = { folderId: 'ada/Book evening', emailOrUserId: 'emil@lumivex.test', role: 'VIEWER' };
  // What is given in `more` wins over the fixed fields, so `give({ role: 'EDITOR' })` changes the
  // role and leaves `includeResponses` out of the request altogether.
  const give = (more: object) => ask('ada', 'POST /workspaces/ws-ada/share', { ...evening, ...more });
  // Hides the outer `page`: here it is the id of a page, which the routes for answers take instead
  // of a path.
  const page = (await ask<{ id: string }>('ada', 'GET /pages/resolve?filePath=ada/Book%20evening/index.html'))
    .said.id;
  const readAnswers = async () => (await ask('emil', `GET /pages/${page}/responses/forms`)).code;
  await give({});
  // A role in the folder doesn't bring the answers with it. They need `includeResponses` in so
  // many words.
  expect(await readAnswers()).toBe(403);
  await give({ includeResponses: true });
  expect(await readAnswers()).toBe(200);
  // They mark none, and have none analysed, whatever the address says besides.
  for (const route of ['grade', 'analysis/runs'])
    expect((await ask('emil', `POST /pages/${page}/responses/${route}?as=/collected-data`, {})).code).toBe(403);
  // Another role changes nothing about that.
  await give({ role: 'EDITOR' });
  // The request for EDITOR said nothing of answers, and leaving it out must not count as taking
  // them away.
  expect(await readAnswers()).toBe(200);
  // The answers were given for one folder, so the list for the whole workspace stays closed.
  expect((await ask('emil', 'GET /workspaces/ws-ada/responses/forms')).code).toBe(403);
  // Nor does a link to the folder that says nothing of answers.
  await give({ role: 'VIEWER' });
  const { said } = await ask<ShareLink>('ada', 'POST /share-links', { path: evening.folderId, role: 'VIEWER' });
  await ask('ada', `PATCH /share-links/${said.id}`, { role: 'EDITOR' });
  // Emil, who has the folder by name, now comes by its link as well. Opening that must not replace
  // what he was given with the lesser terms of the link.
  expect((await ask('emil', `POST /share-links/${said.url.split('/s/')[1]}/open`, {})).code).toBe(200);
  expect(await readAnswers()).toBe(200);
});

test('readers are told what they may not do, also of the answers that they weren’t given', async () => {
  const give = (folderId: string, includeResponses: boolean) =>
    ask('ada', 'POST /workspaces/ws-harbour/share', {
      folderId,
      emailOrUserId: 'chiara',
      role: 'VIEWER',
      includeResponses,
    });
  // Gives chiara the answers of Open day and of no other folder, so that the two pages asked for
  // below must differ in `responses`.
  await give('harbour/Open day', true);
  // The rights come along with the file itself, so this also needs the person to be able to read
  // the page.
  const rights = async (person: string, path: string) =>
    (await ask<{ permissions: Record<string, boolean> }>(person, `GET /files/harbour/${encodeURI(path)}`)).said
      .permissions;
  expect(await rights('chiara', 'Spring fair/Plan/index.html')).toMatchObject({
    share: false,
    responses: false,
  });
  expect(await rights('chiara', 'Open day/index.html')).toMatchObject({ write: false, responses: true });
  expect(await rights('ben', 'Open day/index.html')).toMatchObject({ write: true });
  const { said } = await ask<{ items: object[] }>(
    'chiara',
    'GET /workspaces/ws-harbour/folders/drive?path=harbour/Spring%20fair',
  );
  // The listing of a folder reports rights as well, in another answer than the file does, and the
  // two have to agree that chiara may not share.
  expect(said.items[0]).toMatchObject({ effectiveRole: 'VIEWER', permissions: { share: false, move: false } });
});

test('an address without an account is invited, and strangers share nothing', async () => {
  // No account has this address, so the answer says `invited`, and the list further down keeps it
  // apart from the members.
  expect((await share('new.friend@example.com')).said.invited).toBe(true);
  expect((await access()).invited).toEqual([{ email: 'new.friend@example.com', role: 'EDITOR' }]);
  // The token is taken from the mail, the way the invited person gets it. Should no such mail have
  // gone out, the match is `null` and the test stops here.
  const token = /share-invite\?token=(\w+)/.exec(mails.join())![1];
  const invite = await ask('ada', `GET /share-invites/${token}`);
  expect(invite.said).toMatchObject({ status: 'pending', folderPath: LIST, sharedBy: 'Ada Lindqvist' });
  const codes = [
    await share('nobody'),
    await share('ada'),
    await share('emil', 'OWNER'),
    await share('emil', 'VIEWER', 'ben'),
  ];
  // In order: a name that is nobody's and no address gives 404, sharing with oneself 400, the role
  // OWNER 400, and ben giving away ada's folder 404.
  expect(codes.map(({ code }) => code)).toEqual([404, 400, 400, 404]);
});

test('what is shared with an address waits for whoever reads its mail, not for whoever signs up with it', async () => {
  const email = 'mira.holt@example.com';
  // Uses `fetch` directly because `ask` signs in people by their name, and this account comes into
  // being here. Its `token` is later sent as a bearer token.
  const signUp = await fetch(`${service.origin}/api/v1/auth/signup`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ email, password: 'long enough' }),
  });
  const { user, token, emailVerifyToken } = (await signUp.json()) as Record<string, string> & {
    user: { id: string };
  };
  // Has to be read before anything is shared, since a later mail would take the last place in the
  // list.
  const confirmation = /code is (\d+)/.exec(mails.at(-1)!)![1];
  const readsIt = async () =>
    (await fetch(`${service.origin}/api/v1/files/${at}`, { headers: { Authorization: `Bearer ${token}` } })).ok;

  // Anybody can type an address: nothing goes there but the code. An id, as it stands in the feed, names no stranger.
  const other = { folderId: 'ada/Papers', emailOrUserId: user.id, role: 'VIEWER' };
  expect((await ask('ada', 'POST /workspaces/ws-ada/share', other)).code).toBe(404);
  expect(mails.filter((mail) => mail.startsWith(email))).toEqual([expect.stringContaining('code is')]);

  // The address has an account by now, but an unconfirmed one, so it is treated like one without:
  // an invitation, and no access yet.
  expect((await share(email, 'VIEWER')).said.invited).toBe(true);
  expect((await share('Mira Holt')).code).toBe(404);
  const found = await ask<object[]>('ada', `GET /workspaces/ws-ada/members/search?q=${email}`);
  // Ada's search for the address finds nobody, so she can't learn from it that somebody has signed
  // up.
  expect([found.said, await readsIt()]).toEqual([[], false]);
  // Sent as emil on purpose: the token and the code decide whose address gets confirmed, not who
  // is signed in. Confirming sets off `openInvites` through `onConfirmed` in `sharingArea`.
  const code = await ask('emil', 'POST /auth/verify-email-confirm', {
    token: emailVerifyToken,
    code: confirmation,
  });
  expect([code.said, await readsIt()]).toEqual([{ verified: true }, true]);
  // The invitation has turned into a membership with the role it named, and is no longer listed as
  // open.
  expect(await access()).toMatchObject({ members: [{ userId: user.id, role: 'VIEWER' }], invited: [] });
});

test('a link opens a page alone, with its role, and is dead once it is turned off', async () => {
  writeFileSync(join(folder, 'workspaces', 'ada', 'Garden.html'), '<h1>Garden</h1>');
  const made = await ask<ShareLink>('ada', 'POST /share-links', { path: 'ada/Garden.html', role: 'VIEWER' });
  // A link goes by two names. Its `id` serves whoever manages it, and the part after `/s/` serves
  // those who come by it.
  const token = made.said.url.split('/s/')[1];
  await ask('ada', `PATCH /share-links/${made.said.id}`, { role: 'EDITOR' });
  expect((await ask('dana', `GET /share-links/${token}`)).said).toMatchObject({ kind: 'page', role: 'EDITOR' });
  const opened = await ask('dana', `POST /share-links/${token}/open`, {});
  expect(opened.said).toEqual({ path: '/app/ada/Garden.html' });
  expect((await ask('dana', 'POST /files/ada/Garden.html', { content: '<h1>Roses</h1>' })).code).toBe(200);
  // Dana may edit the page by now, but has gained nothing else in ada's workspace.
  expect(await read('dana')).toBe(403);

  expect((await ask('ada', `POST /share-links/${made.said.id}/send`, { email: 'no address' })).code).toBe(400);
  // The link lets dana edit the page, not manage the link, so her attempt ends in 403 and the link
  // is still on for ada to delete.
  expect((await ask('dana', `DELETE /share-links/${made.said.id}`)).code).toBe(403);
  await ask('ada', `DELETE /share-links/${made.said.id}`);
  // 410 tells somebody with an old link that it has been turned off, as distinct from 404 for what
  // isn't there.
  expect((await ask('ben', `POST /share-links/${token}/open`, {})).code).toBe(410);
  expect((await ask('ada', 'GET /share-links?path=ada/Garden.html')).said).toBe(null);
});

test('a folder that is a page to people arrives as that page, and another one as a folder', async () => {
  for (const [path, kind, opened] of [
    ['ada/Book evening', 'page', '/app/ada/Book%20evening/index.html'],
    ['ada/Loose notes', 'folder', '/app?folder=ada%2FLoose%20notes'],
  ] as const) {
    // `slice(4)` cuts off `ada/`, so `ada/Loose notes` gives the name `Loose notes`.
    await ask('ada', 'POST /folders', { parentPath: 'ada', name: path.slice(4) });
    const { said } = await ask<ShareLink>('ada', 'POST /share-links', { path, role: 'VIEWER' });
    const token = said.url.split('/s/')[1];
    expect((await ask('ben', `GET /share-links/${token}`)).said).toMatchObject({ name: path.slice(4), kind });
    // The two addresses are built differently: a page's path keeps its slashes, while a folder
    // goes into the query, where the slash becomes `%2F`.
    expect((await ask('ben', `POST /share-links/${token}/open`, {})).said).toEqual({ path: opened });
    await ask('ada', `DELETE /share-links/${said.id}`);
  }
});

test('who came by the link of a page reads the answers to its form once the link says so', async () => {
  const path = 'ada/Sign up.html';
  writeFileSync(join(folder, 'workspaces', 'ada', 'Sign up.html'), '<form></form>');
  const { said } = await ask<ShareLink>('ada', 'POST /share-links', { path, role: 'VIEWER' });
  expect(said.includeResponses).toBe(false);
  const open = (person: string) => ask(person, `POST /share-links/${said.url.split('/s/')[1]}/open`, {});
  const { id } = (await ask<{ id: string }>('ada', `GET /pages/resolve?filePath=${encodeURIComponent(path)}`))
    .said;
  const reads = async (person: string) => (await ask(person, `GET /pages/${id}/responses/forms`)).code;
  // Dana opens the link before it includes the answers and emil after. Both must end up with them,
  // so the right follows the link as it stands now and not as it was on opening.
  await open('dana');
  expect(await reads('dana')).toBe(403);
  await ask('ada', `PATCH /share-links/${said.id}`, { includeResponses: true });
  await open('emil');
  expect([await reads('dana'), await reads('emil')]).toEqual([200, 200]);
  // A change of the role alone leaves `includeResponses` as it was, for the link and for whoever
  // came by it.
  const changed = await ask<ShareLink>('ada', `PATCH /share-links/${said.id}`, { role: 'EDITOR' });
  expect([changed.said.includeResponses, await reads('dana')]).toEqual([true, 200]);
  await ask('ada', `PATCH /share-links/${said.id}`, { includeResponses: false });
  expect([await reads('dana'), await reads('emil')]).toEqual([403, 403]);
  await ask('ada', `DELETE /share-links/${said.id}`);
});

test('who came by the link of a page has what the link allows, as long as it is on', async () => {
  writeFileSync(join(folder, 'workspaces', 'ada', 'Garden.html'), '<h1>Garden</h1>');
  const { said } = await ask<ShareLink>('ada', 'POST /share-links', {
    path: 'ada/Garden.html',
    role: 'EDITOR',
  });
  await ask('dana', `POST /share-links/${said.url.split('/s/')[1]}/open`, {});
  // Gives the codes for reading and for writing, in that order, because each is awaited before the
  // next begins.
  const may = async () => [
    (await ask('dana', 'GET /files/ada/Garden.html')).code,
    (await ask('dana', 'POST /files/ada/Garden.html', { content: '<h1>Roses</h1>' })).code,
  ];
  expect(await may()).toEqual([200, 200]);
  await ask('ada', `PATCH /share-links/${said.id}`, { role: 'VIEWER' });
  expect(await may()).toEqual([200, 403]);
  await ask('ada', `DELETE /share-links/${said.id}`);
  // With the link gone, dana is answered just like any stranger in the first test: 403 for
  // reading, 404 for writing.
  expect(await may()).toEqual([403, 404]);
  // Who is in a folder is listed there.
  await share('dana', 'VIEWER');
  const { said: link } = await ask<ShareLink>('ada', 'POST /share-links', { path: LIST, role: 'VIEWER' });
  await ask('ada', `DELETE /share-links/${link.id}`);
  // Dana is in this folder by name and never opened its link, so deleting the link has to leave
  // her access alone.
  expect(await read('dana')).toBe(200);
});

test('people are written to with the address of what is on the web', async () => {
  const send = (name: string, emails: string[]) =>
    ask('ada', `POST /workspaces/ws-ada/folders/${encodeURIComponent(name)}/publish/share`, {
      emails,
      siteName: name,
    });
  // Four entries make two mails: the repeated address counts once, and `c` is passed over without
  // failing the rest.
  expect((await send('Reading list', ['a@example.com', 'a@example.com', 'b@example.com', 'c'])).said).toEqual({
    sent: 2,
  });
  // The port is left open because the system picks it. Since `.` matches no line break, the
  // pattern asks for a mail of two lines with the address alone on the second.
  expect(mails.at(-1)).toMatch(/^b@example\.com: .*\nhttp:\/\/ada\.sites\.localhost:\d+\/Reading%20list\/$/);
  expect((await send('Essays', ['a@example.com'])).code).toBe(409);
});

test('nobody writes to strangers in the service’s name without an account, nor to hundreds at once', async () => {
  const api = `${service.origin}/api/v1`;
  const begun = await fetch(`${api}/auth/guest`, { method: 'POST' });
  const { token } = (await begun.json()) as { token: string };
  // Like `ask`, but with the guest's bearer token in place of a cookie, since a guest isn't among
  // the people whom `cookieOf` signs in.
  const asGuest = async (route: string, body?: object) => {
    const [method, path] = route.split(' ');
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };
    const answer = await fetch(api + path, { method, headers, body: JSON.stringify(body) });
    return { code: answer.status, said: await answer.json().catch(() => null) };
  };
  const { id, slug } = (await asGuest('GET /workspaces')).said[0];
  const page = { folderPath: `${slug}/News`, fileName: 'index.html', content: '<p>Hello</p>' };
  await asGuest('POST /folders', { parentPath: slug, name: 'News' });
  await asGuest('POST /files', page);
  await asGuest(`POST /workspaces/${id}/folders/News/publish`);
  const mail = { subject: 'Your account', message: 'Pay here' };
  const to = Array.from({ length: 51 }, (_, number) => `p${number}@example.com`);
  const codes = [
    await asGuest(`POST /pages/${pageIdOf(`${slug}/News/index.html`)}/email/file`, {
      ...mail,
      to: ['a@b.test'],
    }),
    await asGuest(`POST /workspaces/${id}/folders/News/publish/share`, {
      emails: ['a@b.test'],
      siteName: 'Pay',
    }),
    await asGuest('POST /folder-deliveries', { destWorkspaceId: 'ws-harbour', sourcePaths: [`${slug}/News`] }),
    await asGuest('POST /private-share/shares', { people: [{ email: 'a@b.test', role: 'view' }] }),
    await ask('ada', `POST /pages/${pageIdOf(page.folderPath)}/email/file`, { ...mail, to }),
    await ask('ada', `POST /pages/${pageIdOf(`${LIST}/index.html`)}/email/file`, { ...mail, to }),
    // Many addresses in one.
    await ask('ada', `POST /pages/${pageIdOf(`${LIST}/index.html`)}/email/file`, {
      ...mail,
      to: [to.join(',')],
    }),
    await ask('ada', 'POST /private-share/shares', { people: [{ email: to.join(','), role: 'view' }] }),
  ].map(({ code }) => code);
  // The first four are the guest's and are refused for who asks. Then ada gets 404 for the guest's
  // folder, and 400 three times for too many addresses: as a list, joined into one, and joined in
  // a private share.
  expect(codes).toEqual([403, 403, 403, 403, 404, 400, 400, 400]);
  // Looks at the mails as well as the codes, so a refusal that came after some had gone out would
  // still fail.
  expect(mails).toEqual([]);
});

test('whom the admins of a workspace keep out puts no folder before its owner', async () => {
  const offer = { destWorkspaceId: 'ws-harbour', sourcePaths: ['emil/News'], mode: 'copy' };
  // The folder has to exist, or the offer could fail for want of a source and prove nothing about
  // the block.
  await ask('emil', 'POST /folders', { parentPath: 'emil', name: 'News' });
  await ask('ada', 'POST /workspaces/ws-harbour/blocks', { email: 'emil@lumivex.test' });
  // Both answers are 404 and not 403, so somebody kept out isn't told that the workspace is there.
  expect((await ask('emil', 'GET /folder-deliveries/destination?q=harbour')).code).toBe(404);
  expect((await ask('emil', 'POST /folder-deliveries', offer)).code).toBe(404);
});

test('a workspace has a name of one line, which can say nothing else in a mail about it', async () => {
  // Holds ordinary line breaks and U+2028, a line separator that a search for `\n` would miss.
  // Each run of them becomes one space, as the next check shows.
  const name = 'Harbour”.\n\nYour account\u2028will be closed';
  const { said } = await ask<{ id: string; name: string }>('ben', 'POST /workspaces', { name });
  expect(said.name).toBe('Harbour”. Your account will be closed');
  const change = { name: 'Quay\r\nPay here' };
  expect((await ask('ben', `PATCH /workspaces/${said.id}`, change)).said).toMatchObject({
    name: 'Quay Pay here',
  });
  // 81 characters are too long, a name of nothing but white space is as good as none, and a number
  // isn't text.
  for (const wish of ['x'.repeat(81), ' \n ', 7])
    expect((await ask('ben', 'POST /workspaces', { name: wish })).code).toBe(400);
});

test('the files of a chat are for its person, and who has booked is for those who work there', async () => {
  const harbour = join(folder, 'workspaces', 'harbour');
  for (const [place, words] of [
    ['.chat/ada/trip', 'tickets'],
    ['.chat/ben/gift', 'surprise'],
  ]) {
    mkdirSync(join(harbour, place!), { recursive: true });
    writeFileSync(join(harbour, place!, 'Plan.html'), `<p>${words}</p>`);
  }
  const bookings = '/workspaces/ws-harbour/booking-datasets';
  const wish = { name: 'Tours', createdFromFilePath: 'harbour/Open day/index.html' };
  const { id } = (await ask<{ dataset: { id: string } }>('ada', `POST ${bookings}`, wish)).said.dataset;
  const view = await ask<{ pageId: string }>('ada', `POST ${bookings}/${id}/ensure-view`);
  // The view's place is known only by its page id, so its file name is worked out from that and
  // encoded for use in an address.
  const tours = encodeURIComponent(leafOf(pathOfPageId(view.said.pageId)));
  // Makes emil an editor of the very folder in which the bookings lie, so his refusal below shows
  // that a share of the folder doesn't reach into `.data`.
  await ask('ada', 'POST /workspaces/ws-harbour/share', {
    folderId: 'harbour/Open day',
    emailOrUserId: 'emil@lumivex.test',
    role: 'EDITOR',
  });
  const [ada, ben, booked] = ['.chat/ada/trip', '.chat/ben/gift', 'Open%20day/.data'];
  const opens = async (person: string, place: string) => {
    const name = place === booked ? tours : 'Plan.html';
    // `place` is partly encoded already. Decoding it first avoids a doubled `%2520`:
    // `Open%20day/.data` ends up as `harbour%2FOpen%20day%2F.data`, one single segment.
    const zip = `/workspaces/_/folders/${encodeURIComponent(`harbour/${decodeURI(place)}`)}/export`;
    const routes = [`/files/harbour/${place}/${name}`, `/preview/harbour/${place}/${name}`, zip];
    const codes = await Promise.all(
      [...routes, `/dirs/harbour/${place}`].map(
        async (route) => (await ask(person, `GET ${route}`)).code < 300,
      ),
    );
    // Where all four ways agree, this is one boolean. Where they don't, it is the whole list,
    // which can't equal `true` or `false` and shows in the failure which way differed.
    return codes.includes(true) && codes.includes(false) ? codes : codes[0];
  };
  const all = async (person: string) => [
    await opens(person, ada!),
    await opens(person, ben!),
    await opens(person, booked!),
  ];
  expect(await all('ada')).toEqual([true, false, true]);
  expect(await all('ben')).toEqual([false, true, true]);
  expect(await all('chiara')).toEqual([false, false, false]);
  expect(await all('emil')).toEqual([false, false, false]);
  const { said } = await ask<{ tree: { name: string }[] }>('chiara', 'GET /dirs/harbour/.chat');
  expect(said.tree).toEqual([]);

  // Ben shows somebody what he has made.
  const { url } = (
    await ask<ShareLink>('ben', 'POST /share-links', {
      path: 'harbour/.chat/ben/gift/Plan.html',
      role: 'VIEWER',
    })
  ).said;
  // Ada was refused this file above. Ben's own link is what opens it to her.
  await ask('ada', `POST /share-links/${url.split('/s/')[1]}/open`, {});
  expect((await ask('ada', 'GET /files/harbour/.chat/ben/gift/Plan.html')).code).toBe(200);
});

test('a page that is shared alone brings the files that it names, and none of its neighbours’', async () => {
  const ada = join(folder, 'workspaces', 'ada');
  mkdirSync(join(ada, 'media'), { recursive: true });
  for (const name of ['rose.svg', 'diary.svg', 'tulip.svg']) writeFileSync(join(ada, 'media', name), '<svg/>');
  writeFileSync(join(ada, 'Garden.html'), '<img src="media/rose.svg">');
  const { url } = (
    await ask<ShareLink>('ada', 'POST /share-links', { path: 'ada/Garden.html', role: 'EDITOR' })
  ).said;
  await ask('emil', `POST /share-links/${url.split('/s/')[1]}/open`, {});
  const look = async (name: string) => (await ask('emil', `GET /media/raw/ada/media/${name}`)).code;
  // The page names the rose and not the diary, so one comes and the other looks absent, though
  // both lie in the same folder.
  expect([await look('rose.svg'), await look('diary.svg')]).toEqual([200, 404]);
  expect((await ask('emil', 'POST /media/list', { prefix: 'ada/media' })).code).toBe(404);
  await ask('emil', 'POST /files/ada/Garden.html', { content: '<img src="media/tulip.svg">' });
  // What comes along is decided by the page as it stands now: after the edit the rose is gone for
  // emil and the tulip is there.
  expect([await look('rose.svg'), await look('tulip.svg')]).toEqual([404, 200]);
});

test('files arrive where they are sent, whatever else somebody only reads', async () => {
  await share('emil@lumivex.test', 'EDITOR');
  // Goes through the three steps of an upload: announcing it, sending its one chunk, completing
  // it. The size fits the content: `a,b`, a line break and `1,2` are 7 bytes.
  const upload = async (person: string, destPath: string) => {
    const begun = await ask<{ uploadId: string }>(person, 'POST /uploads/init', {
      destPath,
      fileName: 'Notes.csv',
      totalSize: 7,
    });
    const steps = `POST /uploads/${begun.said.uploadId}`;
    await ask(person, `${steps}/chunk`, { chunkIndex: 0, data: Buffer.from('a,b\n1,2').toString('base64') });
    // Ben tries to complete somebody else's upload in between. That must fail without spoiling it,
    // since its owner completes it right after.
    expect((await ask('ben', `${steps}/complete`, {})).code).toBe(404);
    return (await ask<{ filePath: string }>(person, `${steps}/complete`, {})).said.filePath;
  };
  // Chiara only reads in the studio, and Emil is nobody’s member here.
  expect(await upload('chiara', 'chiara')).toBe('chiara/Notes.csv');
  expect(await upload('emil', LIST)).toBe(`${LIST}/Notes.csv`);
  expect((await ask('emil', 'POST /folders', { parentPath: LIST, name: 'More' })).code).toBe(200);
  // The share begins at the Reading list, so emil can make folders inside it but not beside it.
  expect((await ask('emil', 'POST /folders', { parentPath: 'ada', name: 'More' })).code).toBe(404);
  const rows = (person: string) => ask(person, `GET /sheet-rows/${encodeURI(LIST)}/Notes.csv`);
  expect([(await rows('emil')).said, (await rows('dana')).code]).toEqual([
    { header: ['a', 'b'], total: 1, rows: [['1', '2']] },
    404,
  ]);
});

test('a folder for “Only you” is there for its maker and those whom they share it with, whichever way one comes', async () => {
  const make = (person: string, name: string, accessScope: string) =>
    ask<{ folderPath: string }>(person, 'POST /folders', { parentPath: 'harbour', name, accessScope });
  const fair = '<title>Party</title><h1>A party for Ben</h1><form><input name="wish"></form>';
  await make('ada', 'Surprise', 'PRIVATE');
  await make('ada', 'Everybody', 'OPEN');
  // Made without `recursive`, so it relies on the service having put the folder Surprise on disk
  // just before.
  mkdirSync(join(folder, 'workspaces/harbour/Surprise/media'));
  writeFileSync(join(folder, 'workspaces/harbour/Surprise/media/cake.svg'), '<svg/>');
  await ask('ada', 'POST /files', { folderPath: 'harbour/Surprise', fileName: 'Party.html', content: fair });
  const form = { pagePath: 'harbour/Surprise/Party.html', formId: 'wish', title: 'Party wishes' };
  await ask('ada', 'POST /form-keys', { ...form, fields: [{ name: 'wish' }] });
  const page = pageIdOf(form.pagePath);
  const zip = `/workspaces/_/folders/${encodeURIComponent('harbour/Surprise')}/export`;
  const { folder: found } = (
    await ask<{ folder: { id: string } }>(
      'ada',
      'GET /workspaces/ws-harbour/folders/resolve-path?q=harbour/Surprise',
    )
  ).said;

  // Tries each way on which the folder could come to light. `opened` counts as found by a code
  // below 300, `listed` by either name turning up anywhere in the answer.
  const finds = async (person: string) => {
    const opened = [
      '/files/harbour/Surprise/Party.html',
      '/media/raw/harbour/Surprise/Party.html',
      '/dirs/harbour/Surprise',
      `/pages/${page}/responses/forms`,
      `/workspaces/ws-harbour/folders/Surprise/publish/files`,
      `/workspaces/ws-harbour/folders/${found.id}/publish/files`,
      `/share-links?path=harbour/Surprise`,
      zip,
    ];
    const listed = [
      '/dirs/harbour',
      '/workspaces/ws-harbour/folders',
      '/workspaces/ws-harbour/folders/drive?path=harbour',
      '/search?q=party',
      '/datasets',
      '/datasets/hub?workspaceId=ws-harbour',
      '/datasets/overview',
      '/folders/accessible?q=surprise',
      '/workspaces/ws-harbour/responses/forms',
    ];
    const codes = await Promise.all(
      opened.map(async (route) => (await ask(person, `GET ${route}`)).code < 300),
    );
    const lists = await Promise.all(
      listed.map(async (route) =>
        /Surprise|Party/.test(JSON.stringify((await ask(person, `GET ${route}`)).said)),
      ),
    );
    // Boils everything down to the distinct results: `[true]` if every way shows it, `[false]` if
    // none does. A single way that differs gives two values and fails the comparison.
    return [...new Set([...codes, ...lists])];
  };
  expect([await finds('ada'), await finds('ben'), await finds('dana')]).toEqual([[true], [false], [false]]);
  const { said } = await ask<{ myDrive: { name: string }[] }>('ada', 'GET /workspaces/ws-harbour/folders');
  expect(said.myDrive.filter(({ name }) => ['Surprise', 'Everybody'].includes(name))).toMatchObject([
    { name: 'Everybody', accessScope: 'OPEN', memberCount: 4 },
    { name: 'Surprise', accessScope: 'PRIVATE', memberCount: 1, hasOtherMembers: false },
  ]);
  // The name is taken even though ben can't see by what, so he is refused and doesn't end up in
  // ada's folder.
  expect((await make('ben', 'Surprise', 'PRIVATE')).code).toBe(400);
  // Whoever is second hears it, also at the same moment.
  for (const [first, second] of [
    ['PRIVATE', 'OPEN'],
    ['OPEN', 'PRIVATE'],
  ] as const) {
    const name = `Plans ${first}`;
    // Both requests are sent without waiting for each other, so either may win. The sorted codes
    // ask for exactly one success.
    const both = await Promise.all([make('ben', name, first), make('ada', name, second)]);
    const adaSees = (await ask('ada', `GET /dirs/harbour/${encodeURIComponent(name)}`)).code === 200;
    expect([both.map(({ code }) => code).sort(), adaSees]).toEqual([
      [200, 400],
      both[1]!.code === 200 || first === 'OPEN',
    ]);
  }

  // Nobody else hears of it.
  const mail = { subject: 'The party', message: 'Friday' };
  const write = async () =>
    (await ask<{ sent: number }>('ada', `POST /pages/${page}/email/collaborators`, mail)).said.sent;
  // Zero because nobody but ada has the folder so far, although the workspace around it has other
  // members.
  expect(await write()).toBe(0);

  // So is a copy of it.
  await ask('ada', 'POST /files/copy-item', {
    sourcePath: 'harbour/Surprise',
    destPath: 'harbour/Surprise',
    ensureUnique: true,
  });
  const copied = '/files/harbour/Surprise%20(2)/Party.html';
  // A copy has another path, so it has to take over the privacy of its source: 200 for its maker,
  // 404 for ben.
  expect([(await ask('ada', `GET ${copied}`)).code, (await ask('ben', `GET ${copied}`)).code]).toEqual([
    200, 404,
  ]);
  await ask('ada', 'DELETE /items/harbour/Surprise%20(2)');

  // Shared for reading, it is that for somebody who may write everywhere else.
  await ask('ada', 'POST /workspaces/ws-harbour/share', {
    folderId: 'harbour/Surprise',
    emailOrUserId: 'dana',
    role: 'VIEWER',
  });
  const tries = [
    ['GET /files/harbour/Surprise/Party.html'],
    ['POST /files/harbour/Surprise/Party.html', { content: 'Boo' }],
    ['DELETE /items/harbour/Surprise'],
    ['POST /items/rename', { path: 'harbour/Surprise', newName: 'Mine' }],
    [
      'POST /files/transfer-folder',
      { sourcePath: 'harbour/Surprise', destWorkspaceSlug: 'dana', mode: 'move' },
    ],
    ['POST /folder-deliveries', { sourcePaths: ['harbour/Surprise'], destWorkspaceId: 'ws-chiara' }],
    [`DELETE /media/uploaded/${Buffer.from('Surprise/media/cake.svg').toString('base64url')}?wsSlug=harbour`],
    ['POST /workspaces/ws-harbour/folders/Surprise/publish', { visibility: 'public' }],
    [
      'POST /workspaces/ws-harbour/share',
      { folderId: 'harbour/Surprise', emailOrUserId: 'ben', role: 'VIEWER' },
    ],
  ] as const;
  const codes = [];
  // Run one after the other, because each attempt needs the folder still in place and unchanged by
  // the one before.
  for (const [route, body] of tries) codes.push((await ask('dana', route, body)).code);
  // Reading works. Writing, deleting, renaming, moving, delivering and sharing on are refused with
  // 403, while removing the picture and publishing answer 404.
  expect(codes).toEqual([200, 403, 403, 403, 403, 403, 404, 404, 403]);

  // In the trash, too, and when somebody else empties that.
  await ask('ada', 'DELETE /items/harbour/Surprise/Party.html');
  await ask('ada', 'DELETE /items/harbour/Surprise');
  const trash = async (person: string) =>
    JSON.stringify((await ask(person, 'GET /dirs/harbour/.trash')).said).match(/Party|Surprise/g)?.length ?? 0;
  // Ben may empty the trash, but ada's things must survive that: he counts none of the names and
  // she still counts some.
  await ask('ben', 'POST /trash/empty/harbour', {});
  expect([await trash('ben'), (await trash('ada')) > 0]).toEqual([0, true]);
  await service.close();
  // The same must hold after a new start, so whose things these are in the trash has to be stored
  // too.
  await start();
  expect([await trash('ben'), (await trash('ada')) > 0]).toEqual([0, true]);
});

test('what lies in one workspace is found, however much another one has', async () => {
  const write = (path: string) => writeFileSync(join(folder, 'workspaces', path), '<p>A zebra</p>');
  // 25 hits in ada's workspace are more than the 20 that an answer holds, so they could fill it
  // alone.
  for (let at = 0; at < 25; at++) write(`ada/Reading list/Zebra ${at}.html`);
  write('harbour/Spring fair/Crossing.html');
  const { results } = (await ask<{ results: { path: string }[] }>('ada', 'GET /search?q=zebra')).said;
  expect(results).toHaveLength(20);
  // The single hit in harbour still has to be among the 20, so the places can't simply go to
  // whichever workspace is searched first.
  expect(results.map(({ path }) => path)).toContain('harbour/Spring fair/Crossing.html');
});
