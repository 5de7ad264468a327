// Compares a tree that was read again with the one on screen. Whatever is alike stays the same object, so that only
// what has changed is worked out and drawn anew. A folder that there was no room for this time is as it was read last.
import type { TreeNode } from '#shared/files/tree-node.ts';

/** The list as it is now; the very list from before when nothing in it has changed. */
export function keptNodes<Node extends { path?: string; name: string }>(
  before: readonly Node[],
  now: readonly Node[],
): readonly Node[] {
  let byPath: Map<string, Node> | null = null;
  const find = (node: Node, place: number): Node | undefined => {
    if (before[place] && keyOf(before[place]) === keyOf(node)) return before[place];
    byPath ??= new Map(before.map((old) => [keyOf(old), old]));
    return byPath.get(keyOf(node));
  };
  let isSame = before.length === now.length;
  const nodes = now.map((node, place) => {
    const old = find(node, place);
    const kept = old ? keptNode(old, node) : node;
    if (kept !== before[place]) isSame = false;
    return kept;
  });
  return isSame ? before : nodes;
}

function keptNode<Node extends object>(old: Node, now: Node): Node {
  let merged = now;
  let isSame = true;
  const fields = Object.keys(now) as (keyof Node)[];
  for (const field in old) if (!(field in now)) fields.push(field);
  for (const field of fields) {
    const [was, is] = [old[field], now[field]];
    if (Object.is(was, is)) continue;
    const isLeftOut = field === 'children' && is === undefined && 'type' in now && now.type === 'folder';
    const value = isNodes(was) && isNodes(is) ? keptNodes(was, is) : isLeftOut || alike(was, is) ? was : is;
    if (value !== was) isSame = false;
    if (value !== is) {
      if (merged === now) merged = { ...now };
      merged[field] = value as Node[keyof Node];
    }
  }
  return isSame ? old : merged;
}

function keyOf({ path, name }: { path?: string; name: string }): string {
  return path || name;
}

function isNodes(value: unknown): value is readonly TreeNode[] {
  return Array.isArray(value) && (value.length === 0 || typeof value[0]?.name === 'string');
}

/** For the small records in a node: its owner, its permissions. */
function alike(a: unknown, b: unknown): boolean {
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return a === b;
  const fields = Object.keys(a);
  const [was, is] = [a, b] as Record<string, unknown>[];
  return fields.length === Object.keys(b).length && fields.every((field) => alike(was![field], is![field]));
}
