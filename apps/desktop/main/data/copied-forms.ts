// A copy of a page asks other people, or the same ones again: what its forms and quizzes collect is its own.
import { LX_DATASET_ID_ATTR, LX_WRITE_KEY_ID_ATTR } from '#shared/documents/form-markup.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { MAX_DEPTH } from '#shared/files/local-key.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { DatasetEntry, WriteKeyEntry } from '#shared/responses/page-forms.ts';
import { codeOf } from '../files/atomic-write.ts';
import { forgetVersions } from '../private-share/followed-writers.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { RevisionConflict } from '../workspace/write-fence.ts';
import { allKeys, type DatasetRegistry, WRITE_KEY } from './dataset-registry.ts';
import type { LocalDatasets } from './local-datasets.ts';
import { newId, newKey } from './names.ts';

/**
 * `rel` is a copied page, or a folder with copied pages; `from` belongs to the workspace that they were copied from. Null is for what was
 * brought in from outside: that may be no copy, but the page itself. `renamed` hears which key has taken whose place. They may get other
 * names meanwhile, or go.
 */
export async function separateCopiedForms(
  store: LocalStore,
  datasets: LocalDatasets,
  rel: string,
  from: LocalDatasets | null = datasets,
  renamed = new Map<string, string>(),
): Promise<void> {
  const itemNow = store.following(rel);
  if (!(await (from ?? datasets).entries()).length) return;
  const pages = await pagesOf(store, itemNow);
  for (const page of pages)
    await change(store, page, (text, at) =>
      datasets.ownForms(text, at, from, renamed, text.replace(SHOWS, '')),
    );
  // One that shows the answers to a form that was copied with it shows those to the copy.
  for (const page of renamed.size ? pages : [])
    await change(store, page, (text) =>
      text.replace(SHOWS, (shows, key: string) => shows.replace(key, renamed.get(key) ?? key)),
    );
  // All else that it shows stays behind in the other workspace.
  for (const page of from && from !== datasets ? pages : [])
    await change(store, page, (text, at) => datasets.ownForms(text, at, from, renamed));
}

/** Where each page of an item is by now. */
async function pagesOf(store: LocalStore, itemNow: () => string): Promise<(() => string)[]> {
  for (;;) {
    const rel = itemNow();
    const item = await store.stat(rel);
    const files = item?.type === 'folder' ? pagesIn(await store.list(rel, MAX_DEPTH, Infinity), store) : [rel];
    if (itemNow() === rel) return files.filter(isHtmlName).map((page) => store.following(page));
  }
}

/** Wherever the page is by then. One that has gone needs nothing any more. */
async function change(
  store: LocalStore,
  pageNow: () => string,
  write: (text: string, page: string) => string | Promise<string>,
): Promise<void> {
  const written = new Map<string, string>();
  for (let tries = 1; ; tries++) {
    const page = pageNow();
    try {
      const { text, revision } = await store.readWithRevision(page);
      const own = written.get(text) ?? (await write(text, page));
      written.set(text, own);
      if (own === text) return;
      await store.write(page, own, revision, { isUpkeep: true });
      // As it was copied, it wrote into the original's answers. Nobody goes back to that.
      await forgetVersions(store, page);
      return;
    } catch (error) {
      const isOther = pageNow() !== page || error instanceof RevisionConflict;
      if (isOther && tries < TRIES) continue;
      if (codeOf(error) === 'ENOENT') return;
      throw error;
    }
  }
}

const TRIES = 5;

/** Where a page reads answers, its own or another one's. */
const SHOWS = /\breadKey["']?\s*:\s*["']([\w-]+)["']/g;

export type ForeignForm = [writeKey: string, entry: WriteKeyEntry, dataset: DatasetEntry];

/**
 * The forms in a page's text that write into datasets of other pages than `own`, or of any page. What a page only shows of another one,
 * its copy shows, too, as long as it stays in the workspace.
 */
export function foreignForms(registry: DatasetRegistry, html: string, own?: string): ForeignForm[] {
  const asking = own === undefined ? html : html.replace(SHOWS, '');
  const keys = allKeys(registry);
  const isOwn = ([, { datasetId }]: (typeof keys)[number]) =>
    own !== undefined && registry.datasets.get(datasetId)?.page === own;
  // Where a page that came has a key of another one, that page's own form was copied. For each of the two, its own counts.
  return [...new Map([...keys, ...keys.filter(isOwn)])].flatMap(([key, entry]): ForeignForm[] => {
    const dataset = registry.datasets.get(entry.datasetId);
    const isForeign = dataset && dataset.page !== own && WRITE_KEY.test(key) && asking.includes(key);
    return isForeign ? [[key, entry, dataset]] : [];
  });
}

/** Answers the page with a new key for each of these forms, and makes the datasets behind them. */
export function withOwnForms(
  { datasets, keys }: DatasetRegistry,
  foreign: readonly ForeignForm[],
  { html, page, now, renamed }: { html: string; page: string; now: number; renamed: Map<string, string> },
): string {
  const made = new Map<string, string>();
  let own = html;
  // What the original asked before is nobody else's to know, and the copy has no answers to it.
  for (const [key, { id, datasetId, fields }, { names, past: _, ...copied }] of foreign) {
    const dataset = made.get(datasetId) ?? newId('lds_');
    made.set(datasetId, dataset);
    datasets.set(dataset, { ...copied, page, createdAt: now });
    const [ownKey, ownId] = [newKey(), newId('lwk_')];
    keys.set(ownKey, { id: ownId, datasetId: dataset, fields });
    renamed.set(key, ownKey);
    own = own
      .replaceAll(key, ownKey)
      .replaceAll(`${LX_DATASET_ID_ATTR}="${names?.id ?? datasetId}"`, `${LX_DATASET_ID_ATTR}="${dataset}"`)
      .replaceAll(`${LX_WRITE_KEY_ID_ATTR}="${id}"`, `${LX_WRITE_KEY_ID_ATTR}="${ownId}"`);
  }
  return own;
}

function pagesIn(nodes: readonly TreeNode[], store: LocalStore): string[] {
  return nodes.flatMap((node) =>
    node.type === 'folder' ? pagesIn(node.children ?? [], store) : store.relOf(node.path),
  );
}
