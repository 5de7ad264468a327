/*
 * Checks moveToTrash and trashOfDisk on real folders under the system's temporary directory. The
 * first test points XDG_DATA_HOME into its own folder, so the trash lies on the same disk as the
 * files and a rename gets them there. The second lets a folder play the top of a disk and occupies
 * the trash's place before each refused call.
 */
import {
  chownSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { moveToTrash, trashOfDisk } from './linux-trash.ts';

test('files of one name lie side by side in the trash, each with the place that it came from', () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-trash-'));
  const trash = join(folder, 'data', 'Trash');
  const env = { XDG_DATA_HOME: join(folder, 'data') };
  for (const place of ['a b', 'c']) {
    mkdirSync(join(folder, place));
    writeFileSync(join(folder, place, 'plan.html'), place);
    moveToTrash(join(folder, place, 'plan.html'), env);
  }
  moveToTrash(join(folder, 'c'), env);
  expect(readdirSync(join(trash, 'files')).sort()).toEqual(['c', 'plan.html', 'plan.html.2']);
  expect(readFileSync(join(trash, 'files', 'plan.html.2'), 'utf8')).toBe('c');
  expect(readFileSync(join(trash, 'info', 'plan.html.trashinfo'), 'utf8')).toMatch(
    /^\[Trash Info\]\nPath=\/.+\/a%20b\/plan\.html\nDeletionDate=\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\n$/,
  );
  // lstatSync fails before any note is written, so the count below stays at three.
  expect(() => moveToTrash(join(folder, 'missing'), env)).toThrow('ENOENT');
  expect(readdirSync(join(trash, 'info'))).toHaveLength(3);
  // 240 bytes of letters and 5 of ending make 245, more than the 230 that moveInto allows. It
  // drops the ending and five letters, and only the note keeps the whole name.
  const long = `${'ü'.repeat(120)}.html`;
  writeFileSync(join(folder, long), 'long');
  moveToTrash(join(folder, long), env);
  const notes = readdirSync(join(trash, 'info')).map((name) => readFileSync(join(trash, 'info', name), 'utf8'));
  expect(notes.join()).toContain(encodeURIComponent(long));
  rmSync(folder, { recursive: true });
});

test('nothing goes into a trash folder that another user of the disk has made beforehand', () => {
  const top = mkdtempSync(join(tmpdir(), 'lx-disk-'));
  const self = process.getuid!();
  // Only root can give folders away. Anyone else plays the other user, and the trash is asked for
  // on behalf of the next user id.
  const [person, other] = self === 0 ? [4001, 4002] : [self + 1, self];
  const trash = join(top, `.Trash-${person}`);
  const make = (path: string, owner: number) => {
    mkdirSync(path);
    if (self === 0) chownSync(path, owner, owner);
  };
  const cases: [string, () => void][] = [
    ['a folder of theirs', () => make(trash, other)],
    ['a link', () => symlinkSync(mkdtempSync(join(top, 'theirs-')), trash)],
  ];
  if (self === 0)
    cases.push([
      'a folder of theirs in the right one',
      () => {
        make(trash, person);
        make(join(trash, 'files'), other);
      },
    ]);
  for (const [what, prepare] of cases) {
    prepare();
    expect(() => trashOfDisk(top, person), what).toThrow('belongs to somebody else');
    // make fails on a folder that exists, so the place must be empty again for the next case.
    rmSync(trash, { recursive: true });
  }
  expect(readdirSync(trashOfDisk(top, self)).sort()).toEqual(['files', 'info']);
  rmSync(top, { recursive: true });
});
