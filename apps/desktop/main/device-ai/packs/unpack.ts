// Unpacks a checked archive beside its final place and moves it there, so that a model is there whole or not at all.
import { execFile } from 'node:child_process';
import { existsSync, globSync, readFileSync, rmSync } from 'node:fs';
import { mkdir, rename, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { DeviceModelEntry } from '#shared/device-ai/model-choice.ts';
import { verifiedPath } from './parts-record.ts';

/** Stands in the folder of an installed model, with the model's SHA-256. */
export const PACK_MARK = '.installed';
const UNPACKING = '.unpacking';
const WAIT_MS = 10 * 60_000;

type Model = Pick<DeviceModelEntry, 'id' | 'sha256'>;

export async function unpack(packFolder: string, model: Model, archive: string): Promise<string> {
  const working = join(packFolder, model.id + UNPACKING);
  const installed = join(packFolder, model.id);
  await rm(working, { recursive: true, force: true });
  await mkdir(working, { recursive: true, mode: 0o700 });
  try {
    await promisify(execFile)(tarProgram(), ['-xf', archive, '-C', working], { timeout: WAIT_MS });
    const top = join(working, model.id);
    if (!(await stat(top).catch(() => null))?.isDirectory()) throw new Error('pack layout');
    await rm(installed, { recursive: true, force: true });
    await rename(top, installed);
  } finally {
    await rm(working, { recursive: true, force: true });
  }
  await writeFile(join(installed, PACK_MARK), model.sha256);
  await rm(archive, { force: true });
  await rm(verifiedPath(packFolder, model), { force: true });
  return installed;
}

/** To be called while nothing is being unpacked there. */
export function removeHalfUnpacked(packFolder: string): void {
  for (const name of globSync(`*${UNPACKING}`, { cwd: packFolder }))
    rmSync(join(packFolder, name), { recursive: true, force: true });
}

/** The model's folder, once it is there whole. */
export function installedFolder(packFolder: string, { id, sha256 }: Model): string | null {
  const folder = join(packFolder, id);
  const mark = join(folder, PACK_MARK);
  return existsSync(mark) && readFileSync(mark, 'utf8').trim() === sha256 ? folder : null;
}

export function tarProgram(
  platform: string = process.platform,
  { SystemRoot }: NodeJS.ProcessEnv = process.env,
): string {
  return platform === 'win32' ? `${SystemRoot || 'C:\\Windows'}\\System32\\tar.exe` : '/usr/bin/tar';
}
