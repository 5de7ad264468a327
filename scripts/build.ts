// Builds what the desktop program serves: the application shell, the page runtime and the pages' own styles.
//   node scripts/build.ts               builds everything
//   node scripts/build.ts --if-changed  only when a source is newer than the last build
import { type Dirent, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { builtAt, isWatched, noteBuilt } from './built.ts';
import { ROOT } from './folders.ts';

const SOURCES = ['shared', 'apps/desktop/app', 'apps/desktop/page-runtime', 'apps/desktop/bridges', 'scripts'];

// Over what is being watched, nothing is built: `npm run dev` has it up to date.
if (!process.argv.includes('--if-changed') || (!isWatched() && sourcesChangedSince(builtAt()))) {
  console.log('Building Lumivex …');
  // Loaded only when there is something to build: most starts find everything in place.
  const [{ build }, { BUILDS }] = await Promise.all([import('vite'), import('./builds.ts')]);
  for (const config of BUILDS) await build({ ...config, configFile: false, logLevel: 'warn' });
  noteBuilt();
}

function sourcesChangedSince(built: number): boolean {
  if (built === 0 || timeOf(join(ROOT, 'package-lock.json')) > built) return true;
  return SOURCES.some((folder) =>
    readdirSync(join(ROOT, folder), { recursive: true, withFileTypes: true }).some(
      (entry) => isSource(entry) && timeOf(join(entry.parentPath, entry.name)) > built,
    ),
  );
}

function isSource(entry: Dirent): boolean {
  return entry.isFile() && !/\.(test|bench)\.|\.tsbuildinfo$/.test(entry.name);
}

function timeOf(path: string): number {
  return statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
}
