/*
 * Plays a move between two folders on a real disk and checks which late files replace their copy
 * and which go beside it. Each call of bring compares the old folder with the last look at it, and
 * the time of a changed file's copy with that of the arrival. So the order counts: the copies, the
 * look, the arrival, then the changes, with pauses between them.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import type { Place } from '../workspaces/belongings.ts';
import { LateFiles } from './late-files.ts';

test('what comes late twice replaces what came first, and nobody’s words at the new place', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-late-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const at = (path: string) => join(root, path);
  const write = async (path: string, text: string) => {
    writeFileSync(at(path), text);
    // The disk tells the next one from it.
    await pause(20);
  };
  for (const folder of ['old', 'new/Notes']) mkdirSync(at(folder), { recursive: true });
  for (const name of ['a.csv', 'b.csv'])
    for (const folder of ['old', 'new/Notes']) await write(`${folder}/${name}`, 'first');
  const late = await LateFiles.after(at('old'));
  late.arrived();
  await pause(20);
  const store = new LocalStore(at('new'), { moveToTrash: async () => {} });
  const place = { workspace: { store }, rel: 'Notes' } as Place;

  await write('old/a.csv', 'second');
  await write('new/Notes/b.csv', 'a colleague’s');
  // Only a.csv differs from the first look, so b.csv is left alone in this round.
  await late.bring(at('old'), place);
  await write('old/a.csv', 'third');
  await write('old/b.csv', 'late');
  await late.bring(at('old'), place);
  // The first round noted the time of the a.csv it brought, so the third text may replace it. The
  // b.csv there is newer than the arrival, so the late one becomes b (2).
  const arrived = ['a', 'b', 'b (2)'].map((name) => readFileSync(at(`new/Notes/${name}.csv`), 'utf8'));
  expect(arrived).toEqual(['third', 'a colleague’s', 'late']);
});
