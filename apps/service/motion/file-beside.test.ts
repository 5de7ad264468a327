/*
 * Checks where the files that a page names may lie, and who may have them in a film. The table
 * tests the path alone, with a store that has no real folder; the second test opens a workspace on
 * disk, closes one of its folders to all but one member, and reads through pages inside and
 * outside it.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { keepPrivate } from '../sharing/private-folders.ts';
import { openWorkspace } from '../workspaces/sample-workspaces.ts';
import { fileBeside, readBeside } from './file-beside.ts';

const store = new LocalStore('/nowhere', { moveToTrash: async () => {} });

// Null stands for a name that must be refused. In the third row the first step up leaves media,
// the second leaves Aid, and the third would leave the workspace.
test.each([
  ['Aid/index.html', 'media/a.mp3', 'Aid/media/a.mp3'],
  ['index.html', 'media/a.mp3', 'media/a.mp3'],
  ['Aid/index.html', 'media/../../../../tmp/a.mp3', null],
  ['Aid/index.html', '/etc/passwd', null],
  ['index.html', '.lumivex/keys.json', null],
  ['index.html', 'media\\..\\..\\a.mp3', null],
])('%s names %s beside itself: %s', (page, file, place) => {
  if (place) expect(fileBeside(store, page, file)).toBe(place);
  else expect(() => fileBeside(store, page, file)).toThrow();
});

test('a film that everybody gets has nothing of somebody’s private folder in it, whoever has it made', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-beside-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const facts = { id: 'ws-quay', slug: 'quay', name: 'Quay', kind: 'STANDARD' } as const;
  const workspace = await openWorkspace(folder, { ...facts, roles: { ada: 'OWNER', ben: 'EDITOR' } });
  keepPrivate(workspace, 'Vault', 'ada');
  // Each file holds its own path, so what is read tells which file it came from.
  for (const place of ['Vault/scan.png', 'Vault/media/own.png', 'media/a.mp3'])
    await workspace.store.write(place, place);
  const read = async (rel: string, file: string) =>
    String(Buffer.from(await readBeside({ workspace, rel }, file)));
  expect(await read('index.html', 'media/a.mp3')).toBe('media/a.mp3');
  // A page within the private folder may use what lies there; the same kind of file is missing for
  // a page outside, even though no reader is named in the call.
  expect(await read('Vault/Film.html', 'media/own.png')).toBe('Vault/media/own.png');
  await expect(read('index.html', 'Vault/scan.png')).rejects.toThrow('Not Found');
});
