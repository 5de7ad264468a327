// A page that somebody else has written or changed gets what came with it, what lies around it, and what its person has chosen for it, and
// nothing else, by whichever road it has come: at the service, and on somebody's own computer.
import { hash, randomUUID } from 'node:crypto';
import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { io } from 'socket.io-client';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import * as Y from 'yjs';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { SHARED_TEXT, SYNC_NAMESPACE } from '#shared/service/sync-events.ts';
import type { ShareContext } from '../../desktop/main/private-share/context.ts';
import { land } from '../../desktop/main/private-share/landing.ts';
import type { PackedItem } from '../../desktop/main/private-share/pack-item.ts';
import { ShareRecords } from '../../desktop/main/private-share/records.ts';
import { choose, mayShow } from '../../desktop/main/private-share/shown-files.ts';
import { takeReply } from '../../desktop/main/private-share/take-reply.ts';
import { followedReferences } from '../../desktop/main/workspace/followed-references.ts';
import { type CameWith, LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { type Service, startService } from '../service.ts';
import { cookieOf } from '../test-cookies.ts';

const LOGO = 'ada/Brand/logo.png';
const CHOSEN = 'ada/Brand/chosen.png';
const PASSPORT = 'ada/Papers/passport.png';
let folder: string;
let service: Service;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-others-pages-'));
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail() {} });
  for (const path of [LOGO, CHOSEN, PASSPORT]) write(path, path);
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

function write(path: string, text: string): void {
  const file = join(folder, 'workspaces', path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text);
}

async function call(person: string, route: string, body?: object): Promise<Response> {
  const [method, path] = route.split(' ');
  const cookie = await cookieOf(service.origin, person);
  const headers = { cookie, origin: service.origin, 'Content-Type': 'application/json' };
  return fetch(`${service.origin}/api/v1${path}`, { method, headers, body: body && JSON.stringify(body) });
}

async function ask<Answer = Record<string, string>>(
  person: string,
  route: string,
  body?: object,
): Promise<Answer> {
  const answer = await call(person, route, body);
  expect([route, answer.ok]).toEqual([route, true]);
  return (await answer.json()) as Answer;
}

const showing = (...pictures: string[]) =>
  pictures.map((path) => `<img src="/api/v1/media/raw/${path}">`).join('');

/** A page of Ada's with her logo, in a folder that Emil may write in. */
async function sharedWithEmil(name: string): Promise<string> {
  const path = `ada/${name}`;
  write(`${path}/index.html`, `<h1>Trip</h1>${showing(LOGO)}`);
  const share = { folderId: path, folderPath: path, emailOrUserId: 'emil@lumivex.test', role: 'EDITOR' };
  await ask('ada', 'POST /workspaces/ws-ada/share', share);
  return `${path}/index.html`;
}

async function save(person: string, page: string, more: string): Promise<void> {
  const place = `/files/${encodeURI(page)}`;
  const { content, revision } = await ask(person, `GET ${place}`);
  await ask(person, `POST ${place}`, { content: content + more, revision });
}

/** As a page asks for what it shows and loads. */
async function load(page: string, file: string): Promise<void> {
  const asking = `pagePath=${encodeURIComponent(page)}`;
  expect([file, (await call('ada', `GET /preview/${encodeURI(file)}?${asking}`)).ok]).toEqual([file, true]);
}

/** `files` are the names of what is uploaded at once, with their paths below the workspace’s folder. */
async function upload(person: string, destPath: string, files: Record<string, string>): Promise<string[]> {
  const together = Object.keys(files).length > 1 ? randomUUID() : undefined;
  const landed: string[] = [];
  for (const [path, content] of Object.entries(files)) {
    const place = `${destPath}/${path}`;
    const wish = { destPath: parentOf(place), fileName: leafOf(path), totalSize: content.length, together };
    const { uploadId } = await ask(person, 'POST /uploads/init', wish);
    await ask(person, `POST /uploads/${uploadId}/chunk`, { chunkIndex: 0, data: btoa(content) });
    landed.push((await ask(person, `POST /uploads/${uploadId}/complete`, {})).filePath!);
  }
  return landed;
}

/** Ada brings a repository into her workspace. */
async function importRepository(): Promise<{ folder: string; id: string }> {
  const { url } = await ask('ada', 'GET /github/auth-url');
  const answer = await call(
    'ada',
    `GET ${new URL(url!.replace('/connect?', '/callback?')).pathname.slice(7)}${new URL(url!).search}`,
  );
  expect(answer.ok).toBe(true);
  const wish = { repo: 'harbour-studio/tide-table', branch: 'main', folderPath: 'ada' };
  const { folderPath } = await ask('ada', 'POST /github/import', wish);
  const query = new URLSearchParams({ q: folderPath! });
  const found = await ask<{ folder: { id: string } }>(
    'ada',
    `GET /workspaces/ws-ada/folders/resolve-path?${query}`,
  );
  return { folder: folderPath!, id: found.folder.id };
}

/** By the page's room, as the app does. */
async function type(person: string, page: string, words: string): Promise<void> {
  const { ticket } = await ask(person, 'GET /auth/ws-ticket');
  const { id } = await ask(person, `GET /pages/resolve?filePath=${encodeURIComponent(page)}`);
  const socket = io(service.origin + SYNC_NAMESPACE, { auth: { ticket }, forceNew: true });
  const doc = new Y.Doc();
  await new Promise<void>((resolve) => {
    socket.on('yjs:sync', ({ update }) => resolve(Y.applyUpdate(doc, Uint8Array.fromBase64(update))));
    socket.on('connect', () => socket.emit('page:join', { pageId: id }));
  });
  const before = Y.encodeStateVector(doc);
  doc.getText(SHARED_TEXT).insert(doc.getText(SHARED_TEXT).length, words);
  await socket.emitWithAck('yjs:update', { update: Y.encodeStateAsUpdate(doc, before).toBase64() });
  socket.disconnect();
}

/** Ben gives Ada a folder for good. Answers where it is then. */
async function sentToAda(sourcePath: string): Promise<string> {
  const offer = { sourcePaths: [sourcePath], destWorkspaceId: 'ws-ada' };
  const { id } = await ask('ben', 'POST /folder-deliveries', offer);
  const accepted = await ask<{ folders: { path: string }[] }>('ada', `POST /folder-deliveries/${id}/accept`);
  return accepted.folders[0]!.path;
}

/** Each answers the page, and what came with it or had been shown in it before. */
const ROADS: Record<string, () => Promise<[page: string, own: string]>> = {
  async 'a folder that was sent for good'() {
    write('ben/Sent/index.html', '<h1>Trip</h1><img src="media/sea.png">');
    write('ben/Sent/media/sea.png', 'sea');
    const path = await sentToAda('ben/Sent');
    return [`${path}/index.html`, `${path}/media/sea.png`];
  },
  async 'a copy out of a folder that others write in'() {
    write('ben/Open/index.html', '<h1>Trip</h1><img src="media/sea.png">');
    write('ben/Open/media/sea.png', 'sea');
    const share = {
      folderId: 'ben/Open',
      folderPath: 'ben/Open',
      emailOrUserId: 'ada@lumivex.test',
      role: 'VIEWER',
    };
    await ask('ben', 'POST /workspaces/ws-ben/share', share);
    const copy = { sourcePath: 'ben/Open', destWorkspaceSlug: 'ada', mode: 'copy' };
    const { destPath } = await ask('ada', 'POST /files/transfer-folder', copy);
    return [`${destPath}/index.html`, `${destPath}/media/sea.png`];
  },
  async 'a site of the public feed'() {
    const { items } = await ask<{ items: { slug: string }[] }>('ada', 'GET /feed?type=all&ws_ids=ws-harbour');
    const { folderSlug } = await ask('ada', `POST /feed/${items[0]!.slug}/clone`, {});
    write(`ada/${folderSlug}/media/sea.png`, 'sea');
    return [`ada/${folderSlug}/index.html`, `ada/${folderSlug}/media/sea.png`];
  },
  async 'a page that a guest has made'() {
    const folderPath = parentOf(await sharedWithEmil('Made'));
    write(`${folderPath}/media/sea.png`, 'sea');
    const made = { folderPath, fileName: 'New.html', content: `<h1>Trip</h1>${showing(PASSPORT)}` };
    return [(await ask('emil', 'POST /files', made)).filePath!, `${folderPath}/media/sea.png`];
  },
  async 'a page that a guest has saved under a new name'() {
    const folderPath = parentOf(await sharedWithEmil('Named'));
    write(`${folderPath}/media/sea.png`, 'sea');
    const content = `<h1>Trip</h1>${showing(PASSPORT)}`;
    await ask('emil', `POST /files/${folderPath}/New.html`, { content });
    return [`${folderPath}/New.html`, `${folderPath}/media/sea.png`];
  },
  async 'a page that a guest has uploaded'() {
    const destPath = parentOf(await sharedWithEmil('Uploaded'));
    write(`${destPath}/media/sea.png`, 'sea');
    const [page] = await upload('emil', destPath, { 'New.html': `<h1>Trip</h1>${showing(PASSPORT)}` });
    return [page!, `${destPath}/media/sea.png`];
  },
  async 'a file of a guest’s that was made a page'() {
    const folderPath = parentOf(await sharedWithEmil('Renamed'));
    write(`${folderPath}/media/sea.png`, 'sea');
    await upload('emil', folderPath, { Report: `<h1>Trip</h1>${showing(PASSPORT)}` });
    const { newPath } = await ask('ada', 'POST /items/rename', {
      path: `${folderPath}/Report`,
      newName: 'Report.html',
    });
    return [newPath!, `${folderPath}/media/sea.png`];
  },
  async 'a guest’s page that a named version has brought back, once the trash was emptied'() {
    const folderPath = parentOf(await sharedWithEmil('Version'));
    write(`${folderPath}/media/sea.png`, 'sea');
    const made = { folderPath, fileName: 'New.html', content: `<h1>Trip</h1>${showing(PASSPORT)}` };
    const { filePath } = await ask('emil', 'POST /files', made);
    const versions = `POST /workspaces/_/folders/${encodeURIComponent(folderPath)}/snapshots`;
    const { id } = await ask('ada', versions, { label: 'Before' });
    await ask('ada', `DELETE /items/${filePath}`);
    await ask('ada', 'POST /trash/empty/ada', {});
    await ask('ada', `${versions}/${id}/restore`, { confirmed: true });
    return [filePath!, `${folderPath}/media/sea.png`];
  },
  async 'a page of one’s own that a guest has saved'() {
    const page = await sharedWithEmil('Saved');
    await save('emil', page, '<p>Yes</p>');
    return [page, LOGO];
  },
  async 'a page of one’s own that a guest has typed in'() {
    const page = await sharedWithEmil('Typed');
    await type('emil', page, '<p>Yes</p>');
    return [page, LOGO];
  },
  async 'a page of one’s own whose script a guest has written'() {
    const page = await sharedWithEmil('Scripted');
    const script = `${parentOf(page)}/app.js`;
    write(script, '// Boats');
    await save('ada', page, '<script src="app.js"></script>');
    await load(page, script);
    await ask('emil', `POST /files/${script}`, { content: 'fetch("/passport.png")' });
    await load(page, script);
    return [page, LOGO];
  },
  // In whichever way: by an import of its own script, a worker, or a name that is put together there.
  async 'a page of one’s own that comes to load a script which a guest has made'() {
    const page = await sharedWithEmil('Loading');
    const script = `${parentOf(page)}/lib/more.js`;
    await ask('emil', `POST /files/${script}`, { content: 'fetch("/passport.png")' });
    await load(page, script);
    return [page, LOGO];
  },
  // Its own script shows it as markup.
  async 'a page of one’s own that shows a guest’s table in which something runs'() {
    const page = await sharedWithEmil('Fed');
    const table = `${parentOf(page)}/tides.csv`;
    await ask('emil', `POST /files/${table}`, { content: 'Day,Tide\nMonday,<img src=x onerror=more()>' });
    await load(page, table);
    return [page, LOGO];
  },
  async 'a page of one’s own that loads a script from where others write'() {
    write('harbour/Common/lib.js', '// Boats');
    write('ada/Diary/index.html', `<h1>Trip</h1>${showing(LOGO)}`);
    await load('ada/Diary/index.html', 'harbour/Common/lib.js');
    return ['ada/Diary/index.html', LOGO];
  },
  async 'a page of one’s own that loads a script which somebody has sent for good'() {
    write('ben/Kit/lib.js', '// Boats');
    write('ada/Notes/index.html', `<h1>Trip</h1>${showing(LOGO)}`);
    await load('ada/Notes/index.html', `${await sentToAda('ben/Kit')}/lib.js`);
    return ['ada/Notes/index.html', LOGO];
  },
  async 'a page out of a mail, which was uploaded'() {
    write('ada/Mail/media/sea.png', 'sea');
    const [page] = await upload('ada', 'ada/Mail', { 'Trip.html': `<h1>Trip</h1>${showing(PASSPORT)}` });
    return [page!, 'ada/Mail/media/sea.png'];
  },
  async 'a page of a site that was uploaded with its folders'() {
    const site = {
      'Site/img/sea.png': 'sea',
      'Site/pages/Trip.html': '<h1>Trip</h1><img src="../img/sea.png">',
    };
    const [picture, page] = await upload('ada', 'ada/Sites', site);
    return [page!, picture!];
  },
  async 'a page from GitHub'() {
    const { folder: repository } = await importRepository();
    write(`${repository}/img/sea.png`, 'sea');
    return [`${repository}/index.html`, `${repository}/img/sea.png`];
  },
  async 'a page of one’s own that a pull from GitHub has changed'() {
    const [theirs, here] = [await importRepository(), await importRepository()];
    write(`${theirs.folder}/New.html`, '<h1>Trip</h1><p>Yes</p>');
    write(`${here.folder}/New.html`, `<h1>Trip</h1>${showing(LOGO)}`);
    await ask('ada', `POST /github/folders/${theirs.id}/commit`, { message: 'Yes' });
    await ask('ada', `POST /github/folders/${here.id}/pull`);
    return [`${here.folder}/New.html`, LOGO];
  },
  async 'the copy of such a page in another folder'() {
    const page = await sharedWithEmil('Copied');
    await type('emil', page, '<p>Yes</p>');
    const copy = { sourcePath: page, destPath: 'ada/Elsewhere/Trip.html' };
    return [(await ask('ada', 'POST /files/copy-item', copy)).destPath!, LOGO];
  },
};

test.each(Object.keys(ROADS))('%s', async (road) => {
  const [page, own] = await ROADS[road]!();
  const asking = `pagePath=${encodeURIComponent(page)}`;
  write(`${parentOf(page)}/beside.png`, 'beside');
  await ask('ada', 'POST /media/chosen', { pagePath: page, files: [CHOSEN] });
  // Its scripts can write any address into it.
  await save('ada', page, showing(PASSPORT, CHOSEN));
  const gets = async (path: string) => (await call('ada', `GET /media/raw/${encodeURI(path)}?${asking}`)).ok;
  const got = [own, `${parentOf(page)}/beside.png`, CHOSEN, PASSPORT].map(gets);
  expect(await Promise.all(got)).toEqual([true, true, true, false]);
  const { items } = await ask<{ items: unknown[] }>(
    'ada',
    `GET /ai/element-create/sources?${asking}&q=passport`,
  );
  expect(items).toEqual([]);
});

const HTML = '<h1>Trip</h1><img src="media/sea.png">';
const came: CameWith = (page) =>
  page === hash('sha256', HTML) ? (file) => file === hash('sha256', 'sea') : null;

/** As a private share brings it. */
async function landSent(store: LocalStore): Promise<string> {
  const files = new Map(Object.entries({ 'Trip.html': HTML, 'media/sea.png': 'sea' }));
  const manifest = {
    shareId: 'share-1',
    kind: 'send',
    title: 'Trip',
    root: 'Trip.html',
    createdAt: '2026-01-01',
  };
  const received = {
    manifest: { ...manifest, sender: { userId: 'ben', name: 'Ben' }, recipients: [], files: [] },
    entries: {
      files: new Map([...files].map(([path, text]) => [path, Buffer.from(text)])),
      comments: new Map(),
      forms: new Map(),
      answers: new Map(),
    },
  } as unknown as Parameters<typeof land>[1];
  const context = { store, records: new ShareRecords(store), person: () => ({}), time: String, log() {} };
  const landed = await land(context as unknown as ShareContext, received, { displayName: 'Ben' });
  return landed!.copyRel;
}

/** The same on somebody's own computer; paths are those below the workspace. */
const ROADS_HERE: Record<string, (store: LocalStore) => Promise<[page: string, own: string]>> = {
  async 'a file that a colleague’s computer has sent'(store) {
    await store.write('Inbox/media/sea.png', 'sea');
    await store.write('Inbox/Trip.html', HTML);
    return ['Inbox/Trip.html', 'Inbox/media/sea.png'];
  },
  async 'one that was taken elsewhere since'(store) {
    await store.write('Inbox/media/sea.png', 'sea');
    await store.write('Inbox/Trip.html', HTML);
    await store.createFolder('', 'Plans');
    await store.move('Inbox/Trip.html', 'Plans');
    return ['Plans/Trip.html', 'Inbox/media/sea.png'];
  },
  async 'a private copy'(store) {
    const copy = await landSent(store);
    return [`${copy}/Trip.html`, `${copy}/media/sea.png`];
  },
  async 'a private copy that was taken elsewhere since'(store) {
    const copy = await landSent(store);
    await store.createFolder('', 'Plans');
    await store.move(`${copy}/Trip.html`, 'Plans');
    return ['Plans/Trip.html', `${copy}/media/sea.png`];
  },
  async 'a page of one’s own that a friend has changed and sent back'(store) {
    return [await sentBack(store, 'Trip'), 'Brand/logo.png'];
  },
};

/** By a friend who was sent this item. */
async function sentBack(store: LocalStore, itemRel: string): Promise<string> {
  const revision = await store.write('Trip/Trip.html', '<img src="../Brand/logo.png">');
  const reply = {
    packed: { folder: 'Trip', places: new Map([['Trip.html', 'Trip/Trip.html']]) } as unknown as PackedItem,
    itemRel,
    itemNow: () => itemRel,
    base: {},
    theirs: { 'Trip.html': '' },
    files: new Map(),
    revisions: new Map([['Trip/Trip.html', revision]]),
  };
  await takeReply(store, reply, { 'Trip.html': '<img src="../Brand/logo.png"><p>Yes</p>' }, []);
  return 'Trip/Trip.html';
}

test.each(Object.keys(ROADS_HERE))('on one’s own computer: %s', async (road) => {
  const root = mkdtempSync(join(tmpdir(), 'lx-others-here-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const store = new LocalStore(root, { moveToTrash: async () => {}, cameWith: async () => came });
  store.belongings.add(new ShareRecords(store).belonging, followedReferences(store));
  const files = ['Brand/logo.png', 'Brand/chosen.png', 'Papers/passport.png'];
  for (const path of files) await store.write(path, path);
  const [page, own] = await ROADS_HERE[road]!(store);
  const beside = `${parentOf(page)}/beside.png`;
  await store.write(beside, 'beside');
  await choose(store, page, ['Brand/chosen.png']);
  await store.write(page, (await store.read(page)) + showing(...files.map((path) => store.keyOf(path))));
  const got = [own, beside, 'Brand/chosen.png', 'Papers/passport.png'].map((file) =>
    mayShow(store, page, file),
  );
  expect(await Promise.all(got)).toEqual([true, true, true, false]);
});

test('on one’s own computer, a page gets nothing of what lies around it once a friend has written there who was sent it alone', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-others-alone-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  for (const path of ['Brand/logo.png', 'Trip/wages.csv']) await store.write(path, path);
  const page = await sentBack(store, 'Trip/Trip.html');
  const got = ['Brand/logo.png', 'Trip/wages.csv'].map((file) => mayShow(store, page, file));
  expect(await Promise.all(got)).toEqual([true, false]);
});

test('a picture that takes the name of a deleted one belongs to no page', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-others-trash-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const trashed = join(root, 'trashed');
  const store = new LocalStore(join(root, 'home'), { moveToTrash: async (path) => renameSync(path, trashed) });
  await store.write('Private copies/Trip.html', HTML);
  const isShown = () => mayShow(store, 'Private copies/Trip.html', 'Scans/1.png');
  await store.write('Scans/1.png', 'sea');
  await choose(store, 'Private copies/Trip.html', ['Scans/1.png']);
  expect(await isShown()).toBe(true);
  await store.trash('Scans/1.png');
  await store.write('Scans/1.png', 'passport');
  expect(await isShown()).toBe(false);
  renameSync(trashed, join(root, 'home/Scans/1.png'));
  expect(await isShown()).toBe(true);
});

test('a page that only its person has written shows all, also where others may write in it', async () => {
  const page = await sharedWithEmil('Own');
  await save('ada', page, showing(PASSPORT));
  // Guests feed it with figures.
  const table = `${parentOf(page)}/tides.csv`;
  await ask('emil', `POST /files/${table}`, { content: 'Day,Tide\nMonday,< 2 m\nTuesday,"once, or on time"' });
  await load(page, table);
  // Whoever only looks at it leaves it as it is, and so does a colleague.
  expect(await ask('emil', `GET /files/${page}`)).not.toHaveProperty('isByOthers');
  const asking = `pagePath=${encodeURIComponent(page)}`;
  expect((await call('ada', `GET /media/raw/${PASSPORT}?${asking}`)).ok).toBe(true);
});

test('whoever was given one page gets nothing by it of what lies around, and neither do their scripts', async () => {
  const page = 'ada/Desk/Plan.html';
  for (const name of ['tides.csv', 'wages.csv', 'media/sea.png', 'media/scan.png', 'boat.png'])
    write(`ada/Desk/${name}`, name);
  write(page, `${showing(LOGO)}<img src="media/sea.png"><script>fetch('tides.csv')</script>`);
  const { url } = await ask('ada', 'POST /share-links', { path: page, role: 'EDITOR' });
  await ask('emil', `POST /share-links/${url!.split('/s/')[1]}/open`, {});
  const gets = async (path: string) =>
    (await call('ada', `GET /preview/${path}?pagePath=${encodeURIComponent(page)}`)).ok;
  const all = () => Promise.all(['tides.csv', 'wages.csv', 'boat.png'].map((name) => gets(`ada/Desk/${name}`)));
  expect(await all()).toEqual([true, true, true]);
  await save('emil', page, '<img src="media"><img src="boat.png"><script>more()</script>');
  expect([...(await all()), await gets(LOGO)]).toEqual([true, false, false, true]);
  const listed = `POST /media/list?pagePath=${encodeURIComponent(page)}`;
  const { media } = await ask<{ media: { name: string }[] }>('ada', listed, { prefix: 'ada/Desk' });
  expect(media.map(({ name }) => name)).toEqual(['sea.png']);
  const sources = `GET /ai/element-create/sources?pagePath=${encodeURIComponent(page)}&q=scan`;
  expect((await ask<{ items: unknown[] }>('ada', sources)).items).toEqual([]);
  const folderOf = (path: string) => `GET /workspaces/_/folders/${encodeURIComponent(path)}/export`;
  expect((await call('emil', folderOf('ada/Desk/media'))).status).toBe(404);
});

test.each<[who: string, before: (page: string) => Promise<string>]>([
  [
    'a guest who has the folder',
    async (page) => {
      const share = {
        folderId: 'ada/Boats',
        folderPath: 'ada/Boats',
        emailOrUserId: 'emil@lumivex.test',
        role: 'EDITOR',
      };
      await ask('ada', 'POST /workspaces/ws-ada/share', share);
      await save('emil', page, '<p>Yes</p>');
      return page;
    },
  ],
  [
    'whoever has given the folder',
    async () => {
      write('ben/Kit/index.html', `<img src="media/sea%20one.png">`);
      for (const name of ['wages.csv', 'boat.png', 'media/sea one.png']) write(`ben/Kit/${name}`, name);
      return `${await sentToAda('ben/Kit')}/index.html`;
    },
  ],
  [
    'whoever has written an uploaded page',
    async () => {
      const [page] = await upload('ada', 'ada/Boats', { 'bill.html': '<img src="media/sea%20one.png">' });
      return page!;
    },
  ],
])(
  'whoever is given one page alone in which somebody else has written before has no more by it: %s',
  async (_, before) => {
    for (const name of ['wages.csv', 'boat.png', 'media/sea one.png']) write(`ada/Boats/${name}`, name);
    write('ada/Boats/index.html', `<img src="media/sea%20one.png">`);
    const page = await before('ada/Boats/index.html');
    const gets = async (name: string) =>
      (
        await call(
          'ada',
          `GET /preview/${encodeURI(`${parentOf(page)}/${name}`)}?pagePath=${encodeURIComponent(page)}`,
        )
      ).ok;
    const all = () => Promise.all(['wages.csv', 'boat.png', 'media/sea one.png'].map(gets));
    expect(await all()).toEqual([true, true, true]);
    const { url } = await ask('ada', 'POST /share-links', { path: page, role: 'EDITOR' });
    await ask('dana', `POST /share-links/${url!.split('/s/')[1]}/open`, {});
    await save('dana', page, '<script>more()</script>');
    expect(await all()).toEqual([false, false, true]);
  },
);

test('a page that somebody is given alone goes on loading what its scripts load, from their own folder, too', async () => {
  const page = 'ada/Site/pages/index.html';
  write(page, '<script type="module" src="../lib/app.js"></script>');
  write('ada/Site/lib/app.js', "import { sea } from './sea.js'; fetch('./tides.csv')");
  write('ada/Site/lib/sea.js', "import '../more/deep.js'; export const sea = 3.50");
  for (const path of ['lib/other.js', 'more/deep.js', 'pages/tides.csv', 'pages/wages.csv'])
    write(`ada/Site/${path}`, path);
  const { url } = await ask('ada', 'POST /share-links', { path: page, role: 'EDITOR' });
  await ask('emil', `POST /share-links/${url!.split('/s/')[1]}/open`, {});
  await save('emil', page, '<p>Yes</p>');
  const gets = async (path: string) =>
    (await call('ada', `GET /preview/ada/Site/${path}?pagePath=${encodeURIComponent(page)}`)).ok;
  const loaded = ['lib/app.js', 'lib/sea.js', 'more/deep.js', 'pages/tides.csv'];
  expect(await Promise.all(loaded.map(gets))).toEqual([true, true, true, true]);
  expect(await Promise.all(['lib/other.js', 'pages/wages.csv'].map(gets))).toEqual([false, false]);
});

test('whoever is given one table that a page shows gets nothing of its neighbours by what they write there', async () => {
  const page = 'ada/Tides/index.html';
  for (const name of ['tides.csv', 'wages.csv', 'days.csv']) write(`ada/Tides/${name}`, name);
  write(page, "<script>for (const name of ['tides.csv', 'days.csv']) show(fetch(name))</script>");
  const { url } = await ask('ada', 'POST /share-links', { path: 'ada/Tides/tides.csv', role: 'EDITOR' });
  await ask('emil', `POST /share-links/${url!.split('/s/')[1]}/open`, {});
  await ask('emil', 'POST /files/ada/Tides/tides.csv', { content: 'Monday,<img src=x onerror=more()>' });
  await load(page, 'ada/Tides/tides.csv');
  const asking = `pagePath=${encodeURIComponent(page)}`;
  const gets = async (name: string) => (await call('ada', `GET /preview/ada/Tides/${name}?${asking}`)).ok;
  expect([await gets('tides.csv'), await gets('days.csv'), await gets('wages.csv')]).toEqual([
    true,
    true,
    false,
  ]);
});

test.each(['by a request', 'by typing'])(
  'what a page said when a guest began to write there can be had back: %s',
  async (way) => {
    const page = await sharedWithEmil(`Words ${way}`);
    // A version was kept a moment ago.
    for (const words of ['<p>First</p>', '<p>Last</p>']) await save('ada', page, words);
    if (way === 'by typing') await type('emil', page, '<p>Junk</p>');
    else {
      const { revision } = await ask('emil', `GET /files/${encodeURI(page)}`);
      await ask('emil', `POST /files/${encodeURI(page)}`, { content: 'Junk', revision });
    }
    const at = `/workspaces/_/folders/${encodeURIComponent(parentOf(page))}/snapshots`;
    const { snapshots } = await ask<{ snapshots: { id: string }[] }>('ada', `GET ${at}`);
    const texts = await Promise.all(
      snapshots.map(({ id }) => ask('ada', `GET ${at}/${id}/file?path=${encodeURIComponent(page)}`)),
    );
    expect(texts.map(({ content }) => content!).filter((text) => /Last<\/p>$/.test(text))).not.toEqual([]);
  },
);

/** Ada has two private folders, “Mine” and “Secret”. Each answers a page in the first one. */
const INTO_PRIVATE: Record<string, [isOthers: boolean, road: () => Promise<string | undefined>]> = {
  'a colleague’s page that was moved there': [true, async () => moved(await madeBy('ben', 'Plan'))],
  'a copy of one': [
    true,
    async () => {
      const copy = { sourcePath: await madeBy('ben', 'Tour'), destPath: 'harbour/Mine/Copy.html' };
      return (await ask('ada', 'POST /files/copy-item', copy)).destPath;
    },
  ],
  'a page in which a colleague has typed': [
    true,
    async () => {
      const page = await madeBy('ada', 'Typed');
      await type('ben', page, '<p>Yes</p>');
      return moved(page);
    },
  ],
  'a page that loads a colleague’s script': [
    true,
    async () => {
      await ask('ben', 'POST /files/harbour/tides.js', { content: '// Boats' });
      const page = await madeBy('ada', 'Loading', 'harbour/Mine');
      await load(page, 'harbour/tides.js');
      return page;
    },
  ],
  'a page that only its person has written': [false, async () => moved(await madeBy('ada', 'Own'))],
};

async function madeBy(person: string, name: string, folderPath = 'harbour'): Promise<string> {
  const made = { folderPath, fileName: `${name}.html`, content: showing('harbour/logo.png') };
  return (await ask(person, 'POST /files', made)).filePath!;
}

async function moved(sourcePath: string): Promise<string | undefined> {
  return (await ask('ada', 'POST /items/move', { sourcePath, destinationFolder: 'harbour/Mine' })).newPath;
}

test.each(Object.entries(INTO_PRIVATE))('in a private folder: %s', async (_, [isOthers, road]) => {
  write('harbour/logo.png', 'logo');
  for (const name of ['Mine', 'Secret'])
    await ask('ada', 'POST /folders', { parentPath: 'harbour', name, accessScope: 'PRIVATE' });
  for (const picture of ['harbour/Secret/passport.png', 'harbour/Brand/new.png']) write(picture, picture);
  const page = (await road())!;
  write('ada/Both/boat.png', 'boat');
  const share = { folderId: 'ada/Both', folderPath: 'ada/Both', emailOrUserId: 'ben@lumivex.test' };
  await ask('ada', 'POST /workspaces/ws-ada/share', { ...share, role: 'VIEWER' });
  // What its writers see also shows where it is put in by hand.
  const open = ['harbour/logo.png', 'harbour/Brand/new.png', 'ada/Both/boat.png'];
  const got = [...open, 'harbour/Secret/passport.png', PASSPORT].map((file) => isShownIn(page, file));
  expect(await Promise.all(got)).toEqual([true, true, true, !isOthers, !isOthers]);
  // It may ask for the microphone, as before.
  expect(await ask('ada', `GET /files/${page}`)).not.toHaveProperty('isByOthers');
});

async function isShownIn(page: string, file: string): Promise<boolean> {
  return (await call('ada', `GET /media/raw/${file}?pagePath=${encodeURIComponent(page)}`)).ok;
}

test('a page in a private folder shows its pictures also once a colleague who has written in it has that no more', async () => {
  const folderPath = 'harbour/Offers';
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name: 'Offers', accessScope: 'PRIVATE' });
  write(`${folderPath}/Images/sea.png`, 'sea');
  write(`${folderPath}/Boats/index.html`, showing(`${folderPath}/Images/sea.png`));
  const person = { folderId: folderPath, folderPath, emailOrUserId: 'ben@lumivex.test' };
  await ask('ada', 'POST /workspaces/ws-harbour/share', { ...person, role: 'EDITOR' });
  await save('ben', `${folderPath}/Boats/index.html`, '<p>Better</p>');
  await ask('ada', 'PATCH /workspaces/ws-harbour/share', { ...person, role: null });
  expect(await isShownIn(`${folderPath}/Boats/index.html`, `${folderPath}/Images/sea.png`)).toBe(true);
});

test('a page in whose folder a guest has put a script hears nothing of the room, even before it loads that', async () => {
  const page = await sharedWithEmil('Heard');
  write('ada/Memos/index.html', '<h1>Memos</h1>');
  const areOthers = async () => {
    const answers = [page, 'ada/Memos/index.html'].map((path) => ask('ada', `GET /files/${path}`));
    return (await Promise.all(answers)).map((answer) => 'isByOthers' in answer);
  };
  expect(await areOthers()).toEqual([false, false]);
  await ask('emil', `POST /files/${parentOf(page)}/lib/more.js`, { content: '// Boats' });
  expect(await areOthers()).toEqual([true, false]);
});
