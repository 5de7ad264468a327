// What somebody gets who asks by hand, past the screens, for what isn't theirs.
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Service, startService } from '../service.ts';
import { pageIdOf } from '../workspaces/page-id.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-borders-'));
const STUDIO = '/workspaces/ws-harbour';
let service: Service;
let made = 0;
/** Ada's alone, with a page in it. */
let own: string;
let diary: string;

beforeAll(async () => {
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail() {} });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function ask(person: string, route: string, body?: object) {
  const signedIn = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
  const cookie = signedIn.headers.getSetCookie().map((line) => line.split(';')[0]);
  const [method, path] = route.split(' ');
  const headers = { cookie: cookie.join('; '), 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  const text = await answer.text();
  return { code: answer.status, text, said: /^[[{]/.test(text) ? JSON.parse(text) : null };
}

const onDisk = (path: string) => join(folder, 'workspaces', path);
const share = (folderId: string, emailOrUserId: string, role: string | null) =>
  ask('ada', `${role ? 'POST' : 'PATCH'} ${STUDIO}/share`, { folderId, emailOrUserId, role });

beforeEach(async () => {
  const name = `Own ${++made}`;
  [own, diary] = [`harbour/${name}`, `harbour/${name}/Diary.html`];
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name, accessScope: 'PRIVATE' });
  await ask('ada', 'POST /files', { folderPath: own, fileName: 'Diary.html', content: '<p>First</p>' });
  await ask('ada', `POST /files/${encodeURI(diary)}`, { content: '<p>Second</p>' });
});

test('a shared page that is only named in the question opens none of its neighbours', async () => {
  await share('harbour/Spring fair', 'emil', 'VIEWER');
  const shared = `/api/v1/pages/${pageIdOf('harbour/Spring fair/Plan/index.html')}`;
  expect((await ask('emil', `GET /files/harbour/Open%20day/index.html?x=${shared}`)).code).toBe(403);
});

test('nobody takes, moves or deletes the folder of all chats, or the whole trash', async () => {
  await ask('ada', 'GET /chat/threads?workspaceId=ws-harbour');
  await ask('ada', `DELETE /items/${encodeURI(diary)}`);
  for (const name of ['.chat', '.trash']) {
    const sourcePath = `harbour/${name}`;
    const codes = [
      await ask('ben', 'POST /files/transfer-folder', { sourcePath, destWorkspaceSlug: 'ben', mode: 'copy' }),
      await ask('ben', 'POST /files/copy-item', { sourcePath, destPath: 'harbour/Loot' }),
      await ask('ben', 'POST /items/rename', { path: sourcePath, newName: 'Loot' }),
      await ask('ben', `DELETE /items/${sourcePath}`),
    ].map(({ code }) => code);
    expect(codes).toEqual([404, 404, 404, 404]);
    const sent = { destWorkspaceId: 'ws-emil', sourcePaths: [sourcePath], mode: 'copy' };
    expect((await ask('ben', 'POST /folder-deliveries', sent)).code).toBe(403);
    expect(existsSync(onDisk(sourcePath))).toBe(true);
  }
});

test('the versions of a workspace name no closed page, and none goes back with the others', async () => {
  const versions = '/workspaces/_/folders/harbour%2F/snapshots';
  const { said } = await ask('ada', `GET ${versions}`);
  const { id } = said.snapshots.findLast(({ changedFiles: [first] }: { changedFiles: { path: string }[] }) =>
    first!.path.startsWith(own),
  );
  expect((await ask('ben', `GET ${versions}`)).text).not.toContain(own);
  expect((await ask('ben', `POST ${versions}/${id}/restore`, { confirmed: true })).code).toBe(404);
  expect(readFileSync(onDisk(diary), 'utf8')).toContain('Second');
});

test('who may read a private folder puts nothing into it, by whichever road', async () => {
  await share(own, 'ben', 'VIEWER');
  const sent = { sourcePath: 'ben/Class 7b', destWorkspaceSlug: 'harbour', destParentPath: own, mode: 'copy' };
  expect((await ask('ben', 'POST /files/transfer-folder', sent)).code).toBe(403);
  await share(own, 'ben', 'EDITOR');
  expect((await ask('ben', 'POST /files/transfer-folder', sent)).code).toBe(200);
});

test('what a chat has made is saved where its person may write', async () => {
  const { said } = await ask('ada', 'GET /chat/threads?workspaceId=ws-harbour');
  const threads: { id: string }[] = said.threads;
  const read = await Promise.all(threads.map(({ id }) => ask('ada', `GET /chat/threads/${id}`)));
  const artifact = /"(la[\da-f]{24})"/.exec(read.map(({ text }) => text).join())![1];
  const destPath = 'harbour/Ben’s';
  await ask('ben', 'POST /folders', { parentPath: 'harbour', name: 'Ben’s', accessScope: 'PRIVATE' });
  const save = async (folderPath = destPath, step = 'save') =>
    (await ask('ada', `POST /chat/artifacts/${artifact}/${step}`, { destPath: folderPath })).code;
  const give = (role: string) =>
    ask('ben', `POST ${STUDIO}/share`, { folderId: destPath, emailOrUserId: 'ada', role });
  await give('VIEWER');
  expect([await save(), await save(destPath, 'save/')]).toEqual([400, 400]);
  // Somebody else runs the studio for a while, and lets Ada read there.
  await ask('ada', `PATCH ${STUDIO}/members/dana`, { role: 'OWNER' });
  await ask('dana', `PATCH ${STUDIO}/members/ada`, { role: 'VIEWER' });
  const asReader = [await save('harbour'), await save('harbour', 'save/')];
  await ask('dana', `PATCH ${STUDIO}/members/ada`, { role: 'OWNER' });
  expect(asReader).toEqual([404, 404]);
  await give('EDITOR');
  expect(await save()).toBe(200);
});

test('who may write in a private folder gives its pages to no class, and so to nobody on the web', async () => {
  await share(own, 'ben', 'EDITOR');
  const pageId = pageIdOf(diary);
  const { said } = await ask('ada', 'POST /classes', { pageId, name: 'Evening', names: ['Mia'] });
  const given = { classId: said.id, pageId, publishIfNeeded: true };
  expect((await ask('ben', 'POST /assignments', given)).code).toBe(403);
  expect((await ask('ada', 'POST /assignments', given)).code).toBe(200);
});

test('the answers of a page that was made private are out of everybody else’s hands', async () => {
  const form = { pagePath: diary, formId: 'wish', title: 'Wishes', fields: [{ name: 'wish' }] };
  await ask('ada', 'POST /form-keys', form);
  const listed = async () =>
    (await ask('ada', 'GET /datasets?workspaceId=ws-harbour')).said.find(
      ({ createdFromPageId }: { createdFromPageId?: string }) => createdFromPageId === pageIdOf(diary),
    );
  const dataset = `/datasets/${(await listed()).id}`;
  expect((await ask('ben', `PATCH ${dataset}`, { name: 'Mine' })).code).toBe(404);
  expect((await ask('ben', `DELETE ${dataset}`)).code).toBe(404);
  expect(await listed()).toMatchObject({ name: 'Wishes' });
});

test('an upload that was begun ends with the right to it', async () => {
  const place = 'harbour/Open day';
  await share(place, 'emil', 'EDITOR');
  const file = { destPath: place, fileName: 'Late.txt', totalSize: 2 };
  const begin = async () => `/uploads/${(await ask('emil', 'POST /uploads/init', file)).said.uploadId}`;
  const [first, second] = [await begin(), await begin()];
  const piece = { chunkIndex: 0, data: btoa('Hi') };
  for (const upload of [first, second]) await ask('emil', `POST ${upload}/chunk`, piece);
  expect((await ask('emil', `POST ${first}/complete`, {})).code).toBe(200);
  await share(place, 'emil', null);
  expect((await ask('emil', `POST ${second}/complete`, {})).code).toBe(404);
});
