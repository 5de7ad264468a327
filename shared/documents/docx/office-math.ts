// Equations of a Word file as TeX.
import type { Element } from 'domhandler';
import { attr, childrenOf, first, isOn, nameOf, textOf } from './archive.ts';

/** One equation, without delimiters. */
export function mathTex(parent: Element | undefined): string {
  // A missing part comes out as no text, so the writers can ask for parts that an element may not
  // have. The way down goes round in a circle: this calls pieceTex, that picks a writer, and the
  // writer comes back here through part.
  return childrenOf(parent).map(pieceTex).join('');
}

/** One run of an equation. */
export function runTex(run: Element): string {
  const text = childrenOf(run, 't').map(textOf).join('');
  if (!text) return '';
  const properties = first(run, 'rPr');
  const style = attr(first(properties, 'sty'), 'val');
  // Upright text tries three forms in turn: "sin" gives "\sin ", "if x" gives "\text{if x}", and
  // "km" gives "\mathrm{km}". Upright digits and signs without letters or spaces match none of
  // them and go on to the faces below.
  if (isOn(first(properties, 'nor')) || style === 'p') {
    const word = text.trim();
    // The space behind the name ends the command; without it, a following x would make "\sinx".
    if (FUNCS.has(word)) return `\\${word} `;
    if (/\p{L}/u.test(text) && /\s/.test(text) && escapeTex(text) === text) return `\\text{${text}}`;
    // TeX would join the words.
    if (/\p{L}|\s/u.test(text)) return `\\mathrm{${text.split(/\s/).map(escapeTex).join('\\ ')}}`;
  }
  // A script goes before a weight, so a bold fraktur letter becomes "\mathfrak".
  const face = FACES[attr(first(properties, 'scr'), 'val') ?? ''] ?? BOLD[style ?? ''];
  return face ? `\\${face}{${escapeTex(text)}}` : escapeTex(text);
}

const FACES: Record<string, string> = {
  'double-struck': 'mathbb',
  script: 'mathscr',
  fraktur: 'mathfrak',
  'sans-serif': 'mathsf',
  monospace: 'mathtt',
};

/** A bold letter is another one than the plain: a vector, not its length. */
const BOLD: Record<string, string> = { b: 'mathbf', bi: 'boldsymbol' };

/**
 * Each word here is written behind a backslash as it stands, so it has to be the name of a TeX
 * command too.
 */
const FUNCS = new Set(
  (
    'sin cos tan cot sec csc sinh cosh tanh coth arcsin arccos arctan log ln lg exp lim sup inf min max det dim ' +
    'ker deg gcd arg hom Pr'
  ).split(' '),
);

const SIGNS: Record<string, string> = {
  '∑': '\\sum',
  '∏': '\\prod',
  '∫': '\\int',
  '∬': '\\iint',
  '∭': '\\iiint',
  '∮': '\\oint',
  '⋃': '\\bigcup',
  '⋂': '\\bigcap',
};

const ACCENTS: Record<string, string> = {
  '\u0300': 'grave',
  '\u0301': 'acute',
  '\u0302': 'hat',
  '\u0303': 'tilde',
  '\u0304': 'bar',
  '\u0305': 'overline',
  '\u0306': 'breve',
  '\u0307': 'dot',
  '\u0308': 'ddot',
  '\u030a': 'mathring',
  '\u030c': 'check',
  '\u20d0': 'overleftharpoon',
  '\u20d1': 'overrightharpoon',
  '\u20d6': 'overleftarrow',
  '\u20d7': 'vec',
  '\u20db': 'dddot',
  '\u20dc': 'ddddot',
  '\u20e1': 'overleftrightarrow',
};

const GROUPS: Record<string, string> = {
  '⏟': 'underbrace',
  '⏞': 'overbrace',
  '→': 'overrightarrow',
  '←': 'overleftarrow',
};

function escapeTex(text: string): string {
  // One pass over the text, so the backslashes that it puts in aren't escaped again: "50%" becomes
  // "50\%". The writer for eqArr counts on "&" coming out as "\&".
  return text.replace(/[\\{}#$%&_^~]/g, (sign) => TEX_SIGNS[sign] ?? `\\${sign}`);
}

/**
 * A backslash before these would mean something else in TeX: a new line, or an accent on what
 * follows.
 */
const TEX_SIGNS: Record<string, string> = { '\\': '\\backslash ', '~': '\\sim ', '^': '\\wedge ' };

const WRITERS: Record<string, (el: Element) => string> = {
  r: runTex,
  f(el) {
    const kind = attr(first(el, 'fPr', 'type'), 'val');
    const [top, bottom] = [part(el, 'num'), part(el, 'den')];
    // Its brackets, if it has any, stand around it.
    if (kind === 'noBar') return `{${top} \\atop ${bottom}}`;
    return kind === 'lin' ? `${top}/${bottom}` : `\\frac{${top}}{${bottom}}`;
  },
  // The braces keep a base of several signs together: "{ab}^{2}".
  sSup: (el) => `{${part(el, 'e')}}^{${part(el, 'sup')}}`,
  sSub: (el) => `{${part(el, 'e')}}_{${part(el, 'sub')}}`,
  sSubSup: (el) => `{${part(el, 'e')}}_{${part(el, 'sub')}}^{${part(el, 'sup')}}`,
  // The empty group carries the marks, so that they stand before the base and not behind it.
  sPre: (el) => `{}_{${part(el, 'sub')}}^{${part(el, 'sup')}}{${part(el, 'e')}}`,
  rad(el) {
    // Without a degree the square brackets go too: "\sqrt{x}", but "\sqrt[3]{x}".
    const degree = isOn(first(el, 'radPr', 'degHide')) ? '' : part(el, 'deg');
    return `\\sqrt${degree && `[${degree}]`}{${part(el, 'e')}}`;
  },
  nary(el) {
    const sign = attr(first(el, 'naryPr', 'chr'), 'val') ?? '∫';
    const [below, above] = [part(el, 'sub'), part(el, 'sup')];
    // A sum over i from 1 to n becomes "\sum_{i=1}^{n} i"; a limit that is empty leaves out its
    // mark as well.
    return `${SIGNS[sign] ?? escapeTex(sign)}${below && `_{${below}}`}${above && `^{${above}}`} ${part(el, 'e')}`;
  },
  d(el) {
    const fence = (name: string, otherwise: string) => attr(first(el, 'dPr', name), 'val') ?? otherwise;
    const [begin, between, end] = [fence('begChr', '('), fence('sepChr', '|'), fence('endChr', ')')];
    const inner = childrenOf(el, 'e').map(mathTex);
    // Two parts in the default brackets give "\left( a\middle| b\right) ".
    return fenceTex('left', begin) + inner.join(fenceTex('middle', between)) + fenceTex('right', end);
  },
  m: (el) => `\\begin{matrix}${childrenOf(el, 'mr').map(cells).join(' \\\\ ')}\\end{matrix}`,
  // There, the sign says where the lines stand below each other.
  eqArr: (el) =>
    `\\begin{aligned}${childrenOf(el, 'e').map(mathTex).join(' \\\\ ').replaceAll('\\&', '&')}\\end{aligned}`,
  func: (el) => `${part(el, 'fName')}{${part(el, 'e')}}`,
  limLow: (el) => `\\underset{${part(el, 'lim')}}{${part(el, 'e')}}`,
  limUpp(el) {
    const limit = first(el, 'lim');
    // Some programs write accents so.
    const accent = ACCENTS[limit ? textOf(limit).trim() : ''];
    return accent ? `\\${accent}{${part(el, 'e')}}` : `\\overset{${part(el, 'lim')}}{${part(el, 'e')}}`;
  },
  acc(el) {
    const sign = attr(first(el, 'accPr', 'chr'), 'val') ?? '\u0302';
    // An accent without a command is set above by "\overset{sign}", which takes the content in the
    // same braces.
    return `\\${ACCENTS[sign] ?? `overset{${escapeTex(sign)}}`}{${part(el, 'e')}}`;
  },
  groupChr(el) {
    // With no sign given it is a brace below; a sign that isn't in the table is dropped, and the
    // content stays.
    const name = GROUPS[attr(first(el, 'groupChrPr', 'chr'), 'val') ?? '⏟'];
    return name ? `\\${name}{${part(el, 'e')}}` : part(el, 'e');
  },
  borderBox: (el) => `\\boxed{${part(el, 'e')}}`,
  phant(el) {
    const show = first(el, 'phantPr', 'show');
    return show && !isOn(show) ? `\\phantom{${part(el, 'e')}}` : part(el, 'e');
  },
  bar: (el) =>
    `\\${attr(first(el, 'barPr', 'pos'), 'val') === 'top' ? 'overline' : 'underline'}{${part(el, 'e')}}`,
};

/** Boxes, phantoms and the like only hold something. Properties are no content. */
function pieceTex(el: Element): string {
  const name = nameOf(el);
  if (name.endsWith('Pr')) return '';
  return (WRITERS[name] ?? mathTex)(el);
}

function part(el: Element, name: string): string {
  return mathTex(first(el, name));
}

function cells(row: Element): string {
  return childrenOf(row, 'e').map(mathTex).join(' & ');
}

/** A sign that TeX doesn't know as a bracket stands beside it as it is. */
function fenceTex(side: 'left' | 'middle' | 'right', sign: string): string {
  const known = FENCES[sign] ?? (PLAIN_FENCES.includes(sign) ? sign : null);
  if (known !== null) return `\\${side}${known} `;
  // TeX wants a "\right" for every "\left", so an invisible one, written with a dot, keeps the
  // pair whole.
  return side === 'left'
    ? `\\left. ${escapeTex(sign)}`
    : `${escapeTex(sign)}${side === 'right' ? '\\right. ' : ''}`;
}

const PLAIN_FENCES = '()[]|/<>⌈⌉⌊⌋⟦⟧⟮⟯⟪⟫';

/**
 * Looked up before the plain ones. A bare "{" would open a group in TeX instead of showing a
 * brace.
 */
const FENCES: Record<string, string> = {
  '': '.',
  '{': '\\{',
  '}': '\\}',
  '⟨': '\\langle',
  '⟩': '\\rangle',
  '〈': '\\langle',
  '〉': '\\rangle',
  '‖': '\\|',
  '∥': '\\Vert',
  '∣': '|',
};
