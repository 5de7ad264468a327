// What stands side by side in a formula, made ready for writing: wrappers are opened, signs that nobody sees are gone, and a
// script that was written behind an empty base has the base that it belongs to.
import type { MathMLNode } from '#shared/math/mathml-tree.ts';
import { bracketSide, textOf } from './math-signs.ts';

export function rowOf(nodes: readonly MathMLNode[]): MathMLNode[] {
  const row: MathMLNode[] = [];
  let loose: MathMLNode | undefined;
  for (const node of nodes.flatMap(opened)) {
    if (loose) {
      if (node.tag === 'mo' || node.tag === 'mspace') row.push(loose, node);
      else row.push(inFront(loose, node));
      loose = undefined;
      continue;
    }
    const isLoose = SCRIPTS.has(node.tag) && !isSeen(node.kids[0]!);
    const based = isLoose && behind(row.at(-1), node);
    if (based) row[row.length - 1] = based;
    else if (isLoose) loose = node;
    else row.push(node);
  }
  return loose ? [...row, loose] : row;
}

/** The tag of a part that is written already. */
export const WRITTEN = '#written';

const TOKENS = new Set(['mi', 'mn', 'mo', 'mtext', 'ms']);
const SCRIPTS = new Set(['msub', 'msup', 'msubsup']);
const WHOLE = new Set([...SCRIPTS, 'mfrac', 'msqrt', 'mroot', 'mtable', 'menclose']);
const LIMITS = new Set(['munder', 'mover', 'munderover']);
const KEPT = new Set([...WHOLE, 'mmultiscripts', 'mfenced', 'mphantom', WRITTEN]);
const UNSEEN = new Set(['annotation', 'annotation-xml', 'none', 'mprescripts', 'mphantom']);

/** The element that an expression ends with; a script or a fraction counts as one. */
export function lastLeaf(node: MathMLNode): MathMLNode | undefined {
  if (node.tag === 'mspace' || !node.kids.length) return undefined;
  if (TOKENS.has(node.tag) || WHOLE.has(node.tag)) return node;
  for (const kid of node.kids.toReversed()) {
    const leaf = lastLeaf(kid);
    if (leaf) return leaf;
  }
  return undefined;
}

/** The nodes that are drawn in place of this one. */
function opened(node: MathMLNode): MathMLNode[] {
  const { tag, kids, attrs } = node;
  if (tag === '#text') return node.text.trim() ? [{ tag: 'mtext', attrs: {}, kids: [node], text: '' }] : [];
  if (KEPT.has(tag) && !SCRIPTS.has(tag)) return [node];
  if (UNSEEN.has(tag)) return [];
  if (TOKENS.has(tag)) return textOf(node) || attrs.form ? [node] : [];
  if (tag === 'mspace') return spaceOf(node) ? [node] : [];
  if (SCRIPTS.has(tag) || LIMITS.has(tag)) {
    // Unseen signs can stand between the base and its scripts.
    const most = /subsup|underover/.test(tag) ? 3 : 2;
    const [base, ...scripts] = kids.length > most ? kids.filter(isSeen) : kids;
    return scripts.some(isSeen) ? [{ ...node, kids: [base!, ...scripts] }] : base ? opened(base) : [];
  }
  if (/(?:^|;)\s*border:/.test(attrs.style ?? '')) {
    return [{ tag: 'menclose', attrs: { notation: 'box' }, kids, text: '' }];
  }
  const row = (tag === 'semantics' ? kids.slice(0, 1) : kids).flatMap(opened);
  // What is laid over its neighbour brings along a place that is kept free for it.
  const isNarrow = tag === 'mpadded' && Number.parseFloat(attrs.width ?? '1') < 0.5;
  return isNarrow ? row.filter((part) => part.tag !== 'mphantom') : row;
}

function isSeen({ tag, text, kids }: MathMLNode): boolean {
  if (UNSEEN.has(tag)) return false;
  return tag === '#text' || tag === WRITTEN ? /[^\s\u200b\u2060-\u2064]/.test(text) : kids.some(isSeen);
}

/** The 2 of "H₂" is written behind nothing, and belongs to the H before it. */
function behind(before: MathMLNode | undefined, { tag, kids }: MathMLNode): MathMLNode | undefined {
  const leaf = before && lastLeaf(before);
  if (!leaf || (leaf.tag === 'mo' && bracketSide(leaf) !== 'close')) return undefined;
  return replaced(before, leaf, { tag, attrs: {}, kids: [leaf, ...kids.slice(1)], text: '' });
}

function replaced(node: MathMLNode, old: MathMLNode, by: MathMLNode): MathMLNode {
  return node === old ? by : { ...node, kids: node.kids.map((kid) => replaced(kid, old, by)) };
}

/** Numbers before a letter, as on an isotope. */
function inFront({ tag, kids }: MathMLNode, base: MathMLNode): MathMLNode {
  const none = { tag: 'none', attrs: {}, kids: [], text: '' };
  const [sub = none, sup = none] = tag === 'msup' ? [none, kids[1]] : kids.slice(1);
  return { ...none, tag: 'mmultiscripts', kids: [base, { ...none, tag: 'mprescripts' }, sub, sup] };
}

/** The blanks that are as wide as the space; empty for one that is hardly there. */
export function spaceOf({ attrs }: MathMLNode): string {
  const width = attrs.width ?? '';
  const ems = Number.parseFloat(width) / (width.endsWith('em') ? 1 : 12);
  if (!(ems >= 0.1)) return '';
  if (ems > 0.75) return '\u2003'.repeat(Math.min(Math.round(ems), 10));
  return ems > 0.4 ? '\u2002' : ems > 0.25 ? '\u2004' : '\u2009';
}
