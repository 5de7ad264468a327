// What belongs to a folder goes where it goes: into the trash and back, into another workspace, from a guest to an account.
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { PageRoom } from '../rooms/page-room.ts';
import { type Service, startService } from '../service.ts';
import { pageIdOf } from './page-id.ts';

/** It has a form with answers. */
const EVENING = 'ada/Book evening';
/**
 * All three are replaced before each test, and `service` also within a test that starts it again,
 * so helpers read them at the moment of the call. `mails` keeps the texts only, without the
 * addresses.
 */
let folder: string;
let service: Service;
let mails: string[];

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-belongings-'));
  mails = [];
  await start();
});
afterEach(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Works on whatever lies in `folder`. A test that closes the service, changes files and calls this
 * again sees what a new start makes of them.
 */
async function start(): Promise<void> {
  service = await startService({
    port: 0,
    folder,
    built: folder,
    desktopPort: 0,
    aiPace: async () => {},
    sendMail: (_to, text) => mails.push(text),
  });
}

/** `who` is a sample person, or the cookies of somebody else. */
// biome-ignore lint/suspicious/noExplicitAny: the answers of many routes.
async function ask(who: string, route: string, body?: object): Promise<any> {
  // Cookies have an equals sign and the names of sample people do not. That makes 'x=y' a visitor
  // without an account. A sample person is signed in anew for each call.
  const signedIn = who.includes('=')
    ? null
    : await fetch(`${service.origin}/sign-in/${who}`, { redirect: 'manual' });
  const [method, path] = route.split(' ');
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers: { cookie: signedIn ? cookiesOf(signedIn) : who, 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
  const said = await answer.text();
  // Text that does not look like JSON stays as it is, so a route may answer with either.
  const value = /^[[{]/.test(said) ? JSON.parse(said) : said;
  // A list comes back bare, without the status. Anything else becomes an object with `code` and
  // `cookies` added, so tests can take fields and status from one value.
  return Array.isArray(value) ? value : { ...Object(value), code: answer.status, cookies: cookiesOf(answer) };
}

/**
 * Keeps the pair and drops the attributes: `a=1; Path=/` and `b=2; HttpOnly` become `a=1; b=2`,
 * which can be sent back as a cookie header.
 */
function cookiesOf(answer: Response): string {
  return answer.headers
    .getSetCookie()
    .map((line) => line.split(';')[0])
    .join('; ');
}

const page = (place: string) => `${place}/index.html`;
/**
 * The id is worked out from the path alone. A new page at an old place therefore has the old
 * page's id, which is why most tests here make one and look for leftovers.
 */
const at = (place: string) => `/pages/${pageIdOf(page(place))}`;

/** Everything that a page or its folder can have, as Ada and Emil find it there. */
async function found(place: string) {
  const { comments } = await ask('ada', `GET ${at(place)}/comments`);
  // The default covers an answer without a list of forms, which then counts as having no answers.
  const { forms = [] } = await ask('ada', `GET ${at(place)}/responses/forms`);
  const { snapshots } = await ask('ada', `GET /workspaces/_/folders/${encodeURIComponent(place)}/snapshots`);
  return {
    comments: comments.map(({ body }: { body: string }) => body),
    hasAnswers: forms.length > 0,
    versions: snapshots.length,
    emil: (await ask('emil', `GET /files/${encodeURI(page(place))}`)).code,
  };
}

/**
 * Gives a folder a comment, a second version, a reader and a place on the web. The answers to its
 * form are not made here, so only a folder that has some already can match `ALL`. The path for
 * publishing is returned without a method, so that a test can post to it again or add `/status`.
 */
async function fill(place: string): Promise<string> {
  await ask('ada', `POST ${at(place)}/comments`, { body: 'Bring chairs' });
  const { content } = await ask('ada', `GET /files/${encodeURI(page(place))}`);
  // The content has to differ from what was there for this to be a change worth a version.
  await ask('ada', `POST /files/${encodeURI(page(place))}`, { content: content.replace('</h1>', '!</h1>') });
  const wish = {
    folderId: place,
    emailOrUserId: 'emil@lumivex.test',
    role: 'VIEWER',
    itemType: 'folder',
    itemName: 'It',
  };
  await ask('ada', 'POST /workspaces/ws-ada/share', wish);
  // The route wants the folder's name without its workspace: 'ada/Book evening' becomes
  // 'Book%20evening'.
  const publish = `/workspaces/ws-ada/folders/${encodeURIComponent(place.split('/')[1]!)}/publish`;
  expect((await ask('ada', `POST ${publish}`, { visibility: 'public' })).code).toBe(200);
  return publish;
}

/**
 * Two versions are expected after `fill`. Emil's 200 comes from the share and not from the
 * publishing, as he reads the file through his own account.
 */
const ALL = { comments: ['Bring chairs'], hasAnswers: true, versions: 2, emil: 200 };
const NOTHING = { comments: [], hasAnswers: false, versions: 0, emil: 403 };

test('what belongs to a deleted folder comes back with it, and a new one of its name has nothing', async () => {
  await fill(EVENING);
  expect(await found(EVENING)).toEqual(ALL);
  // The key tells this deleted folder from a later one of the same name, which goes into the
  // trash, too.
  const { trashKey } = await ask('ada', `DELETE /items/${encodeURI(EVENING)}`);
  await ask('ada', 'POST /files', { folderPath: EVENING, fileName: 'index.html', content: '<h1>New</h1>' });
  expect(await found(EVENING)).toEqual(NOTHING);

  // The place has to be free again, or the old folder would come back beside the new one under
  // another name.
  await ask('ada', `DELETE /items/${encodeURI(EVENING)}`);
  await ask('ada', 'POST /media/trash/restore', { trashKey, originalPath: EVENING });
  expect(await found(EVENING)).toEqual(ALL);
});

// Deleting the page's folder and deleting only the page in it are separate cases, and the comments
// must survive both.
test.each(['Menu', 'Menu/index.html'])(
  'a page that comes back with a named version of its folder has its comments again, after %s was deleted',
  async (deleted) => {
    const menu = `${EVENING}/Menu`;
    await ask('ada', 'POST /files', { folderPath: menu, fileName: 'index.html', content: '<p>Soup' });
    await ask('ada', `POST ${at(menu)}/comments`, { body: 'Bring spoons' });
    const versions = `/workspaces/_/folders/${encodeURIComponent(EVENING)}/snapshots`;
    // The version is taken while the page says "Soup". "Salad" is written afterwards, so the text
    // at the end shows that the page came from the version and not from the trash.
    const { id } = await ask('ada', `POST ${versions}`, { label: 'Final' });
    await ask('ada', `POST /files/${encodeURI(page(menu))}`, { content: '<p>Salad' });
    const remove = () => ask('ada', `DELETE /items/${encodeURI(`${EVENING}/${deleted}`)}`);
    await remove();
    await ask('ada', `POST ${versions}/${id}/restore`, { confirmed: true });
    expect(await found(menu)).toMatchObject({ comments: ['Bring spoons'] });
    expect(readFileSync(join(folder, 'workspaces', page(menu)), 'utf8')).toContain('Soup');

    // The comments came back for the restored page only. Once it is deleted again, a new page in
    // its place must not get them.
    await remove();
    await ask('ada', 'POST /files', { folderPath: menu, fileName: 'index.html', content: '<p>New' });
    expect((await found(menu)).comments).toEqual([]);
  },
);

test('a folder keeps everything when the service is killed right after it was renamed', async () => {
  await fill(EVENING);
  // From here the test plays a service that stopped halfway: the note of a begun move is on disk
  // and the folder has its new name, but nothing that belongs to it has followed. The next start
  // has to finish that.
  await service.close();
  const root = join(folder, 'workspaces/ada');
  // `from` and `to` are relative to the workspace, which is given with its full path.
  const note = { workspace: root, from: 'Book evening', to: 'Evening', isFile: false, left: [], pages: [] };
  writeFileSync(join(root, '.lumivex/begun-moves.json'), JSON.stringify([note]));
  renameSync(join(root, note.from), join(root, note.to));
  await start();
  expect(await found('ada/Evening')).toEqual(ALL);
});

// The name ends in something that looks like a file's extension. The number has to go after all of
// it, as in "15.01.2026 (2)", and not before ".2026".
test('a folder named after a day keeps that beside a new one, when it comes back', async () => {
  const day = 'ada/15.01.2026';
  const make = () =>
    ask('ada', 'POST /files', { folderPath: day, fileName: 'index.html', content: '<p>Bread' });
  await make();
  const { trashKey } = await ask('ada', `DELETE /items/${day}`);
  await make();
  const back = await ask('ada', 'POST /media/trash/restore', { trashKey, originalPath: day });
  expect(back.restoredTo).toBe(`${day} (2)`);
});

test('a folder takes everything along into another workspace, but its readers and its place on the web', async () => {
  const publish = await fill(EVENING);
  const move = { sourcePath: EVENING, destWorkspaceSlug: 'harbour', mode: 'move' };
  // This one file makes the service refuse the whole transfer. The checks after it make sure that
  // nothing was moved before the refusal: no folder at the other end, and everything still in
  // place at this one.
  writeFileSync(join(folder, 'workspaces', EVENING, 'Meeting: notes.txt'), 'words');
  expect(await ask('ada', 'POST /files/transfer-folder', move)).toMatchObject({ code: 409 });
  expect(existsSync(join(folder, 'workspaces/harbour/Book evening'))).toBe(false);
  expect(await found(EVENING)).toEqual(ALL);

  rmSync(join(folder, 'workspaces', EVENING, 'Meeting: notes.txt'));
  expect((await ask('ada', 'POST /files/transfer-folder', move)).destPath).toBe('harbour/Book evening');
  // Emil was a reader of the folder in Ada's workspace, and that right does not travel. Comments,
  // answers and versions do.
  expect(await found('harbour/Book evening')).toEqual({ ...ALL, emil: 403 });
  // `publish` still names the old place, which must not count as published once the folder has
  // left it.
  expect(await ask('ada', `GET ${publish}/status`)).toMatchObject({ status: 'DRAFT' });
  await ask('ada', 'POST /files', { folderPath: EVENING, fileName: 'index.html', content: '<h1>New</h1>' });
  expect(await found(EVENING)).toEqual(NOTHING);
});

test('a class’s link and a folder’s id are the deleted one’s, not those of a new one of its name', async () => {
  const pageId = pageIdOf(page(EVENING));
  const { id: classId } = await ask('ada', 'POST /classes', { pageId, name: '7b', names: ['Mia'] });
  const { link } = await ask('ada', 'POST /assignments', { classId, pageId, publishIfNeeded: true });
  const { students } = await ask('x=y', `GET ${link}`);
  // Picks a pupil as somebody without an account, and returns just the status.
  const pick = async () => (await ask('x=y', `POST ${link}/pick`, { ref: students[0].ref, device: 'd' })).code;
  // Looks the folder up by its name at each call, so it gives the id of whichever folder has that
  // name at the time.
  const folderId = async () => {
    const { myDrive } = await ask('ada', 'GET /workspaces/ws-ada/folders');
    return myDrive.find(({ name }: { name: string }) => name === 'Book evening').id;
  };
  expect(await pick()).toBe(200);
  const id = await folderId();
  const { trashKey } = await ask('ada', `DELETE /items/${encodeURI(EVENING)}`);
  await ask('ada', 'POST /files', { folderPath: EVENING, fileName: 'index.html', content: '<h1>New</h1>' });
  // The new folder is published as well. The 410 below is therefore not simply due to a page that
  // is not on the web.
  await fill(EVENING);
  expect([await pick(), (await folderId()) === id]).toEqual([410, false]);
  await ask('ada', `DELETE /items/${encodeURI(EVENING)}`);
  await ask('ada', 'POST /media/trash/restore', { trashKey, originalPath: EVENING });
  // The id returns with the folder, although another folder had its name in the meantime.
  expect(await folderId()).toBe(id);
});

// Nothing was shared with Emil in this test, so the page does not even seem to exist for him: he
// gets 404. Ada's own comment is refused with 403 while comments are off.
test('comments are turned off and on for a page by those who may change it', async () => {
  const choose = (who: string, isOn: boolean) =>
    ask(who, 'PATCH /pages/by-file-path/commenting', {
      filePath: page(EVENING),
      commentsWorkspaceEnabled: isOn,
    });
  const comment = async () => (await ask('ada', `POST ${at(EVENING)}/comments`, { body: 'Bring tea' })).code;
  expect((await choose('emil', false)).code).toBe(404);
  expect(await choose('ada', false)).toMatchObject({ commentsWorkspaceEnabled: false });
  expect(await comment()).toBe(403);
  await choose('ada', true);
  expect(await comment()).toBe(201);
});

test('"Delete all files" leaves nobody anything of them', async () => {
  const publish = await fill(EVENING);
  await ask('ada', 'POST /workspaces/ws-ada/reset', { deleteFiles: true });
  // Same path and so the same page id as before. Anything that the reset had left behind would
  // show up on this page.
  await ask('ada', 'POST /files', { folderPath: EVENING, fileName: 'index.html', content: '<h1>New</h1>' });
  expect(await found(EVENING)).toEqual(NOTHING);
  expect(await ask('ada', `GET ${publish}/status`)).toMatchObject({ status: 'DRAFT' });
});

test('a guest who signs in to an account keeps their pages, answers, comments, chats, tickets and files for requests', async () => {
  // The cookies stand for the guest in all later calls, and the request for the code is made with
  // them, too, so the service can tell whose things to hand over.
  const { cookies: guest, user } = await ask('x=y', 'POST /auth/guest', {});
  const [{ slug }] = await ask(guest, 'GET /workspaces');
  const home = `${slug}/index.html`;
  const form = { pagePath: home, formId: 'wish', title: 'Wishes', fields: [{ name: 'wish' }] };
  // The page begins empty because its real content needs `writeKey`, which is only known after the
  // form has been registered for this path.
  await ask(guest, 'POST /files', { folderPath: slug, fileName: 'index.html', content: '' });
  const { writeKey } = await ask(guest, 'POST /form-keys', form);
  // Guest and Emil each get a `media` folder with a file of the same name. The clash forces the
  // guest's folder to become "media (2)" in Emil's workspace.
  for (const [person, place] of [
    [guest, slug],
    ['emil', 'emil'],
  ])
    await ask(person, 'POST /files', { folderPath: `${place}/media`, fileName: 'a.html', content: place });
  // One link is relative and the other names the workspace in its path, so adopting has to mend
  // the folder in both and the workspace in the second.
  const shown = `<a href="media/a.html"></a><img src="/api/v1/media/raw/${slug}/media/a.html">`;
  await ask(guest, `POST /files/${home}`, { content: `<p>Home <i data-key="${writeKey}"></i>${shown}` });
  // The first answer is sent while the page still belongs to the guest, and the second after the
  // sign-in, with the same key. Both must be counted under the page's new path.
  expect((await ask('x=y', `POST /ds/${writeKey}`, { data: { wish: 'Tea' } })).code).toBe(201);
  await ask(guest, 'POST /chat/send', { content: 'Hello from a guest' });
  const ticket = { category: 'files', subject: 'Lost', description: 'Where is it?' };
  const { publicId } = await ask(guest, 'POST /support/tickets', ticket);
  const link = { wsSlug: slug, url: 'https://fair.test/' };
  const { materialId } = await ask(guest, 'POST /materials/import-url', link);

  await ask(guest, 'POST /auth/email-code/start', { email: 'emil@lumivex.test' });
  // The code is taken from the newest mail, as the first six digits in a row.
  const code = /\d{6}/.exec(mails.at(-1)!)?.[0];
  const signedIn = await ask(guest, 'POST /auth/email-code/verify', { email: 'emil@lumivex.test', code });
  const { renames } = signedIn.adopted;
  // One for the page and one for the folder `media`, both at the top of the guest's workspace.
  expect(renames).toHaveLength(2);
  const { newSlug } = renames.find(({ oldSlug }: { oldSlug: string }) => oldSlug === home);
  const { content } = await ask('emil', `GET /files/${encodeURI(newSlug)}`);
  expect(content).toContain(writeKey);
  // Emil has such a folder, too.
  expect(content).toContain('<a href="media%20(2)/a.html">');
  expect(content).toContain('/raw/emil/media%20(2)/a.html"');
  expect((await ask('x=y', `POST /ds/${writeKey}`, { data: { wish: 'Cake' } })).code).toBe(201);
  const [collected] = await ask('emil', 'GET /datasets/overview');
  expect(collected).toMatchObject({ page: newSlug, count: 2 });
  const { threads } = await ask('emil', 'GET /chat/threads');
  expect(threads).toMatchObject([{ title: expect.stringContaining('Hello') }]);
  // More than one message means that the reply came along and not just what the guest wrote.
  expect((await ask('emil', `GET /chat/threads/${threads[0].id}`)).messages.length).toBeGreaterThan(1);
  expect(await ask('emil', 'GET /support/tickets')).toMatchObject({ items: [{ publicId }] });
  expect(await ask('emil', 'GET /materials?wsSlug=emil')).toMatchObject([{ id: materialId }]);
  expect(user.isGuest).toBe(true);
});

test('what a guest writes in another window while they sign in to an account is there, too', async () => {
  const { cookies: guest } = await ask('x=y', 'POST /auth/guest', {});
  const [{ slug }] = await ask(guest, 'GET /workspaces');
  const onDisk = (path: string) => join(folder, 'workspaces', path);
  for (const name of ['Notes', 'Photos']) await ask(guest, 'POST /folders', { parentPath: slug, name });
  for (let name = 0; name < 9; name++) writeFileSync(onDisk(`${slug}/Notes/${name}.txt`), 'old');
  // They take a while.
  for (let name = 0; name < 600; name++) writeFileSync(onDisk(`${slug}/Photos/${name}.txt`), 'old');
  await ask(guest, 'POST /auth/email-code/start', { email: 'emil@lumivex.test' });
  const code = /\d{6}/.exec(mails.at(-1)!)?.[0];
  // Not awaited on purpose: the writes below have to happen while the guest's files are being
  // taken over.
  const signingIn = ask(guest, 'POST /auth/email-code/verify', { email: 'emil@lumivex.test', code });
  // As soon as this folder exists at Emil's, the takeover is under way. Polling every millisecond
  // leaves the most time for the writes before it ends.
  await expect.poll(() => existsSync(onDisk('emil/Notes')), { interval: 1 }).toBe(true);
  // One file changes in a folder that has already been begun, and one is new at the top. A single
  // pass over the files could miss either.
  writeFileSync(onDisk(`${slug}/Notes/7.txt`), 'new');
  writeFileSync(onDisk(`${slug}/List.txt`), 'milk');
  // Notes, Photos and the late List.txt. The single files inside the folders are not counted.
  expect((await signingIn).adopted.renames).toHaveLength(3);
  const texts = ['Notes/7.txt', 'Notes/8.txt', 'List.txt'].map((name) =>
    readFileSync(onDisk(`emil/${name}`), 'utf8'),
  );
  // "8.txt" was not touched, so it shows that the second look replaces only what has changed.
  expect(texts).toEqual(['new', 'old', 'milk']);
});

test('who takes a workspace’s old address finds nothing of it there', async () => {
  const plan = page('harbour/Spring fair/Plan');
  // Counts the materials of a workspace and the views of its plan. The page id is made from the
  // path, so it has to be built anew for the address that is asked about.
  const kept = async (person: string, slug: string) => {
    const { views = [] } = await ask(person, `GET /pages/${pageIdOf(plan.replace('harbour', slug))}/activity`);
    return [(await ask(person, `GET /materials?wsSlug=${slug}`)).length, views.length];
  };
  await ask('ada', 'POST /materials/import-url', { wsSlug: 'harbour', url: 'https://tides.example' });
  await ask('ada', `POST /pages/${pageIdOf(plan)}/activity/view`);
  expect(await kept('ada', 'harbour')).toEqual([1, 1]);
  await ask('ada', 'PATCH /workspaces/ws-harbour', { slug: 'studio' });
  expect((await ask('emil', 'POST /workspaces', { name: 'Port', slug: 'harbour' })).code).toBe(201);
  // Ada finds her records under the new address, and Emil, whose workspace now has the old one,
  // finds none of them.
  expect([await kept('ada', 'studio'), await kept('emil', 'harbour')]).toEqual([
    [1, 1],
    [0, 0],
  ]);
});

test('records that were cut short are set aside, and nobody writes over them', async () => {
  // Leaves something in the record of made workspaces, one of the three that are cut short below.
  // `fill` does the same for the shares.
  await ask('ada', 'POST /workspaces', { name: 'Choir' });
  const publish = await fill(EVENING);
  await service.close();
  const records = ['sessions.json', 'workspaces/.made.json', 'workspaces/ada/.lumivex/shares.json'];
  for (const name of records) truncateSync(join(folder, name), 20);
  const text = readFileSync(join(folder, 'workspaces', page(EVENING)));
  // A published text is kept under the hash of its content, so the test can find the file without
  // asking the service.
  const hash = createHash('sha256').update(text).digest('hex');
  const published = join(folder, 'workspaces/ada/.lumivex/published', hash);
  truncateSync(published, 20);
  await start();
  // These calls make the service use the damaged records again, after a start in which it could
  // not read them.
  await ask('ada', `POST ${publish}`, { visibility: 'public' });
  await ask('ada', 'POST /workspaces', { name: 'Band' });
  await ask('emil', 'GET /folders/accessible?accessSource=folder_member');
  for (const name of records) {
    const beside = readdirSync(dirname(join(folder, name)));
    // Exactly one copy set aside for each: none would mean that the damaged record was written
    // over, and more that it was set aside repeatedly.
    expect(beside.filter((one) => one.startsWith(`${basename(name)}.damaged-`))).toHaveLength(1);
  }
  // Publishing the same text leads to the same file name. The service must not take the cut file
  // for a finished copy but has to write it again.
  expect(readFileSync(published)).toEqual(text);
});

test('a page whose history was cut short can still be written in together', async () => {
  const store = new LocalStore(folder, { moveToTrash: async () => {} });
  await store.write('a.html', '<p>Words');
  const room = await PageRoom.open(store, 'a.html');
  const name = createHash('sha256').update('a.html').digest('hex');
  // Twelve bytes are the start of a history without its rest. The file's name is the hash of the
  // page's path, not of its text.
  writeFileSync(await store.appPath('rooms', name), room.state().slice(0, 12));
  const update = (await PageRoom.open(store, 'a.html')).state();
  const doc = new Y.Doc();
  Y.applyUpdate(doc, update);
  // The new document knows nothing but the update, so the text must be in there whole, and once.
  expect(doc.getText(SHARED_TEXT).toString()).toBe('<p>Words');
});
