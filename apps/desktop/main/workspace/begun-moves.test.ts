/*
 * Tries the record of moves under way in a real temporary folder, which is both the workspace and
 * the home of the note file. The first two tests use the record directly and move nothing on the
 * disk. The last writes the notes by hand and lets a store take them up, as a start after a
 * cut-off run would.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { BegunMoves } from './begun-moves.ts';
import { followedReferences } from './followed-references.ts';
import { LocalStore } from './local-store.ts';

let folder: string;
let file: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-begun-'));
  file = join(folder, 'begun-moves.json');
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const moveOf = (at: number) => ({ from: `${at}.html`, to: `Old/${at}.html`, isFile: true });

test('hundreds of items that move at once are all known until what belongs to them has followed', async () => {
  const moves = new BegunMoves(file, folder);
  const begun = await Promise.all(Array.from({ length: 130 }, (_, at) => moves.begin(moveOf(at))));
  // Removes just this one of the 130. The limit of 100 counts late moves, not those under way, so
  // 129 stay.
  await moves.told(begun.pop()!, false);
  expect(moves.around('Old/0.html')).toBe(begun[0]);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toHaveLength(129);
});

test('of two items that leave the same place one after the other, each is found by where it goes', async () => {
  const moves = new BegunMoves(file, folder);
  const june = await moves.begin({ from: 'New.html', to: 'June.html', isFile: true });
  const july = await moves.begin({ from: 'New.html', to: 'July.html', isFile: true });
  expect(moves.between('New.html', 'June.html')).toBe(june);
  // The source alone would give the latest move, July, for both questions.
  expect(moves.between('New.html', 'July.html')).toBe(july);
});

test('a note that makes no sense holds up no start, and the others count', async () => {
  const whole = { workspace: folder, from: 'Plan.html', to: 'Trip.html', isFile: true, pages: [], left: [] };
  const broken = [
    null,
    7,
    {},
    { ...whole, to: 5 },
    { ...whole, pages: { a: 1 } },
    { ...whole, left: undefined },
  ];
  writeFileSync(file, JSON.stringify([...broken, whole]));
  // Only the new place exists, as if the program had ended after the move but before the links
  // followed.
  writeFileSync(join(folder, 'Trip.html'), 'Trip');
  writeFileSync(join(folder, 'index.html'), '<a href="Plan.html">Plan</a>');
  const store = new LocalStore(folder, { moveToTrash: async () => {}, begunMoves: file });
  // Has to be added before `takeUp`, or nothing would rewrite the link.
  store.belongings.add(followedReferences(store));
  await store.takeUp();
  expect(readFileSync(join(folder, 'index.html'), 'utf8')).toContain('href="Trip.html"');
});
