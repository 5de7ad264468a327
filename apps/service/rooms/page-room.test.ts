import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { openWorkspace } from '../workspaces/sample-workspaces.ts';
import { PageRoom } from './page-room.ts';

test('what somebody types while a page is changed in several places stays where they type it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-page-room-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const facts = { id: 'ws-quay', slug: 'quay', name: 'Quay', kind: 'STANDARD' as const };
  const { store } = await openWorkspace(folder, { ...facts, roles: { ben: 'OWNER' } });
  const file = join(folder, 'quay', 'Menu.html');
  writeFileSync(file, '<p>Soup 12 €</p><p>Open on Monday.</p><p>Fish 12 €</p>');
  const room = await PageRoom.open(store, 'Menu.html');

  const bens = new Y.Doc();
  Y.applyUpdate(bens, room.state());
  const before = Y.encodeStateVector(bens);
  const text = bens.getText(SHARED_TEXT);
  text.insert(text.toString().indexOf('.'), ' at four');
  const saving = room.savedBy(async () =>
    writeFileSync(file, readFileSync(file, 'utf8').replaceAll('12 €', '15 €')),
  );
  await room.take(Y.encodeStateAsUpdate(bens, before), 'ben');
  await saving;
  expect(readFileSync(file, 'utf8')).toBe('<p>Soup 15 €</p><p>Open on Monday at four.</p><p>Fish 15 €</p>');
});
