// A name that no item of a folder has yet: "plan.html", then "plan (2).html" or "plan-2.html", and so on. A folder's name has no
// ending: after "2. Quarter" comes "2. Quarter (2)".
import type { TreeNode } from '#shared/files/tree-node.ts';

/** "paren" for what a person named, "plain" for names that end up in addresses. */
export type UniqueStyle = 'paren' | 'plain';

/** `isTaken` may refuse a candidate by throwing. */
export async function freeName(
  wanted: string,
  style: UniqueStyle,
  now: () => number,
  isTaken: (name: string) => Promise<boolean>,
  kind: TreeNode['type'] = 'file',
): Promise<string> {
  if (!(await isTaken(wanted))) return wanted;
  const dot = kind === 'file' ? wanted.lastIndexOf('.') : -1;
  const [stem, extension] = dot < 0 ? [wanted, ''] : [wanted.slice(0, dot), wanted.slice(dot)];
  for (let n = 2; n < 1000; n++) {
    const candidate = stem + (style === 'paren' ? ` (${n})` : `-${n}`) + extension;
    if (!(await isTaken(candidate))) return candidate;
  }
  return `${stem}-${now()}${extension}`;
}
