// Earlier states of a page, kept in the hidden app folder: one file for each, named by the time it was kept.
import { createHash } from 'node:crypto';
import { mkdir, readdir, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import { atomicWrite } from '../files/atomic-write.ts';

export const VERSION_EVERY_MS = 5 * 60_000;
export const VERSIONS_KEPT = 50;

/** The name of a page's folder below "versions". Letter case doesn't count, as on many disks. */
export function versionFolderName(rel: string): string {
  return createHash('sha256').update(rel.toLowerCase(), 'utf8').digest('hex').slice(0, 32);
}

/** Keeps `bytes` as the page's state at `now`, unless a version was kept a short while ago. */
export async function keepVersion(folder: string, rel: string, bytes: Uint8Array, now: number): Promise<void> {
  if (!bytes.length) return;
  await mkdir(folder, { recursive: true });
  const kept = await versionTimes(folder);
  const newest = kept.at(-1);
  if (newest !== undefined && now - newest < VERSION_EVERY_MS) return;
  await atomicWrite(join(folder, `${now}.html`), bytes);
  await atomicWrite(join(folder, 'path.txt'), rel);
  const surplus = [...kept, now].slice(0, -VERSIONS_KEPT);
  for (const time of surplus) await unlink(join(folder, `${time}.html`));
}

async function versionTimes(folder: string): Promise<number[]> {
  const names = await readdir(folder);
  return names
    .filter((name) => /^\d{1,15}\.html$/.test(name))
    .map((name) => Number.parseInt(name, 10))
    .sort((a, b) => a - b);
}
