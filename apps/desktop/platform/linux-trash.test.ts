import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { moveToTrash } from './linux-trash.ts';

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
  expect(() => moveToTrash(join(folder, 'missing'), env)).toThrow('ENOENT');
  expect(readdirSync(join(trash, 'info'))).toHaveLength(3);
  const long = `${'ü'.repeat(120)}.html`;
  writeFileSync(join(folder, long), 'long');
  moveToTrash(join(folder, long), env);
  const notes = readdirSync(join(trash, 'info')).map((name) => readFileSync(join(trash, 'info', name), 'utf8'));
  expect(notes.join()).toContain(encodeURIComponent(long));
  rmSync(folder, { recursive: true });
});
