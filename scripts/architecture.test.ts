// A newcomer finds every room that ARCHITECTURE.md and the READMEs name, and the name of every room there is.
import { existsSync, globSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { expect, test } from 'vitest';
import { ROOT } from './folders.ts';

/** Where the folders named there may lie. */
const PLACES = [
  '',
  'apps/desktop',
  'apps/desktop/app',
  'apps/desktop/main',
  'apps/desktop/page-runtime',
  'apps',
  'shared',
];

/**
 * Read once, as the tests are collected, so that each README becomes a test of its own.
 */
const READMES = globSync('{apps,shared,scripts}/**/README.md', {
  cwd: ROOT,
  exclude: ['**/node_modules', '**/repositories'],
});

test.each(['ARCHITECTURE.md', ...READMES])('every folder and file that %s names is there', (document) => {
  const text = readFileSync(join(ROOT, document), 'utf8');
  const lines = text.split('\n');
  const missing: string[] = [];
  let columns: string[] = [];
  for (const line of lines) {
    // The cut drops the empty texts outside the outer bars; a line that is no table row counts as
    // one cell.
    const cells = line.startsWith('|') ? line.split('|').slice(1, -1) : [line];
    const isHead = cells[0]!.trim() === 'Area';
    if (isHead) columns = cells.map((cell) => /`(.+)\/`/.exec(cell)?.[1] ?? '');
    // A line with another number of cells ends the table, so its columns don't reach into the text
    // below.
    if (cells.length !== columns.length) columns = [];
    for (const [i, cell] of cells.entries()) {
      for (const [, named] of cell.matchAll(/`(?!dist\/)([\w.-]+(?:\/[\w.-]+)*\/?)`/g)) {
        const isPath = columns[i] || /\/|\.(?:ts|tsx|css)$/.test(named!);
        // Below a heading that names a folder, a bare name is looked for inside that folder. The
        // heading itself isn't, or it would be sought within itself.
        const places = columns[i] && !isHead ? PLACES.map((place) => join(place, columns[i]!)) : PLACES;
        if (isPath && !places.some((place) => existsSync(join(ROOT, place, named!)))) missing.push(named!);
      }
    }
  }
  expect(missing).toEqual([]);
});

test('ARCHITECTURE.md leads to every README', () => {
  const text = readFileSync(join(ROOT, 'ARCHITECTURE.md'), 'utf8');
  const links = [...text.matchAll(/\]\(([^)]+\/README\.md)\)/g)].map(([, path]) => path);
  // Both lists keep duplicates, so a README that is linked twice fails as one without a link does.
  expect(links.sort()).toEqual(READMES.map((path) => path.replaceAll('\\', '/')).sort());
});

test('ARCHITECTURE.md names every folder that is an area', () => {
  const text = readFileSync(join(ROOT, 'ARCHITECTURE.md'), 'utf8');
  // A path counts for each of its parts: shared/draw names both shared and draw.
  const named = new Set([...text.matchAll(/`([^`\n]+)`/g)].flatMap(([, path]) => path!.split('/')));
  const rooms = '{shared,apps/service,apps/desktop,apps/desktop/{app,main,page-runtime}}/*/';
  const folders = globSync(rooms, { cwd: ROOT }).map((folder) => folder.replace(/[\\/]$/, ''));
  // A pattern that found nothing would let the next check pass.
  expect(folders.length).toBeGreaterThan(50);
  expect(folders.filter((folder) => !named.has(basename(folder)))).toEqual([]);
});
