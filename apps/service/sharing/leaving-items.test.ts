// Items that leave their place: who may send folders where and who decides about them, and the way back from the trash.
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { trashedAt } from '#shared/files/trash-wrapper.ts';
import { type Service, startService } from '../service.ts';
import { cookieOf } from '../test-cookies.ts';

const FAIR = 'harbour/Spring fair';
let folder: string;
let service: Service;

beforeEach(async () => {
  // Each test has a folder and a service of its own, as the tests move, rename and delete the
  // sample items.
  folder = mkdtempSync(join(tmpdir(), 'lx-sending-'));
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
});
afterEach(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Sends a request with the person's cookie and answers its status together with the fields of its
 * JSON. An answer without JSON counts as an empty object, so that a refusal can still be told by
 * its code.
 */
async function ask(person: string, route: string, body?: object) {
  const cookie = await cookieOf(service.origin, person);
  // The route is cut at its spaces and only the first two parts are used. A path with a space in
  // it must therefore be encoded by the caller, or "Spring fair" would end at "Spring".
  const [method, path] = route.split(' ');
  const headers = { cookie, origin: service.origin, 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  return {
    code: answer.status,
    ...((await answer.json().catch(() => ({}))) as {
      destPath?: string;
      madeAnew?: boolean;
      revision?: string;
      trashKey?: string;
      itemPath?: string;
      restoredTo?: string;
    }),
  };
}

/**
 * The first path is the item offered, and `within` adds paths that lie inside it. The workspace is
 * given by its slug: harbour becomes ws-harbour.
 */
const offer = (person: string, path: string, to: string, ...within: string[]) =>
  ask(person, 'POST /folder-deliveries', {
    sourcePaths: [path, ...within],
    destWorkspaceId: `ws-${to}`,
  }) as Promise<{
    code: number;
    id?: string;
  }>;
interface NamedId {
  id: string;
  name?: string;
}

/**
 * Looks at the disk itself, so a test sees what was really moved and not only what the service
 * says.
 */
const isThere = (path: string): boolean => existsSync(join(folder, 'workspaces', path));

test('two people who bring folders of one name at once bring both', async () => {
  for (const person of ['ada', 'ben']) {
    const page = { folderPath: `${person}/Photos`, fileName: `${person}.html`, content: '<p>Sea' };
    await ask(person, 'POST /files', page);
  }
  // Both moves want the name harbour/Photos, and Promise.all below sends the second without
  // waiting for the first.
  const bring = (person: string) =>
    ask(person, 'POST /files/transfer-folder', {
      sourcePath: `${person}/Photos`,
      destWorkspaceSlug: 'harbour',
      mode: 'move',
    });
  expect((await Promise.all(['ada', 'ben'].map(bring))).map(({ code }) => code)).toEqual([200, 200]);
  // Either of them may get the plain name, so the pages of both folders are put together and
  // sorted. If one folder had replaced the other, a page or the folder "Photos (2)" would be
  // missing.
  const pages = ['Photos', 'Photos (2)'].flatMap((name) =>
    readdirSync(join(folder, 'workspaces/harbour', name)),
  );
  expect(pages.sort()).toEqual(['ada.html', 'ben.html']);
});

test('what is saved in a text file, or uploaded, while its folder moves to another workspace arrives there', async () => {
  const at = (path: string) => join(folder, 'workspaces', path);
  mkdirSync(at('ada/Notes/old'), { recursive: true });
  // With this many files the move takes long enough for several saves to fall into it.
  for (let name = 0; name < 300; name++) writeFileSync(at(`ada/Notes/old/${name}.txt`), 'old');
  const sourcePath = 'ada/Notes';
  let isMoving = true;
  const moved = ask('ada', 'POST /files/transfer-folder', {
    sourcePath,
    destWorkspaceSlug: 'harbour',
    mode: 'move',
  }).finally(() => {
    // Set in `finally`, so that the loop of saves also ends when the move fails.
    isMoving = false;
  });
  // Until its folder has gone: whoever writes on then makes the file anew, and hears so.
  let [content, revision] = ['', ''];
  // Each save hands on the revision that the one before it was given. Only what was accepted is
  // remembered: if save 12 is refused or makes the file anew, save 11 is what has to arrive.
  for (let save = 1; isMoving; save++) {
    const said = await ask('ada', 'POST /files/ada/Notes/old/7.txt', { content: `save ${save}`, revision });
    if (said.code !== 200 || said.madeAnew) break;
    [content, revision] = [`save ${save}`, said.revision!];
    // Written to the disk past the service, and only after the third save, so that it is a file
    // that the folder did not have when the move was asked for.
    if (save === 3) writeFileSync(at('ada/Notes/old/new.txt'), 'new');
  }
  expect((await moved).code).toBe(200);
  // One file that was saved meanwhile, one that was added and one that nobody touched.
  const arrived = ['7', 'new', '8'].map((name) => readFileSync(at(`harbour/Notes/old/${name}.txt`), 'utf8'));
  expect(arrived).toEqual([content, 'new', 'old']);
  // At least one save has to come after new.txt was written. Without this check the test would
  // also pass if the move had ended before anything could come late.
  expect(Number(content.split(' ')[1])).toBeGreaterThan(3);
});

test('no word of a page that nobody has open is left behind when it is saved while its folder moves to another workspace', async () => {
  const at = (path: string) => join(folder, 'workspaces', path);
  mkdirSync(at('ada/Notes'), { recursive: true });
  for (let name = 0; name < 60; name++) writeFileSync(at(`ada/Notes/${name}.html`), '<p>old');
  const wish = { sourcePath: 'ada/Notes', destWorkspaceSlug: 'harbour', mode: 'move' };
  let isMoving = true;
  const moved = ask('ada', 'POST /files/transfer-folder', wish).finally(() => (isMoving = false));
  let [words, revision] = ['', ''];
  for (let save = 1; isMoving; save++) {
    const said = await ask('ada', 'POST /files/ada/Notes/7.html', { content: `<p>save ${save}`, revision });
    // Whoever saves on then hears that the page is made anew.
    if (said.code !== 200 || said.madeAnew) break;
    [words, revision] = [`save ${save}`, said.revision!];
  }
  expect((await moved).code).toBe(200);
  // Looks for the words within the page, whose markup need not be what was sent. If no save was
  // accepted before the move ended, the old words have to be there.
  expect(readFileSync(at('harbour/Notes/7.html'), 'utf8')).toContain(words || 'old');
});

test('a folder that has left for another workspace has done so, also when the one around it gets another name right then', async () => {
  const at = (path: string) => join(folder, 'workspaces', path);
  mkdirSync(at('ada/Box/Notes'), { recursive: true });
  for (let name = 0; name < 60; name++) writeFileSync(at(`ada/Box/Notes/${name}.html`), '<p>old');
  const moved = ask('ada', 'POST /files/transfer-folder', {
    sourcePath: 'ada/Box/Notes',
    destWorkspaceSlug: 'harbour',
    mode: 'move',
  });
  // Waits until the folder has left its place on the disk and not for the answer, so that the
  // rename below can fall between the two.
  await expect.poll(() => isThere('ada/Box/Notes'), { interval: 1, timeout: 10_000 }).toBe(false);
  await ask('ada', 'POST /items/rename', { path: 'ada/Box', newName: 'Crate' });
  // The rename of the folder around it must neither turn the answer into a failure nor cost the
  // move its pages.
  expect([(await moved).code, isThere('harbour/Notes/7.html')]).toEqual([200, true]);
});

test('what comes into a folder that gets another name meanwhile arrives in that', async () => {
  const at = (path: string) => join(folder, 'workspaces', path);
  mkdirSync(at('ada/Notes'), { recursive: true });
  for (let name = 0; name < 500; name++) writeFileSync(at(`ada/Notes/${name}.txt`), 'old');
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name: 'Archive' });
  const wish = { sourcePath: 'ada/Notes', destWorkspaceSlug: 'harbour', destParentPath: 'harbour/Archive' };
  const copied = ask('ada', 'POST /files/transfer-folder', { ...wish, mode: 'copy' });
  const copies = at('harbour/.lumivex/copies');
  // An entry here shows that the copy is being made but does not have its place yet, which is when
  // the rename has to come. The folder may not exist at first, and readdirSync would throw then.
  await expect.poll(() => existsSync(copies) && readdirSync(copies).length > 0, { interval: 1 }).toBe(true);
  await ask('ada', 'POST /items/rename', { path: 'harbour/Archive', newName: 'Archive 2026' });
  // The request named harbour/Archive, but the copy has to go to the same folder under its new
  // name, and the answer has to say so. The old name must not be made again for it.
  expect((await copied).destPath).toBe('harbour/Archive 2026/Notes');
  expect([isThere('harbour/Archive'), isThere('harbour/Archive 2026/Notes/499.txt')]).toEqual([false, true]);
});

// Each wish is laid over the usual request, so a case names only what differs. The refusals differ
// too: 403 for an item that one can read but not take away, 404 for places that one can't see, 400
// for a place within the item itself.
test.each([
  ['a reader takes a folder away', 'chiara', { destWorkspaceSlug: 'chiara' }, 403],
  ['into a stranger’s workspace', 'ben', { destWorkspaceSlug: 'ada' }, 404],
  [
    'into a folder of another workspace',
    'ben',
    { destWorkspaceSlug: 'ben', destParentPath: 'ada/Reading list' },
    404,
  ],
  [
    'from outside the workspace',
    'ben',
    { destWorkspaceSlug: 'ben', sourcePath: 'harbour/../ada/Reading list' },
    404,
  ],
  ['into itself', 'ben', { destWorkspaceSlug: 'harbour', destParentPath: FAIR }, 400],
])('a move is refused: %s', async (_what, person, wish, code) => {
  const answer = await ask(person, 'POST /files/transfer-folder', { sourcePath: FAIR, mode: 'move', ...wish });
  // The folder has to be where it was: a refusal after half a move would be as bad as a move.
  expect([answer.code, isThere(FAIR)]).toEqual([code, true]);
});

test('a folder that is shared for reading can be copied and downloaded, and nothing around it', async () => {
  const take = async (sourcePath: string, mode: string) =>
    (await ask('ada', 'POST /files/transfer-folder', { sourcePath, mode, destWorkspaceSlug: 'ada' })).code;
  const zip = async (path: string) =>
    (await ask('ada', `GET /workspaces/_/folders/${encodeURIComponent(path)}/export`)).code;
  const kit = 'chiara/Press kit';
  // The entries are worked out in order, so the last one looks for the copy after it was made. The
  // refused move comes first and leaves the folder there to be copied.
  expect([await take(kit, 'move'), await take(kit, 'copy'), isThere('ada/Press kit')]).toEqual([
    403,
    200,
    true,
  ]);
  // The path is encoded as one piece, so "/.." reaches the service as it is and isn't resolved on
  // the way. It leads back to the workspace around the folder, which isn't shared.
  expect([await zip(kit), await zip('chiara'), await zip(`${kit}/..`)]).toEqual([200, 404, 404]);
});

test('only what one may change is offered, and only where one can’t put it oneself', async () => {
  // Three reasons, each with its own answer: a reader of harbour may not send its folders, nobody
  // may send what is another's, and whoever can put the folder there alone gets 409 instead of an
  // offer.
  expect((await offer('chiara', FAIR, 'ben')).code).toBe(403);
  expect((await offer('ben', 'ada/Reading list', 'chiara')).code).toBe(403);
  expect((await offer('ada', 'ada/Reading list', 'harbour')).code).toBe(409);
});

test('answers and bookings that somebody may not read don’t leave by them, nor into a private folder', async () => {
  const pay = 'harbour/Pay';
  await ask('dana', `POST /files/${pay}/index.html`, { content: '<p>Pay</p>' });
  // Ties a form to the page in Pay, as the bookings below are tied to the one in Spring fair. Both
  // folders then hold a page with answers that can be kept from somebody.
  await ask('dana', 'POST /form-keys', {
    pagePath: `${pay}/index.html`,
    formId: 'f',
    title: 'Pay',
    fields: [],
  });
  const tours = { name: 'Tours', createdFromFilePath: `${FAIR}/index.html` };
  await ask('dana', 'POST /workspaces/ws-harbour/booking-datasets', tours);
  // The list comes as an array, which `ask` spreads into an object with the keys 0, 1 and so on.
  // Object.values gets the entries back, with the status among them, which has no name and is
  // dropped by the filter.
  const listed: unknown[] = Object.values(await ask('dana', 'GET /datasets?workspaceId=ws-harbour'));
  const own = (listed as NamedId[]).filter(({ name = '' }) => ['Pay', 'Tours'].includes(name));
  // Offered before the answers are closed to the sender. Its acceptance further down shows that
  // the right is looked at again then, and not only when the offer is made.
  const early = await offer('ben', pay, 'chiara');
  for (const { id } of own) await ask('dana', `PATCH /datasets/${id}/access-scope`, { accessScope: 'MEMBERS' });

  await ask('ben', 'POST /folders', { parentPath: 'harbour', name: 'Mine', accessScope: 'PRIVATE' });
  for (const sourcePath of [pay, FAIR]) {
    const away = (mode: string) =>
      ask('ben', 'POST /files/transfer-folder', { sourcePath, destWorkspaceSlug: 'ben', mode });
    // Three ways to take the page away from those who may read its answers: a move, an offer, and
    // a move into a private folder of the same workspace.
    const codes = [
      (await away('move')).code,
      (await offer('ben', sourcePath, 'chiara')).code,
      (await ask('ben', 'POST /items/move', { sourcePath, destinationFolder: 'harbour/Mine' })).code,
    ];
    expect([codes, isThere(sourcePath)], sourcePath).toEqual([[403, 403, 403], true]);
    // A copy is allowed, since the page and its answers stay where they are.
    expect((await away('copy')).code).toBe(200);
  }
  const synced = { sourcePath: `${pay}/index.html`, destPath: 'harbour/Mine/index.html' };
  // A path that is only reported as renamed has to meet the same refusal as a move that is asked
  // for.
  expect((await ask('ben', 'POST /items/renamed', synced)).code).toBe(403);
  expect((await ask('chiara', `POST /folder-deliveries/${early.id}/accept`)).code).toBe(410);
  // The same move by the person who made the form and the bookings goes through, so it is the
  // right to the answers that decides.
  const byDana = { sourcePath: pay, destWorkspaceSlug: 'dana', mode: 'move' };
  expect((await ask('dana', 'POST /files/transfer-folder', byDana)).code).toBe(200);
});

test('the owner decides, once; an offer of what has gone is withdrawn', async () => {
  // Three offers of one folder are open at once; the second also names a page inside it. What
  // becomes of one of them must show in the others.
  const [first, second, third] = [
    await offer('ben', FAIR, 'chiara'),
    await offer('ben', FAIR, 'chiara', `${FAIR}/Plan`),
    await offer('ben', FAIR, 'ada'),
  ];
  const decide = async (person: string, { id }: { id?: string }, how: string) =>
    (await ask(person, `POST /folder-deliveries/${id}/${how}`)).code;
  // The sender isn't the one who decides, and is told that there is no such offer.
  expect(await decide('ben', first, 'accept')).toBe(404);
  expect([await decide('chiara', first, 'decline'), await decide('chiara', first, 'accept')]).toEqual([
    200, 410,
  ]);
  // Declining moves nothing, so the folder is still there for the second offer.
  expect([isThere(FAIR), isThere('chiara/Spring fair')]).toEqual([true, false]);

  // Both are sent at once and just one may win. Which one is open, so the codes are sorted before
  // they are compared.
  const twice = await Promise.all([decide('chiara', second, 'accept'), decide('chiara', second, 'accept')]);
  expect([twice.sort(), isThere(FAIR), isThere('chiara/Spring fair/Plan')]).toEqual([[200, 410], false, true]);
  // The folder left with the second offer, so the third has nothing to give any more, though
  // nobody has answered it.
  expect(await decide('ada', third, 'accept')).toBe(410);
  expect(await ask('ada', `GET /folder-deliveries/${third.id}`)).toMatchObject({ status: 'withdrawn' });
});

test('a folder that was offered is the one that arrives, also when it has another name by now', async () => {
  const { id } = await offer('ben', FAIR, 'chiara');
  await ask('ben', 'POST /items/rename', { path: FAIR, newName: 'Autumn fair' });
  // Now another folder has the name under which the first was offered. An offer that kept only the
  // path would hand over this empty one.
  await ask('ben', 'POST /folders', { parentPath: 'harbour', name: 'Spring fair' });
  expect((await ask('chiara', `POST /folder-deliveries/${id}/accept`)).code).toBe(200);
  expect([isThere('chiara/Autumn fair/Plan'), isThere('chiara/Spring fair')]).toEqual([true, false]);
});

test.each([
  ['as its delete said', (trashKey = '') => trashKey],
  [
    'from the list of the trash, which names the folder around it',
    (trashKey = '') => trashKey.split('/').slice(0, 3).join('/'),
  ],
])('each of several deleted pages comes back to its folder, %s', async (_how, listed) => {
  const pages = ['Plan', 'Budget'].map((name) => `${FAIR}/${name}`);
  const keys: string[] = [];
  // Both pages are deleted before either comes back, so each restore has to pick the right one of
  // two from the same folder.
  for (const path of pages) keys.push(listed((await ask('ben', `DELETE /items/${encodeURI(path)}`)).trashKey));
  for (const [at, trashKey] of keys.entries()) {
    // A shortened key ends with the name of the folder that the pages were in, and the path sent
    // with it is then that folder's. A full key goes with the path of its page.
    const originalPath = trashKey.endsWith('fair') ? FAIR : pages[at];
    const back = await ask('ben', 'POST /media/trash/restore', { trashKey, originalPath });
    // Whichever key was used, the answer names the page and not the folder around it.
    expect(back).toMatchObject({ itemPath: pages[at], restoredTo: pages[at] });
  }
  expect(pages.map((path) => isThere(`${path}/index.html`))).toEqual([true, true]);
  // Nothing may be left in the trash, not even the empty folders that were around the pages.
  expect(readdirSync(join(folder, 'workspaces/harbour/.trash'))).toEqual([]);
});

test('a deleted page comes back to its folder, whatever that is called by now', async () => {
  const { trashKey } = await ask('ben', `DELETE /items/${encodeURI(`${FAIR}/Plan`)}`);
  await ask('ben', 'POST /items/rename', { path: FAIR, newName: 'Autumn fair' });
  // Sends the path from before the rename, as a list that was loaded earlier would.
  const wish = { trashKey, originalPath: `${FAIR}/Plan` };
  const { restoredTo } = await ask('ben', 'POST /media/trash/restore', wish);
  // The page follows its folder to the new name. The old folder must not be made again just to
  // hold it.
  expect([restoredTo, isThere(FAIR)]).toEqual(['harbour/Autumn fair/Plan', false]);
});

test('a new folder of a deleted one’s name is neither given away nor filled in its place, whatever it is called by now', async () => {
  const { id } = await offer('ben', FAIR, 'chiara');
  const { trashKey } = await ask('ben', `DELETE /items/${encodeURI(FAIR)}`);
  await ask('ben', 'POST /folders', { parentPath: 'harbour', name: 'Spring fair' });
  // The new folder first takes the deleted one's name and then gets another. Whoever went by the
  // path, or followed its renames, would take it for the one that was offered and deleted.
  await ask('ben', 'POST /items/rename', { path: FAIR, newName: 'Autumn fair' });
  expect((await ask('chiara', `POST /folder-deliveries/${id}/accept`)).code).toBe(410);
  // The old name is free again after the rename, so the deleted folder gets it back without a
  // number, and its page isn't put into the newer folder.
  const { restoredTo } = await ask('ben', 'POST /media/trash/restore', { trashKey, originalPath: FAIR });
  expect([restoredTo, isThere(`${FAIR}/Plan`), isThere('harbour/Autumn fair/Plan')]).toEqual([
    FAIR,
    true,
    false,
  ]);
});

test('a deleted page comes back beside a new one of its name', async () => {
  const path = `${FAIR}/Plan`;
  const { trashKey } = await ask('ben', `DELETE /items/${encodeURI(path)}`);
  // Puts a new page where the deleted one was, so its name is taken when that comes back.
  await ask('ben', 'POST /files', { folderPath: path, fileName: 'index.html', content: 'new' });
  // The key of the folder around the page in the trash, as the list of the trash gives it. The
  // path sent with it is therefore the folder's, and the service has to find out that the page's
  // own name is taken.
  const wrapper = trashKey!.split('/').slice(0, 3).join('/');
  const answer = await ask('ben', 'POST /media/trash/restore', { trashKey: wrapper, originalPath: FAIR });
  expect([answer.restoredTo, isThere(`${path}/index.html`)]).toEqual([`${path} (2)`, true]);
});

test('a page of a private folder that was deleted, too, comes back for its keeper alone', async () => {
  const own = 'harbour/Salaries';
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name: 'Salaries', accessScope: 'PRIVATE' });
  for (const fileName of ['May.html', 'June.html'])
    await ask('ada', 'POST /files', { folderPath: own, fileName });
  // The page is deleted first and then its folder, so they lie in the trash apart, each with a key
  // of its own.
  const deleted = [`${own}/May.html`, own].map((path) => ({ path, trashKey: '' }));
  for (const one of deleted) one.trashKey = (await ask('ada', `DELETE /items/${one.path}`)).trashKey!;
  const places: (string | undefined)[] = [];
  for (const { path, trashKey } of deleted) {
    const wish = { trashKey, originalPath: path };
    places.push((await ask('ada', 'POST /media/trash/restore', wish)).restoredTo);
  }
  // May.html comes back first, which makes the folder Salaries again. When the deleted folder
  // follows, its name is taken and it becomes "Salaries (2)".
  expect(places).toEqual([`${own}/May.html`, `${own} (2)`]);
  // One page from each of the two folders: both the one made again for the page and the one that
  // came back beside it have to be private still.
  for (const path of [places[0]!, `${places[1]}/June.html`]) {
    const read = async (who: string) => (await ask(who, `GET /files/${encodeURI(path)}`)).code;
    expect([path, await read('ada'), await read('ben')]).toEqual([path, 200, 404]);
  }
});

test('a deleted folder comes back beside a new one of its name, and never into it', async () => {
  const evening = 'ada/Book evening';
  // Shares whatever has this path at the time. It is called after the new folder was made, so the
  // share belongs to that and not to the deleted one.
  const share = () =>
    ask('ada', 'POST /workspaces/ws-ada/share', {
      folderId: evening,
      emailOrUserId: 'emil@lumivex.test',
      role: 'VIEWER',
      itemType: 'folder',
      itemName: 'Book evening',
    });
  const { trashKey } = await ask('ada', `DELETE /items/${encodeURI(evening)}`);
  await ask('ada', 'POST /folders', { parentPath: 'ada', name: 'Book evening' });
  expect((await share()).code).toBe(200);
  const back = await ask('ada', 'POST /media/trash/restore', { trashKey, originalPath: evening });
  expect(back).toMatchObject({ itemPath: evening, restoredTo: `${evening} (2)` });
  const read = async (who: string) =>
    (await ask(who, `GET /files/${encodeURI(`${evening} (2)/index.html`)}`)).code;
  // The share of the new folder must not reach the old one that came back beside it, though both
  // had the same path once.
  expect([await read('ada'), await read('emil')]).toEqual([200, 403]);
});

test('whoever empties the trash leaves what a colleague has deleted since they looked', async () => {
  const remove = async (path: string) => (await ask('ben', `DELETE /items/${encodeURI(path)}`)).trashKey!;
  const seen = await remove(`${FAIR}/Plan`);
  // The time of a delete is part of its name in the trash. The pause keeps the two times apart, or
  // both pages would count as seen.
  await new Promise((resolve) => setTimeout(resolve, 2));
  const later = await remove(`${FAIR}/Budget`);
  // The third part of the key is the name that holds the time. Sent as `until`, it has to include
  // the page deleted at that very moment, but nothing later.
  expect((await ask('ada', `POST /trash/empty/harbour?until=${trashedAt(seen.split('/')[2]!)}`)).code).toBe(
    200,
  );
  expect([isThere(seen), isThere(later)]).toEqual([false, true]);
});

// Which of the two was private is tried both ways, since who sees a folder must stay with it and
// not with the path that both have had.
test.each([
  ['private', 'open'],
  ['private', 'private'],
  ['open', 'private'],
])(
  'a deleted folder that was %s comes back beside the %s one that a colleague has made since',
  async (was, now) => {
    const make = (who: string, scope: string) =>
      ask(who, 'POST /folders', { parentPath: 'harbour', name: 'Notes', accessScope: scope.toUpperCase() });
    await make('ada', was);
    await ask('ada', 'POST /files', { folderPath: 'harbour/Notes', fileName: 'Own.html' });
    const { trashKey } = await ask('ada', 'DELETE /items/harbour/Notes');
    await make('ben', now);
    const { restoredTo } = await ask('ada', 'POST /media/trash/restore', {
      trashKey,
      originalPath: 'harbour/Notes',
    });
    const read = async (who: string) => (await ask(who, 'GET /files/harbour/Notes%20(2)/Own.html')).code;
    // Only what the deleted folder was decides whether the colleague can read its page. With
    // "open" and "private" they still can, though the folder they made since is private.
    expect([restoredTo, await read('ada'), await read('ben')]).toEqual([
      'harbour/Notes (2)',
      200,
      was === 'open' ? 200 : 404,
    ]);
  },
);

test('a folder’s list says who sees it', async () => {
  const { myDrive } = (await ask('chiara', 'GET /workspaces/ws-harbour/folders')) as unknown as {
    myDrive: object[];
  };
  const seen = { accessScope: 'OPEN', hasOtherMembers: true, memberCount: 4 };
  // Without this an empty list would pass, as the loop below would have nothing to check.
  expect(myDrive).not.toEqual([]);
  for (const folder of myDrive) expect(folder).toMatchObject(seen);
});
