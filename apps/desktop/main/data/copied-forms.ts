// A copy of a page asks other people, or the same ones again: what its forms and quizzes collect is its own.
import { LX_DATASET_ID_ATTR, LX_WRITE_KEY_ID_ATTR } from '#shared/documents/form-markup.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { MAX_DEPTH } from '#shared/files/local-key.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { allKeys, type DatasetRegistry, WRITE_KEY } from './dataset-registry.ts';
import type { LocalDatasets } from './local-datasets.ts';
import { newId, newKey } from './names.ts';

/** `rel` is a copied page, or a folder with copied pages. */
export async function separateCopiedForms(
  store: LocalStore,
  datasets: LocalDatasets,
  rel: string,
): Promise<void> {
  if (!(await datasets.entries()).length) return;
  const item = await store.stat(rel);
  const pages = item?.type === 'folder' ? pagesIn(await store.list(rel, MAX_DEPTH), store) : [rel];
  for (const page of pages.filter(isHtmlName)) {
    const { text, revision } = await store.readWithRevision(page);
    const own = await datasets.ownForms(text, page);
    if (own !== text) await store.write(page, own, revision);
  }
}

/** Whether the page writes into datasets of another one. */
export function hasForeignForms(registry: DatasetRegistry, html: string, page: string): boolean {
  return foreignKeys(registry, html, page).length > 0;
}

/** Answers the page with a new key for each that belongs to another page, and makes the datasets behind them. */
export function withOwnForms(registry: DatasetRegistry, html: string, page: string, now: number): string {
  const { datasets, keys } = registry;
  const made = new Map<string, string>();
  let own = html;
  for (const [key, { id, datasetId, fields }] of foreignKeys(registry, html, page)) {
    const { names, ...copied } = datasets.get(datasetId)!;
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

function foreignKeys(registry: DatasetRegistry, html: string, page: string) {
  // Where a page that came has a key of another one, that page's own form was copied.
  return [...new Map(allKeys(registry))].filter(([key, { datasetId }]) => {
    const collecting = registry.datasets.get(datasetId)?.page;
    return collecting !== undefined && collecting !== page && WRITE_KEY.test(key) && html.includes(key);
  });
}

function pagesIn(nodes: readonly TreeNode[], store: LocalStore): string[] {
  return nodes.flatMap((node) =>
    node.type === 'folder' ? pagesIn(node.children ?? [], store) : store.relOf(node.path),
  );
}
