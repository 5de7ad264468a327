// A page that somebody else has written or changed gets what came with it, what lies around it, and what its person has chosen for it, and
// nothing else, by whichever road it has come.
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { io } from 'socket.io-client';
import { afterAll, beforeAll, expect, test } from 'vitest';
import * as Y from 'yjs';
import { parentOf } from '#shared/files/drive-path.ts';
import { SHARED_TEXT, SYNC_NAMESPACE } from '#shared/service/sync-events.ts';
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

/** Each answers the page, and what came with it or had been shown in it before. */
const ROADS: Record<string, () => Promise<[page: string, own: string]>> = {
  async 'a folder that was sent for good'() {
    write('ben/Sent/index.html', '<h1>Trip</h1><img src="media/sea.png">');
    write('ben/Sent/media/sea.png', 'sea');
    const offer = { sourcePaths: ['ben/Sent'], destWorkspaceId: 'ws-ada' };
    const { id } = await ask('ben', 'POST /folder-deliveries', offer);
    const accepted = await ask<{ folders: { path: string }[] }>('ada', `POST /folder-deliveries/${id}/accept`);
    const [{ path }] = accepted.folders as [{ path: string }];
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
    const content = `<h1>Trip</h1>${showing(PASSPORT)}`;
    const wish = { destPath, fileName: 'New.html', totalSize: content.length };
    const { uploadId } = await ask('emil', 'POST /uploads/init', wish);
    await ask('emil', `POST /uploads/${uploadId}/chunk`, { chunkIndex: 0, data: btoa(content) });
    const { filePath } = await ask('emil', `POST /uploads/${uploadId}/complete`, {});
    return [filePath!, `${destPath}/media/sea.png`];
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
  const got = async (path: string) => (await call('ada', `GET /media/raw/${encodeURI(path)}?${asking}`)).ok;
  expect({
    own: await got(own),
    around: await got(`${parentOf(page)}/beside.png`),
    chosen: await got(CHOSEN),
    elsewhere: await got(PASSPORT),
  }).toEqual({ own: true, around: true, chosen: true, elsewhere: false });
  const { items } = await ask<{ items: unknown[] }>(
    'ada',
    `GET /ai/element-create/sources?${asking}&q=passport`,
  );
  expect(items).toEqual([]);
});

test('a page that only its person has written shows all, also where others may write in it', async () => {
  const page = await sharedWithEmil('Own');
  await save('ada', page, showing(PASSPORT));
  // Whoever only looks at it leaves it as it is, and so does a colleague.
  await ask('emil', `GET /files/${page}`);
  const asking = `pagePath=${encodeURIComponent(page)}`;
  expect((await call('ada', `GET /media/raw/${PASSPORT}?${asking}`)).ok).toBe(true);
});
