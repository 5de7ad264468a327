// Goes through a script's syntax tree.
import type { AnyNode, ObjectExpression } from 'acorn';

export type SyntaxNode = AnyNode;

/** Visits a node and all below it, in the order in which they are written. */
export function walk(node: unknown, visit: (node: SyntaxNode) => void): void {
  if (!isNode(node)) return;
  visit(node);
  for (const child of childNodes(node)) walk(child, visit);
}

export function childNodes(node: SyntaxNode): SyntaxNode[] {
  return Object.entries(node).flatMap(([name, value]) => {
    if (PLACES.has(name)) return [];
    return (Array.isArray(value) ? value : [value]).filter(isNode);
  });
}

const PLACES = new Set(['type', 'parent', 'loc', 'range', 'start', 'end']);

export function isNode(value: unknown): value is SyntaxNode {
  return typeof (value as { type?: unknown } | null)?.type === 'string';
}

/** The keys that an object is written with, and their values. Null when some are only known when it runs. */
export function literalKeys(node: SyntaxNode | undefined): Map<string, SyntaxNode> | null {
  if (node?.type !== 'ObjectExpression') return null;
  const keys = new Map<string, SyntaxNode>();
  for (const property of (node as ObjectExpression).properties) {
    if (property.type !== 'Property' || property.computed) return null;
    const { key } = property;
    if (key.type === 'Identifier') keys.set(key.name, property.value);
    else if (key.type === 'Literal') keys.set(String(key.value), property.value);
    else return null;
  }
  return keys;
}

/** Null when the text isn't written out. */
export function literalString(node: SyntaxNode | undefined): string | null {
  if (node?.type === 'Literal' && typeof node.value === 'string') return node.value;
  if (node?.type === 'TemplateLiteral' && node.expressions.length === 0)
    return node.quasis[0]?.value.cooked ?? null;
  return null;
}
