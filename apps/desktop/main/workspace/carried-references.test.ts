// What pages show in another workspace, and under another address of their own.
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { carryReferences, followNewAddress } from './carried-references.ts';
import { followedReferences, keepReferencesInCopy } from './followed-references.ts';
import { LocalStore } from './local-store.ts';

const RAW = '/api/v1/media/raw';
/**
 * Holds one folder for each workspace, named by its slug, so paths in these tests begin with the
 * slug.
 */
let root: string;

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-carried-'));
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

/**
 * Each call makes a new store on the same folder. Belongings added to one aren't known to another,
 * so a test that needs them keeps its store.
 */
function storeOf(slug: string): LocalStore {
  return new LocalStore(join(root, slug), { rules: { slug, shownDotNames: [] }, moveToTrash: async () => {} });
}

/**
 * Writes past the store, and makes the folders on the way. Without a text the file holds its own
 * path, which is enough where a picture only has to exist.
 */
function put(path: string, text = path): void {
  mkdirSync(dirname(join(root, path)), { recursive: true });
  writeFileSync(join(root, path), text);
}

/**
 * The address of the first picture exactly as the page has it, with its escapes and its query;
 * undefined if there is none.
 */
const shown = (path: string) => /src="(.*?)"/.exec(readFileSync(join(root, path), 'utf8'))?.[1];

// A relative address stays if it leads to something in the new workspace, as '../Both/flag.png'
// does. '../Brand/logo.png' leads only to harbour's file, so it gets the whole address there. What
// exists in neither is left as it was.
test.each([
  ['its own picture', `${RAW}/harbour/Fair/media/sea%201.png?w=2`, `${RAW}/ada/Market/media/sea%201.png?w=2`],
  ['the same from the page', 'media/sea%201.png', 'media/sea%201.png'],
  ['one that stayed behind', '../Brand/logo.png', `${RAW}/harbour/Brand/logo.png`],
  ['the same by its whole address', `${RAW}/harbour/Brand/logo.png`, `${RAW}/harbour/Brand/logo.png`],
  ['one that is here, too', '../Both/flag.png', '../Both/flag.png'],
  ['nothing', 'media/gone.png', 'media/gone.png'],
])('a page in another workspace shows %s', async (_what, before, after) => {
  for (const path of ['harbour/Brand/logo.png', 'harbour/Both/flag.png', 'ada/Both/flag.png']) put(path);
  // The page and its picture are put on both sides by hand, as after a move between workspaces
  // that is already done. `carryReferences` then has only the addresses to change.
  for (const folder of ['harbour/Fair', 'ada/Market']) {
    put(`${folder}/media/sea 1.png`);
    put(`${folder}/index.html`, `<img src="${before}">`);
  }
  const [from, to] = [storeOf('harbour'), storeOf('ada')];
  await carryReferences({ store: from, rel: 'Fair' }, { store: to, rel: 'Market' });
  expect(shown('ada/Market/index.html')).toBe(after);
});

test('pages show their pictures when their workspace has another address', async () => {
  put('studio/Fair/sea.png');
  put('studio/Fair/a.html', `<img src="${RAW}/harbour/Fair/sea.png">`);
  put('studio/b.html', `<img src="${RAW}/harbour/Fair/gone.png">`);
  const written: string[] = [];
  await followNewAddress(storeOf('studio'), 'harbour', (rel) => written.push(rel));
  // The first picture exists in studio, so its address changes. The other doesn't, so its page
  // keeps the old address and isn't reported as written.
  expect([shown('studio/Fair/a.html'), shown('studio/b.html'), written]).toEqual([
    `${RAW}/studio/Fair/sea.png`,
    `${RAW}/harbour/Fair/gone.png`,
    ['Fair/a.html'],
  ]);
});

test('pages of a service show their pictures when their folder is renamed, too', async () => {
  put('harbour/Fair/media/sea.png');
  put('harbour/Fair/a.html', `<img src="${RAW}/harbour/Fair/media/sea.png">`);
  const store = storeOf('harbour');
  // The rename reaches the pages' text only through this belonging.
  store.belongings.add(followedReferences(store));
  await store.rename('Fair', 'Market');
  expect(shown('harbour/Market/a.html')).toBe(`${RAW}/harbour/Market/media/sea.png`);
});

// The copy lies two folders deeper, so '../Brand' has to climb two more: '../../../Brand'. The
// last row needs no change, since the picture was copied along with the page.
test.each([
  ['what lies around its folder', '../Brand/logo.png', '../../../Brand/logo.png'],
  ['its own picture', `${RAW}/ws/Fair/media/sea.png`, `${RAW}/ws/Old/2026/Fair/media/sea.png`],
  ['the same from the page', 'media/sea.png', 'media/sea.png'],
])('a copy of a folder shows %s', async (_what, before, after) => {
  put('ws/Brand/logo.png');
  put('ws/Fair/media/sea.png');
  put('ws/Fair/index.html', `<img src="${before}">`);
  const store = storeOf('ws');
  await store.copy('Fair', 'Old/2026/Fair');
  await keepReferencesInCopy(store, 'Fair', 'Old/2026/Fair');
  // The original is compared as well, because it must not be written.
  expect([shown('ws/Fair/index.html'), shown('ws/Old/2026/Fair/index.html')]).toEqual([before, after]);
});

test('a copy that gets another name, and goes elsewhere, while its pages are written shows what its original shows', async () => {
  put('ws/Brand/logo.png');
  put('ws/Fair/media/sea.png');
  const pages = ['a', 'b', 'c'].map((name) => `${name}.html`);
  for (const page of pages)
    put(`ws/Fair/${page}`, `<img src="../Brand/logo.png"><img src="${RAW}/ws/Fair/media/sea.png">`);
  const store = storeOf('ws');
  store.belongings.add(followedReferences(store));
  await store.createFolder('', 'Old');
  await store.copy('Fair', 'Old/Fair');
  // Kept before it is replaced, and called with `apply` below, since a method taken off its store
  // has lost its `this`.
  const { write } = store;
  let moved: Promise<unknown> | undefined;
  store.write = async (...asked) => {
    // Only the first write starts the move. Each write goes on once the folder is at Market, so it
    // still names a path in 'Old/Fair' that is already gone.
    moved ??= store.relocate('Old/Fair', 'Market');
    if (!(await store.exists('Market'))) await expect.poll(() => store.exists('Market')).toBe(true);
    return write.apply(store, asked);
  };
  await keepReferencesInCopy(store, 'Fair', 'Old/Fair');
  await moved;
  await store.allWhole();
  const now = pages.map((page) => readFileSync(join(root, 'ws/Market', page), 'utf8'));
  // Equal texts fall together in a set, so one entry means that all three pages came out the same.
  // Market lies at the top as Fair does, so '../Brand/logo.png' is right again without more steps.
  expect(new Set(now)).toEqual(
    new Set([`<img src="../Brand/logo.png"><img src="${RAW}/ws/Market/media/sea.png">`]),
  );
  // A write to the old path that wasn't led on would have made this folder again.
  expect(await store.exists('Old/Fair')).toBe(false);
});
