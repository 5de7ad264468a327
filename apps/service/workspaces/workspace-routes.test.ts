/*
 * Asks a running service over HTTP for what people do with files in a workspace they share, and
 * checks what each of them gets back. Before each test a service starts over a new temporary
 * folder; afterwards it is closed before that folder is removed, so files of one test don't reach
 * the next. `ask` signs in as the named person for every request, which lets one test play several
 * people in turn. The tests rest on what the service begins with: ada and ben may write in
 * harbour, while chiara only reads there and has a workspace of their own.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Service, startService } from '../service.ts';
import { cookieOf } from '../test-cookies.ts';
import { pageIdOf } from './page-id.ts';

let folder: string;
let service: Service;

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-workspace-routes-'));
  // Port 0 has the system choose a free one, so requests must go by `service.origin`.
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
});
afterEach(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function ask(person: string, method: string, path: string, body?: object): Promise<Response> {
  const cookie = await cookieOf(service.origin, person);
  const headers = { cookie, 'Content-Type': 'application/json' };
  return fetch(`${service.origin}/api/v1/${path}`, { method, headers, body: JSON.stringify(body) });
}

test('a folder without files is there once somebody has synced it, and nobody makes one where they only read', async () => {
  const sync = async (person: string, place: string) =>
    (await ask(person, 'POST', `files/${encodeURIComponent(`${place}/.folder`)}`, { content: '' })).status;
  expect(await sync('ada', 'harbour/2027/May')).toBe(200);
  expect(await sync('ada', 'harbour/2027/May')).toBe(200);
  expect(await sync('chiara', 'harbour/2028')).toBe(403);
  expect(await sync('ada', 'harbour/.lumivex')).toBe(400);
  // The array must match in length, too: syncing twice has left one May, and 2027 came into being
  // with it.
  const { tree } = await (await ask('ada', 'GET', 'dirs/harbour%2F2027')).json();
  expect(tree).toMatchObject([{ name: 'May' }]);
});

test('what is sent for a folder that has another name by now doesn’t make it anew', async () => {
  const send = async () => {
    const [within, file] = ['harbour/Site', { fileName: 'e.bin', totalSize: 1, contentType: '' }];
    const marker = { content: '', within };
    // Sent one after another, by each way that something can arrive. `within` names the folder the
    // sender believes in, and once that has another name each of them must answer 404.
    const answers = [
      await ask('ada', 'POST', 'files/harbour%2FSite%2Fa.html', { content: 'A', revision: 'none', within }),
      await ask('ada', 'POST', 'files/harbour%2FSite%2Fnotes%2Fb.txt', {
        content: 'B',
        revision: 'none',
        within,
      }),
      await ask('ada', 'POST', 'files/harbour%2FSite%2Fbare%2F.folder', marker),
      await ask('ada', 'POST', 'media/upload', { key: 'harbour/Site/d.png', content: 'AAAA', within }),
      await ask('ada', 'POST', 'uploads/init', { ...file, destPath: 'harbour/Site/new', within }),
    ];
    return answers.map(({ status }) => status);
  };
  await ask('ada', 'POST', 'folders', { parentPath: 'harbour', name: 'Site' });
  expect(await send()).toEqual([200, 200, 200, 200, 200]);
  await ask('ben', 'POST', 'items/rename', { path: 'harbour/Site', newName: 'Old Site' });
  expect(await send()).toEqual([404, 404, 404, 404, 404]);
  // A status alone wouldn't show whether a refused request had left the folder behind.
  expect(await (await ask('ada', 'GET', 'dirs/harbour%2FSite')).json()).toMatchObject({ tree: [] });
  expect((await ask('ada', 'GET', 'files/harbour%2FSite%2Fa.html')).status).toBe(404);
});

test('whoever may only read a page makes one of their own of what they have kept of it', async () => {
  // The query names a page in harbour, where chiara only reads. For a new file `placesIn` leaves
  // the query out, so the folder in the body decides: chiara/Plan is allowed, harbour is not.
  const make = (folderPath: string) =>
    ask('chiara', 'POST', 'files?pagePath=harbour%2FSpring%20fair%2FPlan%2Findex.html', {
      folderPath,
      fileName: 'Plan.html',
      content: '<p>Mine</p>',
    });
  expect((await make('chiara/Plan')).status).toBe(200);
  expect((await make('harbour')).status).toBe(403);
});

test.each(['COMMON', 'PRIVATE'])(
  'a text that a colleague moves while somebody saves it is saved where it is, if they may write there: %s',
  async (accessScope) => {
    const said = async (person: string, method: string, path: string, body?: object) =>
      (await ask(person, method, path, body)).json();
    const list = 'files/harbour%2FNotes%2Flist.txt';
    await ask('ada', 'POST', 'files', { folderPath: 'harbour/Notes', fileName: 'list.txt', content: 'Milk' });
    const { revision } = await said('ada', 'GET', list);
    await ask('ben', 'POST', 'folders', { parentPath: 'harbour', name: 'Kept', accessScope });
    const move = { sourcePath: 'harbour/Notes/list.txt', destinationFolder: 'harbour/Kept' };
    expect((await ask('ben', 'POST', 'items/move', move)).status).toBe(200);
    // Ada still sends the old path, with the revision from before the move. Where Ben's folder is
    // open to her, the text follows the file; where it is private, hers is made anew and his keeps
    // 'Milk'.
    const saved = await said('ada', 'POST', list, { content: 'Milk, tea', revision });
    const moved = (await said('ben', 'GET', 'files/harbour%2FKept%2Flist.txt')).content;
    const isOpen = accessScope === 'COMMON';
    expect([saved.newPath, saved.madeAnew, moved]).toEqual(
      isOpen ? ['harbour/Kept/list.txt', undefined, 'Milk, tea'] : [undefined, true, 'Milk'],
    );
  },
);

test('whoever calls themselves somebody else signs nothing as them, nor says anything in their name', async () => {
  const said = async (person: string, method: string, path: string, body?: object) =>
    (await ask(person, method, path, body)).json();
  const call = (displayName: string) => ask('ben', 'PATCH', 'account/profile', { displayName });
  await call('Ada Lindqvist');
  const pagePath = 'harbour/Open day/index.html';
  const page = encodeURIComponent(pageIdOf(pagePath));
  await said('ben', 'POST', `pages/${page}/comments`, { body: 'I agree', anchorElementId: 'a' });
  const signature = {
    pagePath,
    blockId: 'sign-1',
    printedName: 'Ada Lindqvist',
    title: null,
    method: 'type',
    imageSha256: 'a'.repeat(64),
    documentSha256: 'b'.repeat(64),
    consent: true,
    consentVersion: '1',
  };
  const { signer } = await said('ben', 'POST', 'signatures', signature);
  await call('Ben Okafor');
  // This was answered while Ben bore the other name, and keeps it behind his own address.
  expect(signer).toBe('ben@lumivex.test (Ada Lindqvist)');
  const { comments } = await said('ada', 'GET', `pages/${page}/comments`);
  const own = comments.find(({ body }: { body: string }) => body === 'I agree');
  // A comment shows the name its writer has now, not the one they had when writing.
  expect(own.user.displayName).toBe('Ben Okafor');
});
