// A build's page in which somebody else writes before it is finished.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { PageBeingWritten } from './page-being-written.ts';

/**
 * Lacks the meta tag of `PAGE`, so it is no beginning of it even without the banner. It counts as
 * the build's own only because `begin` finds it in the file.
 */
const STARTED =
  '<!doctype html><html><head><title>Fair</title></head><body><div data-ai-streaming-banner hidden></div></body></html>';
const PAGE =
  '<!doctype html><html><head><meta charset="utf-8"><title>Fair</title></head><body><main><h1>The fair</h1>' +
  '<p>It begins in May.</p><ul><li>Stalls</li><li>Music</li></ul></main></body></html>';
/** As the build's window saves it on the way. */
const HALF = PAGE.slice(0, PAGE.indexOf('<li>Music')).replace(
  '<body>',
  '<body><div data-ai-streaming-banner hidden></div>',
);

let root: string;
let store: LocalStore;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-being-written-'));
  store = new LocalStore(root, { moveToTrash: async () => {} });
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

/** What the finished page is like after these saves on the way. */
async function built(start: string, ...saves: string[]): Promise<string> {
  await store.write('a.html', start);
  const page = await PageBeingWritten.begin(store, () => 'a.html', PAGE);
  for (const text of saves) {
    await store.write('a.html', text, (await store.revision('a.html'))!);
    // A save that is a beginning of `PAGE` becomes the new base for the merge. Any other text
    // leaves the base as it was, and `finish` treats it as somebody else's.
    await page.look();
  }
  await page.finish();
  return store.read('a.html');
}

test('what others write in a page while it is made stands in the finished one', async () => {
  expect(await built(STARTED)).toBe(PAGE);
  // Without its banner, `HALF` is the start of `PAGE` up to the first list item, so nothing has to
  // be merged.
  expect(await built(STARTED, HALF)).toBe(PAGE);
  const early = await built(STARTED, STARTED.replace('</body>', '<p>Ask Ben</p></body>'));
  expect(early).toBe(PAGE.replace('</body>', '<p>Ask Ben</p></body>'));
  // A frame writes the ends of all elements.
  const late = await built(
    STARTED,
    HALF,
    `${HALF.replace('in May', 'in early May')}</ul></main></body></html>`,
  );
  // The base is `HALF` with its open elements closed, which are the same ends that the late save
  // carries. What remains as a difference is the word “early”.
  expect(late).toBe(PAGE.replace('in May', 'in early May'));
});

test('where both can’t stand, the page is finished, and what was there is one of its versions', async () => {
  // These ends belong to no open element. The expected result is the plain page, without the
  // paragraph that was added.
  const damaged = STARTED.replace('</body>', '</div></p></body>');
  expect(await built(damaged, damaged.replace('</body>', '<p>Ask Ben</p></body>'))).toBe(PAGE);
  // The replaced text must have been kept as a version, or the added paragraph would be lost for
  // good.
  const newest = (await store.versions.times('a.html')).at(-1)!;
  expect(Buffer.from(await store.versions.read('a.html', newest)).toString()).toContain('Ask Ben');
});

test('a page that gets another name at the last moment is finished there, and is there once', async () => {
  await store.write('a.html', STARTED);
  const page = await PageBeingWritten.begin(store, store.following('a.html'), PAGE);
  // Not awaited, so that the rename falls between the reading and the writing. `finish` then has
  // to ask again where the page lies and start another round.
  const finished = page.finish();
  await store.rename('a.html', 'b.html');
  await finished;
  expect(await store.read('b.html')).toBe(PAGE);
  // Writing to the old path would have left a second copy here.
  expect(await store.exists('a.html')).toBe(false);
});
