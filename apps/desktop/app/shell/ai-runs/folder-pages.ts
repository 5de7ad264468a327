// The pages that a folder holds, for a run that is about to work in it.
import { isHtmlName, isSystemPath } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';

/** Their paths below the folder, its own pages first. "missing": there is no such folder. Null: it can't be read. */
export async function pagesUnder(folderPath: string): Promise<string[] | 'missing' | null> {
  const answer = await window.veskarune.importFolder(folderPath).catch(() => null);
  if (!answer?.success) return answer?.status === 404 ? 'missing' : null;
  return namesIn(answer.tree ?? [], '').filter((name) => !isSystemPath(`${folderPath}/${name}`));
}

function namesIn(nodes: readonly TreeNode[], above: string): string[] {
  const own = nodes.filter(({ type, name }) => type === 'file' && isHtmlName(name));
  const below = nodes.flatMap(({ name, children = [] }) => namesIn(children, `${above}${name}/`));
  return [...own.map(({ name }) => above + name), ...below];
}
