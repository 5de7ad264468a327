// Names that differ only in their letters' case: many disks take them for one.
import { randomBytes } from 'node:crypto';
import type { Stats } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { renameRetrying } from '../files/atomic-write.ts';

export function isLetterCaseChange(from: string, to: string): boolean {
  return from.toLowerCase() === to.toLowerCase();
}

export function isSameItem(a: Stats, b: Stats): boolean {
  return a.dev === b.dev && a.ino === b.ino;
}

/** On a disk that takes both names for one: most then show the new one, the others need a detour. */
export async function renameLetterCase(from: string, to: string): Promise<void> {
  await renameRetrying(from, to);
  if ((await readdir(dirname(to))).includes(basename(to))) return;
  const between = `${from}.lx-rename-${randomBytes(4).toString('hex')}`;
  await renameRetrying(from, between);
  try {
    await renameRetrying(between, to);
  } catch (error) {
    await renameRetrying(between, from);
    throw error;
  }
}
