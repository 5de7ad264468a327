// Which places of this computer the app's screens may touch: the home folder, but for the folders in it that hold keys
// and passwords. Links count as the place that they lead to.
import { lstat, realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import { codeOf } from '../files/atomic-write.ts';

const PROTECTED = ['.ssh', '.gnupg', '.aws', '.config/gcloud', '.kube'];
const IGNORES_CASE = process.platform === 'darwin' || process.platform === 'win32';

/** Gives the absolute path, or throws with words that say why not. The path itself need not exist. */
export async function validateFsPath(path: unknown): Promise<string> {
  const absolute = readablePath(path);
  refuseOutside(absolute, homedir());
  refuseOutside(await realPathOf(absolute), await realPathOf(homedir()));
  return absolute;
}

/** The same for an item that is to be removed, renamed or moved away. A link there is only a link. */
export async function validateOwnItem(path: unknown): Promise<string> {
  const absolute = readablePath(path);
  const home = await realPathOf(homedir());
  const item = join(await realPathOf(dirname(absolute)), basename(absolute));
  refuseOutside(absolute, homedir());
  refuseOutside(item, home);
  if (sameCase(item) === sameCase(home)) throw new Error('Access denied: this is the home directory');
  for (const folder of PROTECTED) {
    const place = join(home, folder);
    if (isInside(place, item) && (await lstat(place).catch(() => null))) throw new Error(isProtected(folder));
  }
  return absolute;
}

function readablePath(path: unknown): string {
  if (typeof path !== 'string' || path === '') throw new Error('Invalid path: empty or non-string');
  if (path.includes('\0')) throw new Error('Invalid path: contains null byte');
  if (path.includes('\\')) throw new Error('Invalid path: backslashes not allowed');
  return resolve(path);
}

function refuseOutside(path: string, home: string): void {
  if (!isInside(path, home)) throw new Error('Access denied: path is outside home directory');
  const folder = PROTECTED.find((one) => isInside(path, join(home, one)));
  if (folder) throw new Error(isProtected(folder));
}

function isProtected(folder: string): string {
  return `Access denied: ${folder} is a protected directory`;
}

/** Is the path this folder, or below it? */
function isInside(path: string, folder: string): boolean {
  return `${sameCase(path)}/`.startsWith(`${sameCase(folder).replace(/\/$/, '')}/`);
}

function sameCase(path: string): string {
  return IGNORES_CASE ? path.toLowerCase() : path;
}

/** Where a path really lies, as far as it exists. A link to nothing leads nowhere that could be checked. */
async function realPathOf(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    if (codeOf(error) !== 'ENOENT') throw error;
    if (await lstat(path).catch(() => null)) throw new Error('Access denied: this link leads nowhere');
    return join(await realPathOf(dirname(path)), basename(path));
  }
}
