/*
 * Checks that a copied page collects answers of its own and that the original keeps those it has.
 * The first test calls `withOwnForms` on a bare registry. The others use a real store in a
 * temporary folder: they wire a quiz, move or copy its page, run `separateCopiedForms`, and then
 * count the answers that each page has.
 */
import { mkdtempSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { LocalStore } from '../workspace/local-store.ts';
import { type ForeignForm, separateCopiedForms, withOwnForms } from './copied-forms.ts';
import type { DatasetRegistry } from './dataset-registry.ts';
import { LocalDatasets } from './local-datasets.ts';

// The dataset made for b.html takes over name, contract and fields, but not `past`, and its
// creation time is the given `now`, 2 instead of 1.
test('the copy of a form doesn’t tell what its original asked before', () => {
  const fields = [{ name: 'mail', type: 'string' }] as ForeignForm[1]['fields'];
  const dataset = { name: 'Leaving', page: 'a.html', contract: null, fields, past: ['why'], createdAt: 1 };
  const registry: DatasetRegistry = { datasets: new Map(), keys: new Map() };
  const foreign: ForeignForm[] = [['lk_original', { id: 'lwk_1', datasetId: 'lds_1', fields }, dataset]];
  withOwnForms(registry, foreign, { html: 'lk_original', page: 'b.html', now: 2, renamed: new Map() });
  expect([...registry.datasets.values()]).toEqual([
    { name: 'Leaving', page: 'b.html', contract: null, fields, createdAt: 2 },
  ]);
});

test('a page that was taken out of the workspace and is brought in elsewhere keeps its answers, and its copy has none', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-forms-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(join(folder, 'home'), { moveToTrash: async () => {} });
  const datasets = new LocalDatasets(store);
  const { html } = await datasets.wire('<form data-lx-quiz="Rivers"></form>', 'Test.html');
  await store.write('Test.html', html);
  await datasets.addAnswer(/lk_\w+/.exec(html)![0], { score: 1 });
  const outside = join(folder, 'Test.html');
  // Moved with the file system and not through the store, as another program would do it.
  renameSync(join(folder, 'home/Test.html'), outside);
  const counts: number[] = [];
  for (const place of ['Spring', 'Autumn']) {
    await store.createFolder('', place);
    const [page] = await store.importFrom([outside], place);
    // Null says that the page came from outside and may be the original itself. The first import
    // is, and keeps the one answer; the second brings in the same file again and must start with
    // none.
    await separateCopiedForms(store, datasets, page!, null);
    counts.push((await datasets.forPage(page!)).flatMap(({ rows }) => rows).length);
  }
  expect(counts).toEqual([1, 0]);
});

test('the copy of a page that another program has renamed takes none of its answers', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-forms-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(folder, { moveToTrash: async () => {} });
  const datasets = new LocalDatasets(store);
  const { html } = await datasets.wire('<form data-lx-quiz="Rivers"></form>', 'Test.html');
  await store.write('Test.html', html);
  await datasets.addAnswer(/lk_\w+/.exec(html)![0], { score: 1 });
  // The store isn't told of this, so the registry still has the form under Test.html when the copy
  // is made.
  renameSync(join(folder, 'Test.html'), join(folder, 'Spring.html'));
  await store.copy('Spring.html', 'Autumn.html');
  await separateCopiedForms(store, datasets, 'Autumn.html');
  const rowsOf = async (page: string) => (await datasets.forPage(page)).flatMap(({ rows }) => rows).length;
  expect([await rowsOf('Spring.html'), await rowsOf('Autumn.html')]).toEqual([1, 0]);
});

// Five pages are copied, and the copy is renamed and loses a page while its forms are being
// separated. Each copy that is left must end up with a key of its own, under the new folder name.
test('the quizzes of a copied folder that gets another name right then collect for themselves, also behind a page that has gone', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-forms-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(folder, { moveToTrash: async (path) => rmSync(path, { recursive: true }) });
  const datasets = new LocalDatasets(store);
  store.belongings.add(datasets.belonging);
  const names = ['a', 'b', 'c', 'd', 'e'];
  for (const name of names) {
    const page = `Course/${name}.html`;
    await store.write(page, (await datasets.wire('<form data-lx-quiz="Rivers"></form>', page)).html);
  }
  await store.copy('Course', 'Copy');

  // Replaced only after the pages are written and copied, so that the count starts with the writes
  // of the separation.
  const { write } = store;
  const written: string[] = [];
  store.write = async (...asked) => {
    written.push(asked[0]);
    // This happens just before the second write goes through, so the path it was asked for is
    // already out of date. The separation has to notice that and try again where the page is by
    // then.
    if (written.length === 2) {
      await store.rename('Copy', 'Next year');
      await store.trash('Next year/c.html');
    }
    // Taken off its object, the method has lost its `this`, so the store is handed back to it.
    return write.apply(store, asked);
  };
  await separateCopiedForms(store, datasets, 'Copy');
  // A write to the old path would have brought the folder back.
  expect(await store.exists('Copy')).toBe(false);
  // Page c is left out, as its copy went to the trash.
  for (const name of ['a', 'b', 'd', 'e']) {
    const [of, own] = [`Course/${name}.html`, `Next year/${name}.html`];
    const [key, copyKey] = [await store.read(of), await store.read(own)].map((html) => /lk_\w+/.exec(html)![0]);
    await datasets.addAnswer(copyKey!, { score: 1 });
    // In order: the keys differ, the original has no answer, and the copy has the one sent with
    // its key.
    expect([copyKey === key, await countOf(datasets, of), await countOf(datasets, own)]).toEqual([false, 0, 1]);
  }
});

async function countOf(datasets: LocalDatasets, page: string): Promise<number> {
  return (await datasets.forPage(page)).flatMap(({ rows }) => rows).length;
}
