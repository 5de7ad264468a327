/**
 * A formula on one line of plain text, as people write it in a message: (a + b)/2, x^2, √(b^2 − 4ac). It loses the
 * drawing, never the meaning: what belongs together is held together by brackets.
 */
import { oneLine } from '../text/one-line.ts';
import { type MathMLNode, parseMathML } from './mathml-tree.ts';

/** Empty for what holds no `math` element. */
export function mathmlToLinear(mathml: string): string {
  const math = parseMathML(mathml);
  return math ? oneLine(row(math)) : '';
}

const WRITERS: Readonly<Record<string, (kids: MathMLNode[], node: MathMLNode) => string>> = {
  semantics: ([formula]) => write(formula),
  annotation: () => '',
  'annotation-xml': () => '',
  mphantom: () => '',
  mspace: (_, { attrs }) => (Number.parseFloat(attrs.width ?? '0') > 0 ? ' ' : ''),
  mo: (_, node) => (INVISIBLE.test(textOf(node)) ? '' : textOf(node)),
  mfrac: ([over, under], { attrs }) =>
    // Without a line it is one above the other, as in a binomial.
    Number.parseFloat(attrs.linethickness ?? '1') === 0
      ? `${write(over)}; ${write(under)}`
      : `${held(write(over), /[ /]/)}/${held(write(under))}`,
  msqrt: (_, node) => `√${held(row(node))}`,
  mroot: ([inside, degree]) => root(write(degree)) + held(write(inside)),
  msub: ([base, below]) => scripts(base, below, undefined),
  msup: ([base, above]) => scripts(base, undefined, above),
  msubsup: ([base, below, above]) => scripts(base, below, above),
  munder: ([base, below]) => marked(base, below) ?? scripts(base, below, undefined),
  mover: ([base, above]) => marked(base, above) ?? scripts(base, undefined, above),
  munderover: ([base, below, above]) => scripts(base, below, above),
  // What a line stands over is its opposite, or goes on without end.
  menclose: (_, node) =>
    node.attrs.notation === 'top' ? row(node).replace(/\P{M}\p{M}*/gu, '$&\u0305') : row(node),
  mtable: (rows) => rows.map(write).join('; '),
  mtr: (cells) =>
    cells
      .map(write)
      .reduce((line, cell) => line + (RELATION.test(cell.trimStart().charAt(0)) ? ' ' : ', ') + cell),
};

const INVISIBLE = /^[\u2061-\u2064]?$/;
const RELATION = /^[=≠≈≡≅∼≃∝<>≤≥≪≫∈∉∋⊂⊃⊆⊇→←↔⇒⇐⇔⟹⟺↦∣:]$/;
const BETWEEN = /^[+\-−±∓×÷⋅∗∪∩∧∨⊕⊗∖]$/;
const ACCENTS: Readonly<Record<string, string>> = {
  '‾': '\u0304',
  '¯': '\u0304',
  ˆ: '\u0302',
  '^': '\u0302',
  '~': '\u0303',
  '˜': '\u0303',
  '˙': '\u0307',
  '¨': '\u0308',
  '→': '\u20d7',
};
/** A brace or a line along a whole term says nothing by itself. */
const STRETCHED = /^[⏞⏟⏜⏝⎴⎵_‾¯]$/;

function write(node: MathMLNode | undefined): string {
  if (!node) return '';
  if (node.tag === '#text') return node.text;
  return Object.hasOwn(WRITERS, node.tag) ? WRITERS[node.tag]!(node.kids, node) : row(node);
}

/** Signs between two terms stand apart from them; one in front of a term belongs to it. */
function row({ kids }: MathMLNode): string {
  let line = '';
  for (const [at, node] of kids.entries()) {
    const text = plain(node).tag === 'mfrac' ? besideTerms(plain(node), kids, at) : write(node);
    const hasTermBefore = /[^\s([{,;]$/.test(line.replace(/ $/, '')) && !/[=<>≤≥+\-−×⋅] $/.test(line);
    if (node.tag === 'mo' && (RELATION.test(text) || (BETWEEN.test(text) && hasTermBefore)))
      line += ` ${text} `;
    else line += (runsInto(kids[at - 1], line, text) ? ' ' : '') + text + (isNamedOperator(node) ? ' ' : '');
  }
  return line;
}

/** Without what only says how large it is drawn. */
function plain(node: MathMLNode): MathMLNode {
  const isWrapped = /^m(?:style|row|padded)$/.test(node.tag) && node.kids.length === 1;
  return isWrapped ? plain(node.kids[0]!) : node;
}

/** "√2x" may be the root of 2x, "e^xy" is e to the xy, and "x_iy" has an index of two letters. */
function runsInto(before: MathMLNode | undefined, line: string, text: string): boolean {
  const tag = before ? plain(before).tag : '';
  if (/^m(?:sqrt|root)$/.test(tag)) return /[\p{L}\d]$/u.test(line) && /^[\p{L}\d]/u.test(text);
  return /^msu[bp]/.test(tag) && /\p{L} \p{L}|\d \d/u.test(`${line.slice(-1)} ${text.slice(0, 1)}`);
}

/** "21/2" is no "2 1/2", and "a/bc" no "(a/b)c". */
function besideTerms(node: MathMLNode, kids: readonly MathMLNode[], at: number): string {
  const fraction = write(node);
  if (!fraction.includes('/')) return fraction;
  const seen = (kid: MathMLNode) => write(kid).trim() !== '';
  const [before, after] = [kids.slice(0, at).findLast(seen), kids.slice(at + 1).find(seen)];
  const isTerm = (kid: MathMLNode | undefined, sign: RegExp) =>
    kid !== undefined && (kid.tag !== 'mo' || sign.test(textOf(kid)));
  const isFollowed = isTerm(after, /^[([!]$/);
  const isMixed = before?.tag === 'mn' && node.kids.every((kid) => plain(kid).tag === 'mn');
  if (isMixed || (before?.tag === 'mn' && !isFollowed)) return ` ${fraction}${isFollowed ? ' ' : ''}`;
  return isFollowed || isTerm(before, /^[)\]]$/) ? `(${fraction})` : fraction;
}

/** A sum with its bounds, a limit: what follows is no part of them. */
function isNamedOperator({ tag, kids }: MathMLNode): boolean {
  const [base] = kids;
  if (!/^(?:msub|msup|msubsup|munder|mover|munderover)$/.test(tag) || !base) return false;
  return base.tag === 'mo' || (base.tag === 'mi' && textOf(base).length > 1);
}

function scripts(base: MathMLNode | undefined, below?: MathMLNode, above?: MathMLNode): string {
  const under = below ? `_${held(write(below))}` : '';
  const over = above ? write(above).trim() : '';
  if (/^[′″‴]+$/.test(over)) return write(base) + under + over;
  if (over === '∘') return `${write(base)}${under}°`;
  const isOne = /^m[ino]$/.test(base?.tag ?? '');
  return (isOne ? write(base) : held(write(base))) + under + (over && `^${held(over)}`);
}

/** What an accent or a brace stands over; undefined when it is neither. */
function marked(base: MathMLNode | undefined, mark: MathMLNode | undefined): string | undefined {
  const sign = mark?.tag === 'mo' ? textOf(mark) : '';
  const text = write(base);
  const isLetter = [...text].length === 1;
  if (isLetter && Object.hasOwn(ACCENTS, sign)) return (text + ACCENTS[sign]).normalize();
  if (STRETCHED.test(sign)) return text;
  const [, brace] = base?.kids ?? [];
  const isNamed = /^m(?:under|over)$/.test(base?.tag ?? '') && brace && STRETCHED.test(textOf(brace));
  return isNamed ? `${text} [${write(mark)}]` : undefined;
}

function root(degree: string): string {
  return { 2: '√', 3: '∛', 4: '∜' }[degree] ?? `√[${degree}]`;
}

/** In brackets, unless it is one thing already. With a pattern, only what holds that needs them. */
function held(text: string, loose = /./): string {
  const inside = text.trim();
  const isOne = /^(?:.\p{M}*|[\d.,]+|\p{L}+_?\d+)$/u.test(inside) || isBracketed(inside) || !loose.test(inside);
  return isOne ? inside : `(${inside})`;
}

function isBracketed(text: string): boolean {
  if (!/^\(.*\)$/s.test(text)) return false;
  let depth = 0;
  return [...text].every((sign, at) => {
    depth += { '(': 1, ')': -1 }[sign] ?? 0;
    return depth > 0 || at === text.length - 1;
  });
}

function textOf({ kids }: MathMLNode): string {
  return kids.map(({ text }) => text).join('');
}
