// A model writes "await" in functions that aren't async, and the whole script is lost. Those functions become async.
import { parse } from 'acorn';
import { JS_SCRIPT_TYPES, scriptBlocks } from '../checks/inline-scripts.ts';
import { childNodes, type SyntaxNode } from '../checks/syntax-walk.ts';
import { applySplices } from '../source/tag-splices.ts';

export interface StrayAwaitScan {
  /** The script with "void " in place of each stray word: as long as before, and it parses. */
  masked: string;
  at: number[];
}

const MAX_AWAITS = 40;
const WORD = 'await';

export function asyncifyStrayAwaits(html: string): string {
  const splices = scriptBlocks(html).flatMap(({ hasSource, type, body, bodyStart }) => {
    if (hasSource || !JS_SCRIPT_TYPES.has(type) || !body.trim()) return [];
    const repaired = asyncifyScript(body, type === 'module');
    return repaired === null ? [] : { start: bodyStart, end: bodyStart + body.length, text: repaired };
  });
  return applySplices(html, splices);
}

/** Null when there is nothing to repair, or no way to. */
export function asyncifyScript(script: string, isModule: boolean): string | null {
  const scan = strayAwaits(script, isModule);
  if (!scan) return null;
  const starts = new Set<number>();
  for (const at of scan.at) {
    const start = asyncPlace(scan.masked, at, isModule);
    if (start === null) return null;
    starts.add(start);
  }
  const repaired = applySplices(
    script,
    [...starts].map((start) => ({ start, end: start, text: 'async ' })),
  );
  return parseFailure(repaired, isModule) ? null : repaired;
}

export function strayAwaits(script: string, isModule: boolean): StrayAwaitScan | null {
  let masked = script;
  const at: number[] = [];
  for (let attempt = 0; attempt <= MAX_AWAITS; attempt++) {
    const failure = parseFailure(masked, isModule);
    if (!failure) return at.length > 0 ? { masked, at } : null;
    const place = strayWord(masked, failure.pos);
    if (place === -1) return null;
    masked = `${masked.slice(0, place)}void ${masked.slice(place + WORD.length)}`;
    at.push(place);
  }
  return null;
}

/** Visits each node with the one above it, depth first. */
export function walk(tree: SyntaxNode, visit: (node: SyntaxNode, parent: SyntaxNode | null) => void): void {
  const waiting: [SyntaxNode, SyntaxNode | null][] = [[tree, null]];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    visit(...next);
    for (const child of childNodes(next[0]).reverse()) waiting.push([child, next[0]]);
  }
}

function parseFailure(script: string, isModule: boolean): { pos: number } | null {
  try {
    parse(script, { ecmaVersion: 'latest', sourceType: isModule ? 'module' : 'script' });
    return null;
  } catch (error) {
    return { pos: Number((error as { pos?: number }).pos ?? Number.NaN) };
  }
}

/** The parser stumbles at the word itself, or at what follows it. */
function strayWord(script: string, at: number): number {
  if (!Number.isFinite(at)) return -1;
  if (/^await(?![\w$])/.test(script.slice(at, at + WORD.length + 1))) return at;
  const before = /(?<![\w$.])await\s+$/.exec(script.slice(0, at));
  return before ? before.index : -1;
}

/** Where "async" belongs for the innermost function around the place; null when there is none that can have it. */
function asyncPlace(masked: string, at: number, isModule: boolean): number | null {
  let found: { node: SyntaxNode; parent: SyntaxNode | null } | null = null;
  const tree = parse(masked, { ecmaVersion: 'latest', sourceType: isModule ? 'module' : 'script' });
  walk(tree, (node, parent) => {
    const body = (node as { body?: SyntaxNode }).body;
    if (/Function/.test(node.type) && body && body.start <= at && at < body.end) found = { node, parent };
  });
  if (!found) return null;
  const { node, parent } = found as { node: SyntaxNode; parent: SyntaxNode | null };
  const isMethod =
    parent?.type === 'MethodDefinition' ||
    (parent?.type === 'Property' && (parent.method || parent.kind !== 'init'));
  if (!isMethod) return node.start;
  const { kind, start } = parent as { kind: string; start: number };
  if (kind !== 'method' && kind !== 'init') return null;
  return start + (/^static\s+/.exec(masked.slice(start))?.[0].length ?? 0);
}
