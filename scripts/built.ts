// What lies in the folder of the builds: the program as people get it, or what `npm run dev` keeps up to date for its
// own windows. The second is never taken for the first.
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DIST } from './folders.ts';

const BUILT = join(DIST, '.built');
/** Holds the number of the process that watches. */
const WATCHED = join(DIST, '.watched');

/** When the program was built whole, in milliseconds since 1970; 0 when it isn't there. */
export function builtAt(): number {
  return statSync(BUILT, { throwIfNoEntry: false })?.mtimeMs ?? 0;
}

export function noteBuilt(): void {
  rmSync(WATCHED, { force: true });
  writeFileSync(BUILT, new Date().toISOString());
}

/** Until this process ends. */
export function noteWatched(): void {
  mkdirSync(DIST, { recursive: true });
  rmSync(BUILT, { force: true });
  writeFileSync(WATCHED, String(process.pid));
  process.on('exit', () => rmSync(WATCHED, { force: true }));
}

export function isWatched(): boolean {
  try {
    process.kill(Number(readFileSync(WATCHED, 'utf8')), 0);
    return true;
  } catch {
    return false;
  }
}
