// The trash of Linux desktops: a folder with the files and one with a note about each, where it came from and when.
// Files on another disk go to a trash folder at the top of that disk, since a move can't cross disks.
import { lstatSync, mkdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, dirname, join, relative, resolve } from 'node:path';

export function moveToTrash(path: string, env: NodeJS.ProcessEnv = process.env): void {
  const from = resolve(path);
  const { dev } = lstatSync(from);
  const home = join(env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'Trash');
  mkdirSync(home, { recursive: true, mode: 0o700 });
  if (statSync(home).dev === dev) {
    moveInto(home, from, from);
  } else {
    const top = topOfDisk(from, dev);
    moveInto(trashOfDisk(top), from, relative(top, from));
  }
}

/**
 * Others may write at the top of a shared disk, too. Fails where somebody else has put a folder or a link in the trash's place: they
 * would read what is deleted.
 */
export function trashOfDisk(top: string, user = process.getuid?.() ?? 0): string {
  const trash = join(top, `.Trash-${user}`);
  for (const folder of [trash, join(trash, 'files'), join(trash, 'info')]) {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const facts = lstatSync(folder);
    // On a disk that keeps no owners, all can be the administrator's.
    if (!facts.isDirectory() || (facts.uid !== user && facts.uid !== 0))
      throw new Error(`The trash of this disk belongs to somebody else: ${folder}`);
  }
  return trash;
}

function moveInto(trash: string, from: string, noted: string): void {
  for (const folder of ['files', 'info']) mkdirSync(join(trash, folder), { recursive: true, mode: 0o700 });
  const now = new Date();
  const date = new Date(now.getTime() - now.getTimezoneOffset() * 60_000).toISOString().slice(0, 19);
  const note = `[Trash Info]\nPath=${noted.split('/').map(encodeURIComponent).join('/')}\nDeletionDate=${date}\n`;
  // A disk takes names of 255 bytes, and the note's is longer than the file's. It says what that was called.
  let base = basename(from);
  while (Buffer.byteLength(base) > 230) base = [...base].slice(0, -1).join('');
  for (let count = 1; ; count++) {
    const name = count === 1 ? base : `${base}.${count}`;
    const info = join(trash, 'info', `${name}.trashinfo`);
    try {
      writeFileSync(info, note, { flag: 'wx', mode: 0o600 });
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'EEXIST') continue;
      throw error;
    }
    try {
      renameSync(from, join(trash, 'files', name));
      return;
    } catch (error) {
      rmSync(info, { force: true });
      throw error;
    }
  }
}

function topOfDisk(path: string, dev: number): string {
  let top = dirname(path);
  while (dirname(top) !== top && statSync(dirname(top)).dev === dev) top = dirname(top);
  return top;
}
