// Formulas as the equations of office programs, which can be changed there.
import { type MathMLNode, parseMarkup, unescaped } from '#shared/math/mathml-tree.ts';
import { rowOf, spaceOf, WRITTEN } from './math-rows.ts';
import {
  accentOf,
  bracketSide,
  endsTerm,
  isBar,
  isLargeOperator,
  isStretched,
  longArrow,
  textOf,
} from './math-signs.ts';
import { BLANK, construct, matrix, type RunStyle, run, withRunProps } from './omml-constructs.ts';

/** Never fails: what can't be read becomes its text. `runProps` is markup that each run carries beside its own style. */
export function mathmlToOmml(mathml: string, display = false, { runProps = '' } = {}): string {
  // An empty result from `written` is the sign to fall back: all tags are cut out, entities are
  // resolved and what is left becomes one upright run. So the bare text " a &lt; b " still gives a
  // formula that reads "a < b".
  const body = written(mathml) || run(unescaped(mathml.replace(/<[^>]*>/g, '')).trim(), 'p');
  const math = `<m:oMath>${withRunProps(body, runProps)}</m:oMath>`;
  return display ? `<m:oMathPara>${math}</m:oMathPara>` : math;
}

function written(mathml: string): string {
  try {
    // A `math` element is taken from any depth, so it can sit inside a paragraph of other markup.
    // Without one, the first element at the top counts as the formula, which lets a lone `mfrac`
    // through. Bare text has neither and gives the empty string.
    const top = parseMarkup(mathml);
    const root = find(top, 'math') ?? top.kids.find(({ tag }) => tag !== '#text');
    return root ? row([root]) : '';
  } catch {
    // Nested deeper than anything that people write.
    return '';
  }
}

function find(node: MathMLNode, tag: string): MathMLNode | undefined {
  if (node.tag === tag) return node;
  for (const kid of node.kids) {
    const found = find(kid, tag);
    if (found) return found;
  }
  return undefined;
}

/** What stands side by side. Empty for nothing. */
function row(nodes: readonly MathMLNode[]): string {
  // Wrappers have to be opened first: brackets, operators and the ends of terms are looked for
  // among direct neighbours only.
  const items = rowOf(nodes);
  let omml = '';
  for (let at = 0; at < items.length; at++) {
    const item = items[at]!;
    // 0 can mean "no bracket here" because a closing bracket comes after its opening one, at index
    // 1 or later.
    const end = closingOf(items, at);
    if (end) {
      omml += bracketed(item, items.slice(at + 1, end), items[end]!);
      // The loop's own step then moves on past the closing bracket.
      at = end;
    } else if (isLargeOperator(operatorOf(item))) {
      // The item right behind the operator can't end its term, so a leading minus stays inside. In
      // "∑ i² = m" the items are ∑, i², =, m: the search finds 2, the sum takes only i², and `at`
      // becomes 1, so that the loop goes on with "=".
      const after = items.findIndex((next, index) => index > at + 1 && endsTerm(next));
      const next = after < 0 ? items.length : after;
      omml += largeOperator(item, row(items.slice(at + 1, next)));
      at = next - 1;
    } else {
      // Some programs draw a mistake where a sign between two terms has only one of them, or one before a term has none.
      const isBetween = BETWEEN.test(textOf(item)) && item.tag !== 'mtext';
      const isBefore = BEFORE.test(textOf(item)) && item.tag !== 'mtext';
      const before = items[at - 1];
      // A sign behind another such sign has no term before it either. A lone "=" as a script gets
      // a blank on both sides, while the "+" of "x⁺" gets one only behind it, since a plus or
      // minus may open a term.
      const hasTermBefore = before && !BETWEEN.test(textOf(before));
      omml +=
        (isBetween && !hasTermBefore ? BLANK : '') +
        write(item) +
        ((isBetween || isBefore) && at === items.length - 1 ? BLANK : '');
    }
  }
  return omml;
}

const BETWEEN = /^[=<>*/]$/;
const BEFORE = /^[-−+±∓]$/;

const WRITERS: Readonly<Record<string, (node: MathMLNode, kids: readonly MathMLNode[]) => string>> = {
  // Finished markup passes through as it is; escaping it again would show its tags as text.
  [WRITTEN]: ({ text }) => text,
  mi: sign,
  mn: sign,
  mo: sign,
  ms: (node) => run(`“${textOf(node)}”`, 'words'),
  mtext: (node) => run(textOf(node), styleOf(node) ?? 'words'),
  mspace: (node) => run(spaceOf(node), 'words'),
  // The content is still written, so it keeps its room while `show` hides it.
  mphantom: (_, kids) => construct('phant', { show: '0' }, ['e', row(kids)]),
  mfrac: ({ attrs }, [over, under]) => {
    // "0" and "0pt" both parse to 0 and drop the line. A word such as "thin" parses to NaN, which
    // isn't 0, so the line stays.
    const hasLine = Number.parseFloat(attrs.linethickness ?? '1') !== 0;
    const type = hasLine ? (attrs.bevelled === 'true' ? 'skw' : undefined) : 'noBar';
    return construct('f', { type }, ['num', part(over)], ['den', part(under)]);
  },
  // Null leaves the degree truly empty. An empty string, as `part` gives for a missing node, would
  // get a visible place filled with a blank.
  msqrt: (_, kids) => construct('rad', { degHide: '1' }, ['deg', null], ['e', row(kids)]),
  mroot: (_, [inside, degree]) => construct('rad', {}, ['deg', part(degree)], ['e', part(inside)]),
  msub: (_, [base, sub]) => construct('sSub', {}, ['e', part(base)], ['sub', part(sub)]),
  msup: (_, [base, sup]) => construct('sSup', {}, ['e', part(base)], ['sup', part(sup)]),
  msubsup: (_, [base, sub, sup]) =>
    construct('sSubSup', {}, ['e', part(base)], ['sub', part(sub)], ['sup', part(sup)]),
  munder: (_, [base, under]) => below(base, under),
  mover: (_, [base, over]) => above(base, over),
  // The lower limit is written first, and the result becomes the base that the upper one stands
  // on. Sums and integrals don't come this way when they stand in a row: `row` takes them before.
  munderover: (_, [base, under, over]) => above(ready(below(base, under)), over),
  mmultiscripts: multiscripts,
  menclose: enclosed,
  mfenced: ({ attrs }, kids) =>
    delimited(attrs.open ?? '(', kids.map(part), attrs.close ?? ')', (attrs.separators ?? ',').trim()[0]),
  mtable: table,
};

function write(node: MathMLNode): string {
  // An element without a writer counts as a plain group of its children. The check for own keys
  // keeps a tag such as "constructor" from finding an inherited member.
  return Object.hasOwn(WRITERS, node.tag) ? WRITERS[node.tag]!(node, node.kids) : row(node.kids);
}

/** One argument of a construct. */
function part(node: MathMLNode | undefined): string {
  return node ? row([node]) : '';
}

/** A part that is written already, to stand where a node is wanted. */
function ready(omml: string): MathMLNode {
  // `rowOf` keeps this tag whole, and without children `textOf` finds no text in it, so it's never
  // mistaken for a bracket or an operator.
  return { tag: WRITTEN, attrs: {}, kids: [], text: omml };
}

function sign(node: MathMLNode): string {
  // Words are put in quotes, and a backslash would hide the last one.
  const text = textOf(node).replace(/^\\$/, '∖');
  // Quoting goes before the style that the markup asks for. "sin" in an `mi` is only made upright,
  // but "lim" is on the list of commands and becomes words.
  const isWord = node.tag === 'mo' && /\p{L}{2}/u.test(text);
  return run(text, isWord || COMMANDS.test(text) ? 'words' : styleOf(node));
}

/** Signs and words that some programs would carry out instead of showing them. */
const COMMANDS =
  /^(?:[~`^"\\#&|()[\]{}_]|sup|sub|in|or|and|over|sum|int|prod|from|to|abs|div|re|im|size|def|lim|lim\s?inf|lim\s?sup)$/i;

/** Names of functions stand upright, single letters as the program draws them. */
export function styleOf({ tag, attrs, kids }: MathMLNode): RunStyle | undefined {
  const variant = (attrs.mathvariant ?? '').toLowerCase();
  if (Object.hasOwn(VARIANTS, variant)) return VARIANTS[variant];
  // Spreading counts characters, not UTF-16 units: "𝑎" takes two units but is one letter, and so
  // isn't set upright.
  return tag === 'mi' && [...kids.map(textOf).join('')].length > 1 ? 'p' : undefined;
}

const VARIANTS: Readonly<Record<string, RunStyle>> = {
  bold: 'b',
  'bold-italic': 'bi',
  italic: 'i',
  normal: 'p',
};

/** Where the bracket that is opened here is closed; 0 when nothing is opened, or it stays open. */
function closingOf(items: readonly MathMLNode[], start: number): number {
  // Only a bare bracket can open, whereas scripts on the closing one are looked through below. The
  // kinds needn't match, so "(" can end at "]". For "(a(b)c)" the depth runs 1, 1, 2, 2, 1, 1, 0,
  // and the answer is 6.
  if (bracketSide(items[start]!) !== 'open') return 0;
  let depth = 0;
  for (let at = start; at < items.length; at++) {
    const side = bracketSide(operatorOf(items[at]!));
    if (side) depth += side === 'open' ? 1 : -1;
    if (!depth) return at;
  }
  return 0;
}

/** What carries the scripts or limits, or the node itself. */
function operatorOf(node: MathMLNode): MathMLNode {
  // The base can itself be wrapped or carry limits, hence `rowOf` and the recursion. A base that
  // shows nothing leaves the node to stand for itself.
  const [base] = /^(?:msub|msup|msubsup|munder|mover|munderover)$/.test(node.tag)
    ? rowOf(node.kids.slice(0, 1))
    : [];
  return base ? operatorOf(base) : node;
}

/** The last bracket can carry scripts: they belong to the whole. */
function bracketed(open: MathMLNode, inside: readonly MathMLNode[], close: MathMLNode): string {
  const cells: MathMLNode[][] = [[]];
  let separator: string | undefined;
  for (const node of inside) {
    const isSeparator = node.attrs.form === 'infix' && node.attrs.stretchy === 'true';
    // The first separator sets the sign for the whole bracket, since a delimiter holds just one. A
    // later one with another sign stays in its cell as ordinary content.
    if (isSeparator && textOf(node) === (separator ??= textOf(node))) cells.push([]);
    else cells.at(-1)!.push(node);
  }
  const omml = delimited(textOf(open), cells.map(row), textOf(operatorOf(close)), separator);
  // Walks down the bases of the closing item to the bracket sign and puts the finished expression
  // there. For "(a)²" the base of the `msup` changes from ")" to all of "(a)", and writing that
  // node adds the 2. It needs a `close` whose innermost base is an `mo`, which `closingOf`
  // ensures.
  const inPlace = (node: MathMLNode): MathMLNode =>
    node.tag === 'mo'
      ? ready(omml)
      : { ...node, kids: [inPlace(rowOf(node.kids.slice(0, 1))[0]!), ...node.kids.slice(1)] };
  return write(inPlace(close));
}

function delimited(begChr: string, cells: readonly string[], endChr: string, sepChr?: string): string {
  return construct('d', { begChr, sepChr, endChr }, ...cells.map((omml) => ['e', omml] as const));
}

function largeOperator(node: MathMLNode, over: string): string {
  const [, first, second] = node.tag === 'mo' ? [] : node.kids;
  // With a single script, only the tag tells whether it's the upper or the lower one.
  const hasOnlyUpper = node.tag === 'msup' || node.tag === 'mover';
  const [sub, sup] = hasOnlyUpper ? [undefined, first] : [first, second];
  const settings = {
    chr: textOf(operatorOf(node)),
    limLoc: /under|over/.test(node.tag) ? 'undOvr' : 'subSup',
    subHide: sub ? undefined : '1',
    supHide: sup ? undefined : '1',
  };
  return construct(
    'nary',
    settings,
    ['sub', sub ? part(sub) : null],
    ['sup', sup ? part(sup) : null],
    ['e', over],
  );
}

function above(base: MathMLNode | undefined, over: MathMLNode | undefined): string {
  const sign = onlyOf(over);
  if (isBar(sign)) return construct('bar', { pos: 'top' }, ['e', part(base)]);
  // "~" counts as stretched too, but over a base it is left to the accents below. Under a base
  // there are no accents, so `below` stretches it.
  if (isStretched(sign) && textOf(sign!) !== '~') return stretched(textOf(sign!), 'top', part(base));
  const chr = accentOf(sign);
  if (chr) return construct('acc', { chr }, ['e', part(base)]);
  return construct('limUpp', {}, ['e', carrier(base)], ['lim', part(over)]);
}

function below(base: MathMLNode | undefined, under: MathMLNode | undefined): string {
  const sign = onlyOf(under);
  if (isBar(sign)) return construct('bar', { pos: 'bot' }, ['e', part(base)]);
  if (isStretched(sign)) return stretched(textOf(sign!), 'bot', part(base));
  return construct('limLow', {}, ['e', carrier(base)], ['lim', part(under)]);
}

function onlyOf(node: MathMLNode | undefined): MathMLNode | undefined {
  // Signs often come wrapped in rows. More than one item gives undefined, which the sign tests
  // answer with no, so the whole is then set as a limit.
  const items = node ? rowOf([node]) : [];
  return items.length === 1 ? items[0] : undefined;
}

function carrier(node: MathMLNode | undefined): string {
  const arrow = longArrow(onlyOf(node));
  return arrow ? run(arrow) : part(node);
}

/** A sign as long as the words under or over it. */
function stretched(chr: string, pos: 'top' | 'bot', omml: string): string {
  return construct('groupChr', { chr, pos, vertJc: pos === 'top' ? 'bot' : 'top' }, ['e', omml]);
}

function multiscripts(_: MathMLNode, [base, ...scripts]: readonly MathMLNode[]): string {
  const split = scripts.findIndex(({ tag }) => tag === 'mprescripts');
  const after = split < 0 ? scripts : scripts.slice(0, split);
  const before = split < 0 ? [] : scripts.slice(split + 1);
  let omml = part(base);
  for (let at = 0; at < after.length; at += 2) {
    // Scripts come in pairs of lower and upper, and each round wraps the result so far. An odd one
    // at the end gets an empty partner.
    omml = construct('sSubSup', {}, ['e', omml], ['sub', part(after[at])], ['sup', part(after[at + 1])]);
  }
  for (let at = 0; at < before.length; at += 2) {
    omml = construct('sPre', {}, ['sub', part(before[at])], ['sup', part(before[at + 1])], ['e', omml]);
  }
  return omml;
}

function enclosed({ attrs }: MathMLNode, kids: readonly MathMLNode[]): string {
  const notation = new Set((attrs.notation ?? 'longdiv').split(/\s+/));
  const e = ['e', row(kids)] as const;
  if (notation.has('top')) return construct('bar', { pos: 'top' }, e);
  if (notation.has('bottom')) return construct('bar', { pos: 'bot' }, e);
  const isStruck = (name: string) => (notation.has(name) ? '1' : undefined);
  const strikes = {
    strikeH: isStruck('horizontalstrike'),
    strikeV: isStruck('verticalstrike'),
    strikeBLTR: isStruck('updiagonalstrike'),
    strikeTLBR: isStruck('downdiagonalstrike'),
  };
  // A strike alone hides all four sides of the box, which are drawn unless told otherwise. "box
  // updiagonalstrike" keeps them.
  const hide = Object.values(strikes).some(Boolean) && !notation.has('box') ? '1' : undefined;
  return construct(
    'borderBox',
    { hideTop: hide, hideBot: hide, hideLeft: hide, hideRight: hide, ...strikes },
    e,
  );
}

function table({ attrs }: MathMLNode, kids: readonly MathMLNode[]): string {
  const lines = kids.filter(({ tag }) => /^m(?:labeled)?tr$/.test(tag)).map((line) => line.kids);
  // An equation as wide as the page has a free column on its left and its number on the right.
  const isWide = /width:\s*100%/.test(attrs.style ?? '');
  const cells = lines.map((line) => (isWide ? line.slice(1, -1) : line));
  const rows = cells.map((line, index) => {
    const number = isWide ? part(lines[index]!.at(-1)) : '';
    const omml = line.map(part);
    // The number joins the last cell of its line, two wide blanks behind the formula, because its
    // own column was cut off above.
    if (number) omml[omml.length - 1] += run('\u2003\u2003', 'words') + number;
    return omml;
  });
  // The 0 covers a table without rows, where the maximum of nothing would be -Infinity.
  const count = Math.max(0, ...rows.map(({ length }) => length));
  // One column needs no matrix: a single line is just its content, and several become an equation
  // array.
  if (count === 1) {
    return rows.length === 1
      ? rows[0]![0]!
      : construct('eqArr', {}, ...rows.map(([omml = '']) => ['e', omml] as const));
  }
  // A line can be shorter than others, so each column takes its side from the first line that
  // reaches it.
  const sides = Array.from({ length: count }, (_, column) =>
    sideOf(cells.find((line) => line[column])?.[column]),
  );
  // Lines that are aligned at a sign are one formula, so nothing stands between the columns.
  const isAligned = attrs.displaystyle === 'true' && sides[0] === 'right' && sides[1] === 'left';
  // Short lines are filled up, so that each has `count` cells. Aligned columns come in pairs of
  // right and left: with four of them, only the third gets a blank in front, which parts the two
  // formulas.
  const padded = rows.map((line) =>
    sides.map(
      (_, column) =>
        (isAligned && column && column % 2 === 0 ? run('\u2003', 'words') : '') + (line[column] ?? ''),
    ),
  );
  return count ? matrix(sides, padded, !isAligned) : '';
}

function sideOf(cell: MathMLNode | undefined): string {
  // The class goes before the attribute: "tml-right" gives "right" whatever `columnalign` says.
  return /\btml-(left|right)\b/.exec(cell?.attrs.class ?? '')?.[1] ?? cell?.attrs.columnalign ?? 'center';
}
