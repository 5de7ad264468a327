// The numbered equations of a Word file. Each program writes them in another way: as a table of one row with the number in its last cell, as
// a line with a tab before the number, or with the number in the equation itself, behind a "#".
import { Element } from 'domhandler';
import { childrenOf, nameOf, textOf, unwrapped, within } from './archive.ts';
import { mathTex } from './office-math.ts';

export interface NumberedEquation {
  tex: string;
  /** Where the document wouldn't count to it by itself. The text names the equation by it. */
  typedNumber: string | null;
}

/** Leaves each of them alone in its line, and answers what stands in it. They count themselves only where all come to the same numbers. */
export function placeNumberedEquations(body: Element): ReadonlyMap<Element, NumberedEquation> {
  const found = [...unwrapped(body)].flatMap((block) => inTable(block) ?? inLine(block) ?? []);
  const isCounted = found.every(({ number }, at) => number === String(at + 1));
  return new Map(
    found.map(({ block, tex, number }) => {
      const equation = new Element('m:oMathPara', {});
      block.name = 'w:p';
      block.children = [...childrenOf(block, 'bookmarkStart'), equation];
      return [equation, { tex, typedNumber: isCounted ? null : number }];
    }),
  );
}

interface Found {
  /** The line or table that is nothing but the equation and its number. */
  block: Element;
  tex: string;
  number: string;
}

function inTable(block: Element): Found | null {
  const rows = nameOf(block) === 'tbl' ? childrenOf(block, 'tr') : [];
  const [behind, equation, ...before] = childrenOf(rows[0], 'tc').reverse();
  if (rows.length !== 1 || !equation || before.length > 1 || before.some(wordsIn)) return null;
  const tex = onlyEquation(equation);
  const number = NUMBER.exec(wordsIn(behind!))?.[1];
  return tex && number && !wordsIn(equation) ? { block, tex, number } : null;
}

function inLine(block: Element): Found | null {
  const written = nameOf(block) === 'p' ? onlyEquation(block) : null;
  if (!written) return null;
  const words = wordsBeside(block);
  const [, before, own, end = ''] = OWN_NUMBER.exec(written) ?? [];
  if (own && !words.trim()) return { block, tex: withoutLines(before! + end), number: own };
  const number = /^\s*\t\s*\S+$/.test(words) && NUMBER.exec(words.trim())?.[1];
  return number ? { block, tex: written, number } : null;
}

function wordsIn(cell: Element): string {
  return wordsBeside(cell).trim();
}

function onlyEquation(place: Element): string | null {
  const [equation, ...others] = within(place, 'oMath');
  return equation && !others.length ? mathTex(equation).trim() : null;
}

/** What a line says outside of its equation, with its tabs. Anything but words counts as one. */
function wordsBeside(place: Element): string {
  return childrenOf(place)
    .map((el) => {
      const name = nameOf(el);
      if (name === 't') return textOf(el);
      if (name === 'tab') return '\t';
      if (name === 'drawing' || name === 'pict' || name === 'object' || name === 'footnoteReference')
        return '?';
      return UNSAID.has(name) ? '' : wordsBeside(el);
    })
    .join('');
}

const UNSAID: ReadonlySet<string> = new Set(['oMath', 'oMathPara', 'pPr', 'rPr', 'instrText', 'del']);

/** "(3)", "(2.1)" or "(A.4b)". */
const NUMBER = /^\(((?:\p{Lu}\.?)?\d+(?:[.–-]\d+)*\p{Ll}?)\)$/u;
/** At the end of the equation, which may stand in a list of lines for it. */
const OWN_NUMBER = /^([^#]*?)\\#\s*(?:\\left)?\(\s*([\w.–-]+?)\s*(?:\\right)?\)\s*(\\end\{aligned\})?$/;

function withoutLines(tex: string): string {
  const [, line] = /^\\begin\{aligned\}(.*)\\end\{aligned\}$/s.exec(tex) ?? [];
  return (line === undefined || /\\\\|&/.test(line) ? tex : line).trim();
}
