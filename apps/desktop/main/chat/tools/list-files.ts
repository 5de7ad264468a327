// What lies in a folder, as a model reads it.
import { fileKind } from '#shared/files/file-kind.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { listed } from './corpus.ts';
import { localRel } from './model-paths.ts';

const LIST_FILES_MAX = 50;

export async function listFiles(
  store: LocalStore,
  folder: unknown,
  start: unknown = 0,
): Promise<{ content: string; isError?: true }> {
  // The model may send anything: "abc" and -3 become 0, 7.9 becomes 7, and what is huge stops at
  // 100,000.
  const from = Math.min(100_000, Math.max(0, Math.floor(Number(start)) || 0));
  const rel = localRel(store, folder);
  const item = rel ? await store.stat(rel).catch(() => null) : null;
  // An empty `rel` is the top level and needs no stat; null is a path that can't be used. The two
  // must not be mixed up, so null is compared for outright.
  if (rel === null || (rel && item?.type !== 'folder')) {
    const named = `"${String(folder ?? '').slice(0, 120)}"`;
    return {
      content: `There is no folder ${named} that this person can open. List the top level (no folder) to see what there is.`,
      isError: true,
    };
  }
  const nodes = await listed(store, rel);
  const place = rel ? `"${rel}"` : 'the top level of the workspace';
  if (nodes.length === 0) return { content: `Nothing is in ${place} yet.` };
  const pathOf = ({ path }: TreeNode) => store.relOf(path);
  // Folders by name, then files with the newest first. `start` counts through both as one list, so
  // the order has to be the same from call to call for the pages to join up.
  const folders = nodes
    .filter(({ type }) => type === 'folder')
    .sort((a, b) => a.name.localeCompare(b.name))
    .map((node) => `- ${pathOf(node)}/ — folder`);
  const files = nodes
    .filter(({ type }) => type === 'file')
    .sort((a, b) => timeOf(b) - timeOf(a))
    .map((node) => {
      // A time of 0 means unknown, and then no day is given. The day is that of UTC, which can
      // differ from the person's own.
      const changed = timeOf(node);
      const day = changed ? `, changed ${new Date(changed).toISOString().slice(0, 10)}` : '';
      return `- ${pathOf(node)} — ${fileKind(node.name)}${day}`;
    });
  const lines = [...folders, ...files];
  const shown = lines.slice(from, from + LIST_FILES_MAX);
  if (shown.length === 0) {
    const begun = place[0]!.toUpperCase() + place.slice(1);
    return { content: `${begun} has ${lines.length} items; there is nothing from ${from} on.` };
  }
  // Of 120 items with start 50, items 51 to 100 are shown, `next` is 100 and `more` is 20. `start`
  // counts from 0, while the heading counts from 1.
  const next = from + shown.length;
  const more = lines.length - next;
  return {
    content: [
      `In ${place} — ${lines.length} items${from ? `, from ${from + 1}` : ''} (paths are inside the workspace):`,
      ...shown,
      ...(more > 0 ? [`…${more} more: list again with start ${next}.`] : []),
    ].join('\n'),
  };
}

/**
 * Missing and unreadable times give 0, which puts those files last and keeps NaN out of the sort.
 */
function timeOf({ updatedAt }: TreeNode): number {
  return updatedAt ? new Date(updatedAt).getTime() || 0 : 0;
}
