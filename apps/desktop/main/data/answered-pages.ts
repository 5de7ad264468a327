// Which pages of a listing have answers, and how many are new.
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { listedTimes } from './answer-times.ts';
import type { LocalDatasets } from './local-datasets.ts';

const WEEK_MS = 7 * 24 * 60 * 60 * 1000;

/**
 * Counts the answers of each page among these items, and below them, but for those that somebody has tried a form with. Whoever may not
 * read them isn't told of any.
 */
export async function markAnswered(
  store: LocalStore,
  datasets: Pick<LocalDatasets, 'withTimes'>,
  nodes: readonly TreeNode[],
): Promise<void> {
  // Files are listed also when what they have collected can't be read.
  const collected = await datasets.withTimes().catch(() => []);
  const timesOf = Map.groupBy(
    collected.filter(({ realTimes }) => realTimes.length > 0),
    ({ page }) => page,
  );
  const weekAgo = store.now() - WEEK_MS;
  const mark = (list: readonly TreeNode[]): void => {
    for (const node of list) {
      if (node.children) mark(node.children);
      const found = node.type === 'file' && timesOf.get(store.relOf(node.path));
      if (!found || node.permissions?.responses === false) continue;
      const { realTimes } = listedTimes(found);
      node.responseCount = realTimes.length;
      node.responsesThisWeek = realTimes.filter((at) => at > weekAgo).length;
    }
  };
  if (timesOf.size > 0) mark(nodes);
}
