// A copy of a page asks other people, or the same ones again: what its forms and quizzes collect is its own.
import { LX_DATASET_ID_ATTR, LX_WRITE_KEY_ID_ATTR } from '#shared/documents/form-markup.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { MAX_DEPTH } from '#shared/files/local-key.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { DatasetEntry, WriteKeyEntry } from '#shared/responses/page-forms.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { allKeys, type DatasetRegistry, WRITE_KEY } from './dataset-registry.ts';
import type { LocalDatasets } from './local-datasets.ts';
import { newId, newKey } from './names.ts';

/** `rel` is a copied page, or a folder with copied pages; `from` belongs to the workspace that they were copied from. */
export async function separateCopiedForms(
  store: LocalStore,
  datasets: LocalDatasets,
  rel: string,
  from = datasets,
): Promise<void> {
  if (!(await from.entries()).length) return;
  const item = await store.stat(rel);
  const pages = item?.type === 'folder' ? pagesIn(await store.list(rel, MAX_DEPTH), store) : [rel];
  for (const page of pages.filter(isHtmlName)) {
    const { text, revision } = await store.readWithRevision(page);
    const own = await datasets.ownForms(text, page, from);
    if (own !== text) await store.write(page, own, revision);
  }
}

export type ForeignForm = [writeKey: string, entry: WriteKeyEntry, dataset: DatasetEntry];

/** The forms in a page's text that write into datasets of other pages than `own`, or of any page. */
export function foreignForms(registry: DatasetRegistry, html: string, own?: string): ForeignForm[] {
  // Where a page that came has a key of another one, that page's own form was copied.
  return [...new Map(allKeys(registry))].flatMap(([key, entry]): ForeignForm[] => {
    const dataset = registry.datasets.get(entry.datasetId);
    const isForeign = dataset && dataset.page !== own && WRITE_KEY.test(key) && html.includes(key);
    return isForeign ? [[key, entry, dataset]] : [];
  });
}

/** Answers the page with a new key for each of these forms, and makes the datasets behind them. */
export function withOwnForms(
  { datasets, keys }: DatasetRegistry,
  foreign: readonly ForeignForm[],
  { html, page, now }: { html: string; page: string; now: number },
): string {
  const made = new Map<string, string>();
  let own = html;
  for (const [key, { id, datasetId, fields }, { names, ...copied }] of foreign) {
    const dataset = made.get(datasetId) ?? newId('lds_');
    made.set(datasetId, dataset);
    datasets.set(dataset, { ...copied, page, createdAt: now });
    const [ownKey, ownId] = [newKey(), newId('lwk_')];
    keys.set(ownKey, { id: ownId, datasetId: dataset, fields });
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
