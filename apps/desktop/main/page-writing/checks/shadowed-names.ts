// Names that a script gives to a function and to a variable at once: the later assignment takes the function away.
import type { AnyNode } from 'acorn';
import { scriptBlocks } from './inline-scripts.ts';
import { scriptTree } from './script-syntax.ts';
import { childNodes } from './syntax-walk.ts';

export interface ShadowClash {
  name: string;
  /** The variable takes an element of the page. */
  assignsElement: boolean;
}

/**
 * What one function, or the top level, declares. The boolean tells whether some declaration of
 * that variable takes an element.
 */
interface Scope {
  functions: Set<string>;
  variables: Map<string, boolean>;
}

const LOOKUPS = new Set(['getElementById', 'querySelector', 'querySelectorAll', 'getElementsByClassName']);
const FUNCTIONS = new Set(['FunctionDeclaration', 'FunctionExpression', 'ArrowFunctionExpression']);

/**
 * Each block is scanned with scopes of its own, so a function in one and a variable in another
 * don't clash.
 */
export function findShadowedFunctions(html: string): ShadowClash[] {
  const scripts = scriptBlocks(html).filter(({ hasSource }) => !hasSource);
  return oncePerName(scripts.flatMap(({ body }) => scan(body)));
}

export function scan(script: string): ShadowClash[] {
  const tree = scriptTree(script);
  const clashes: ShadowClash[] = [];

  // Compares only after all children are read, so it doesn't matter which of the two is declared
  // first.
  function within(node: AnyNode, scope: Scope): void {
    for (const child of childNodes(node)) read(child, scope);
    for (const [name, assignsElement] of scope.variables)
      if (scope.functions.has(name)) clashes.push({ name, assignsElement });
  }

  function read(node: AnyNode, scope: Scope): void {
    // The name belongs to the scope around the function, so it is added before the body gets its
    // own.
    if (node.type === 'FunctionDeclaration' && node.id) scope.functions.add(node.id.name);
    if (node.type === 'VariableDeclarator' && node.id.type === 'Identifier') {
      const { name } = node.id;
      // Once true it stays true, even if a later declaration of the name takes something else.
      scope.variables.set(name, scope.variables.get(name) || isLookup(node.init));
    }
    // Only functions open a scope; names in a plain block count for the function around it.
    if (FUNCTIONS.has(node.type)) within(node, newScope());
    else for (const child of childNodes(node)) read(child, scope);
  }

  if (tree) within(tree, newScope());
  return oncePerName(clashes);
}

function newScope(): Scope {
  return { functions: new Set(), variables: new Map() };
}

function isLookup(value: AnyNode | null | undefined): boolean {
  if (value?.type !== 'CallExpression' || value.callee.type !== 'MemberExpression') return false;
  const { property } = value.callee;
  return property.type === 'Identifier' && LOOKUPS.has(property.name);
}

/** In the order of their first clash; one that takes an element tells more. */
function oncePerName(clashes: ShadowClash[]): ShadowClash[] {
  const kept = new Map<string, ShadowClash>();
  for (const clash of clashes) {
    const before = kept.get(clash.name);
    // Setting a key again keeps its place in the Map, so a clash that is replaced by a more
    // telling one doesn't move.
    if (!before || (clash.assignsElement && !before.assignsElement)) kept.set(clash.name, clash);
  }
  return [...kept.values()];
}
