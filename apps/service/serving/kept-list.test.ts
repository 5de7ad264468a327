/*
 * Puts a folder where a list's file was, so that writing fails, and checks that changing, adding
 * and removing each throw and leave the records as they were.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { KeptList } from './kept-list.ts';

test('what can’t be written hasn’t happened', () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-kept-list-'));
  const path = join(folder, 'tasks.json');
  const list = new KeptList<{ id: string; status: string; reference?: string }>(path);
  list.add({ id: 'a', status: 'APPROVED' });
  // A copy, because `change` assigns into the very records that `all` hands out.
  const before = structuredClone(list.all);
  // A folder stands in the way of the file.
  rmSync(path);
  mkdirSync(path);
  expect(() => list.change(list.find('a')!, { status: 'PAID', reference: 'B-7' })).toThrow();
  expect(() => list.add({ id: 'b', status: 'OPEN' })).toThrow();
  expect(() => list.removeWhere(() => true)).toThrow();
  expect(list.all).toEqual(before);
  rmSync(folder, { recursive: true });
});
