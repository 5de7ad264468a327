// A browser works out what a pattern like [\p{L}\p{N}] means wherever it reads one, used or not: in all, a sixth of the time that
// the page runtime takes to compile, and more as it starts. Bundled with this, each is made at its first use.
import { type ESTree, type Plugin, parseSync } from 'vite';

export function latePatterns(): Plugin {
  return {
    name: 'late-patterns',
    enforce: 'post',
    transform: {
      filter: { code: NAMES_LETTERS },
      handler: (code) => ({ code: withLatePatterns(code), map: null }),
    },
  };
}

const NAMES_LETTERS = /\\p\{/i;

type Node = ESTree.Node & { start: number; end: number };
interface Edit {
  start: number;
  end: number;
  text: string;
}

/** The same module. Its exported patterns, and those in lists, are made at once as before. */
export function withLatePatterns(code: string): string {
  const edits: Edit[] = [];
  const put = (start: number, end: number, text: string) => edits.push({ start, end, text });
  const named = new Map<string, Node>();
  const program = parseSync('module.js', code).program as Node & ESTree.Program;
  for (const statement of program.body) {
    if (statement.type !== 'VariableDeclaration' || statement.declarations.length !== 1) continue;
    const { id, init } = statement.declarations[0]!;
    if (id.type !== 'Identifier' || !init || !makesPattern(init)) continue;
    named.set(id.name, id as Node);
    put(statement.start, init.start, `var ${id.name}; function late$${id.name}() { return ${id.name} ??= `);
    put(init.end, statement.end, '; }');
  }
  let unnamed = 0;
  const look = (node: Node, above: readonly Node[]) => {
    const parent = above.at(-1);
    if (node.type === 'Identifier') {
      if (!named.has(node.name) || named.get(node.name) === node || !isRead(node, parent!)) return;
      const key = parent!.type === 'Property' && parent!.shorthand ? `${node.name}: ` : '';
      put(node.start, node.end, `${key}late$${node.name}()`);
    } else if (isLiteral(node)) {
      const { pattern, flags } = node.regex;
      const made = `RegExp(${JSON.stringify(pattern)}, "${flags}")`;
      const isOften = above.some(({ type }) => /Function/.test(type));
      const isKept = isOften && (!/[gy]/.test(flags) || isForWholeText(node, parent!));
      put(node.start, node.end, isKept ? `(late$${unnamed++} ??= ${made})` : made);
    }
    for (const child of Object.values(node).flat()) {
      if (typeof child?.type === 'string') look(child, [...above, node]);
    }
  };
  look(program, []);
  let late = code;
  for (const { start, end, text } of edits.sort((a, b) => b.start - a.start)) {
    late = late.slice(0, start) + text + late.slice(end);
  }
  return late + Array.from({ length: unnamed }, (_, at) => `\nvar late$${at};`).join('');
}

function makesPattern(node: ESTree.Node): boolean {
  const isMade =
    node.type === 'NewExpression' && node.callee.type === 'Identifier' && node.callee.name === 'RegExp';
  return isMade || isLiteral(node);
}

function isLiteral(node: ESTree.Node): node is ESTree.RegExpLiteral {
  return node.type === 'Literal' && 'regex' in node && NAMES_LETTERS.test(node.regex.pattern);
}

/** Not a name that only looks the same: a property's. */
function isRead(node: Node, parent: Node): boolean {
  if (parent.type === 'MemberExpression') return parent.computed || parent.object === node;
  return parent.type !== 'Property' || parent.computed || parent.value === node;
}

/** Such a call begins at the start whatever the pattern was used for before. */
function isForWholeText(node: Node, parent: Node): boolean {
  if (parent.type !== 'CallExpression' || parent.callee.type !== 'MemberExpression') return false;
  const { property } = parent.callee;
  return (
    parent.arguments[0] === node &&
    property.type === 'Identifier' &&
    /^(?:match|replace|split)/.test(property.name)
  );
}
