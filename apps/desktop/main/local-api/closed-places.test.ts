// Folders and files that the system keeps from the person. An administrator may everything, so the tests put that right
// aside.
import { chmodSync, chownSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { RIGHTS_HOLD } from '../files/rights-for-tests.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { LocalApi } from './local-api.ts';

/**
 * The number serves as both user and group: the tests hand their folders and files to it and then
 * act under it.
 */
const NOBODY = 65_534;
/**
 * Where the platform has no `getuid`, as on Windows, the call gives undefined, so this is false
 * and every change of owner or user below is skipped.
 */
const isAdministrator = process.getuid?.() === 0;

let root: string;
let api: LocalApi;

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lumivex-'));
  for (const folder of ['Open', 'Closed', 'Fixed']) {
    mkdirSync(join(root, folder));
    writeFileSync(join(root, folder, 'a.html'), 'old');
  }
  writeFileSync(join(root, 'Open/kept.html'), 'old', { mode: 0o444 });
  // Ownership has to change before the process steps down, since only an administrator may give
  // files away. The empty name is the root itself: `mkdtemp` opens it to its maker alone, so
  // without it nothing below could be reached.
  if (isAdministrator)
    for (const item of ['', 'Open', 'Open/a.html', 'Open/kept.html', 'Fixed', 'Fixed/a.html', 'Closed'])
      chownSync(join(root, item), NOBODY, NOBODY);
  chmodSync(join(root, 'Closed'), 0);
  chmodSync(join(root, 'Fixed'), 0o555);
  // Only the effective user changes. The real one stays administrator, which is what lets
  // `afterEach` switch back.
  if (isAdministrator) process.seteuid!(NOBODY);
  const store = new LocalStore(root, { moveToTrash: async (path) => rmSync(path, { recursive: true }) });
  const identity = () => ({ user: null, cloudWorkspaces: [], localName: '', seenAnnouncements: [] });
  api = new LocalApi({ store, identity, preloadPath: '', staticRoot: '' });
});
afterEach(() => {
  if (isAdministrator) process.seteuid!(0);
  // An ordinary user can't empty a folder without the right to write in it, so the modes are
  // opened before the removal.
  for (const folder of ['Closed', 'Fixed']) chmodSync(join(root, folder), 0o755);
  rmSync(root, { recursive: true });
});

async function ask(method: string, path: string, body?: object) {
  const url = new URL(`/api/v1${path}`, 'http://x');
  const sent = body && Buffer.from(JSON.stringify(body));
  const answer = await api.handle({ method, url, body: sent });
  // Works for JSON answers only. A field called `status` in the body would cover the answer's own.
  return { status: answer.status, ...JSON.parse(String(answer.body)) };
}

test.runIf(RIGHTS_HOLD)('a folder that may not be read hides nothing but itself', async () => {
  const { tree } = await ask('GET', '/dirs/~local');
  // "Closed" has a file too, yet counts 0 and stays in the tree; its neighbours keep their full
  // counts.
  expect(
    tree.map(({ name, children }: { name: string; children: [] }) => `${name} ${children.length}`),
  ).toEqual(['Closed 0', 'Fixed 1', 'Open 2']);
  expect((await ask('GET', '/workspaces/local/folders/drive')).total).toBe(3);
  expect(await ask('GET', '/dirs/~local/Closed')).toMatchObject({ status: 403 });
});

test.runIf(RIGHTS_HOLD)('what may not be changed is shown so, and refused with the reason', async () => {
  const roleOf = async (page: string) => (await ask('GET', `/files/~local/${page}`)).effectiveRole;
  // The second is held by its own mode, 0o444. The third has no such mode: its folder, 0o555,
  // decides.
  expect([await roleOf('Open/a.html'), await roleOf('Open/kept.html'), await roleOf('Fixed/a.html')]).toEqual([
    'OWNER',
    'VIEWER',
    'VIEWER',
  ]);
  const refused = { status: 403, message: expect.stringContaining('read-only') };
  for (const page of ['Open/kept.html', 'Fixed/a.html']) {
    expect(await ask('POST', `/files/~local/${page}`, { content: 'new' })).toMatchObject(refused);
    // A refusal alone would not show that the old text survived.
    expect(readFileSync(join(root, page), 'utf8')).toBe('old');
  }
  // Making, renaming and deleting all change the folder's list of entries, which 0o555 forbids.
  expect(await ask('POST', '/files', { folderPath: '~local/Fixed', fileName: 'b.html' })).toMatchObject(
    refused,
  );
  expect(await ask('POST', '/items/rename', { path: '~local/Fixed/a.html', newName: 'b.html' })).toMatchObject(
    refused,
  );
  expect(await ask('DELETE', '/items/~local/Fixed/a.html')).toMatchObject(refused);
});
