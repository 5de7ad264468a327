// Reads the words of a text as it is painted: which of them look alike, where its lines lie, and how wide a frame may
// be in which they break as they do here. Each text node is read wholly or not at all, so that none is shown twice.
import { mathmlToLinear } from '../../../math/mathml-linear.ts';
import type { LiftedRun } from '../../deck/composition.ts';
import { readsRtl } from '../reads-rtl.ts';
import {
  formulaBox,
  isEquation,
  isPaintedText,
  isRasterish,
  isSilent,
  mathOf,
  visible,
} from './element-tests.ts';
import { type Line, linesOf } from './text-measures.ts';
import { lookOf, type WordLook, withCase } from './word-look.ts';

export interface Reading {
  runs: LiftedRun[];
  lines: Line[];
  /** How much wider a frame can be before a word fits on the line above it. */
  room: number;
  texts: Text[];
  formulas: Element[];
}

/** Longer texts are not measured word by word. */
const MOST_LETTERS = 4000;
/** Less is no gap but a rounding error. */
const LEAST_GAP = 0.75;

/** Null when there are no words, or when some of them can only be a picture. `isOther` says what isn't read with it. */
export function readWords(element: Element, isOther = (_inside: Element) => false): Reading | null {
  const runs: LiftedRun[] = [];
  const texts: Text[] = [];
  const formulas: Element[] = [];
  const boxes: DOMRect[] = [];
  const range = document.createRange();
  const isRightToLeft = readsRtl(element);

  const add = (run: LiftedRun) => {
    const last = runs.at(-1);
    if (last && looksLike(last, run)) last.text += run.text;
    else runs.push(run);
  };

  /** What stands between two texts of a line, or the air around them, goes to the letter before it. */
  const keepGap = (box: DOMRect | undefined) => {
    const before = boxes.at(-1);
    const last = runs.at(-1);
    if (!box || !before || !last || last.text === '\n' || last.math || !areOnOneLine(before, box)) return;
    const gap = isRightToLeft ? before.left - box.right : box.left - before.right;
    if (gap < LEAST_GAP) return;
    const letter = [...last.text].at(-1)!;
    const spacing = (last.spacing ?? 0) + gap;
    if (letter === last.text) last.spacing = spacing;
    else {
      last.text = last.text.slice(0, -letter.length);
      runs.push({ ...last, text: letter, spacing });
    }
  };

  const addText = (node: Text) => {
    const look = lookOf(node.parentElement!);
    if (!look.run.color) return;
    range.selectNodeContents(node);
    // Behind a picture, the first words may begin with a blank that is no part of them.
    if (!runs.length && look.spaces !== 'kept') range.setStart(node, Math.max(node.data.search(/\S/), 0));
    const painted = [...range.getClientRects()].filter(({ width, height }) => width && height);
    const isAfterSpace = !runs.length || /\s$/.test(runs.at(-1)!.text);
    const text = withCase(collapsed(node.data, look.spaces, isAfterSpace), look.letterCase);
    if (!text) return;
    keepGap(painted[0]);
    for (const part of text.split(/(\n)/)) if (part) add({ ...look.run, text: part });
    boxes.push(...painted);
    texts.push(node);
  };

  const addFormula = (formula: Element): boolean => {
    const math = mathOf(formula);
    const inside = formula.localName === 'math' ? formula : formula.querySelector('math');
    const { color, size, fontStack } = lookOf(formula).run;
    if (!math || !inside || math.display) return false;
    const box = formulaBox(inside);
    keepGap(box);
    const { mathml, tex } = math;
    runs.push({
      text: mathmlToLinear(math.mathml),
      size,
      fontStack,
      color,
      math: { mathml, ...(tex && { tex }) },
    });
    boxes.push(box);
    formulas.push(inside);
    return true;
  };

  const read = (from: Element): boolean =>
    [...from.childNodes].every((node) => {
      if (node instanceof Text) addText(node);
      if (!(node instanceof Element) || isSilent(node)) return true;
      if (node.localName === 'br') {
        const last = runs.at(-1);
        if (last && last.text !== '\n') last.text = last.text.replace(/ $/, '');
        runs.push({ ...lookOf(from).run, text: '\n' });
        return true;
      }
      if (isOther(node) || !visible(node) || isRasterish(node)) return true;
      if (isEquation(node)) return addFormula(node);
      return !isPaintedText(node) && read(node);
    });

  if (!read(element)) return null;
  trimEnd(runs);
  const lines = linesOf(boxes);
  if (!lines.length || !runs.length) return null;
  // In columns, or around something: no frame has that shape.
  if (lines.some(({ top }, at) => at > 0 && top < lines[at - 1]!.top)) return null;
  return { runs, lines, room: lines.length > 1 ? roomIn(texts, isRightToLeft) : 0, texts, formulas };
}

function looksLike(one: LiftedRun, other: LiftedRun): boolean {
  if (one.math || other.math || one.text === '\n' || other.text === '\n') return false;
  return JSON.stringify({ ...one, text: '' }) === JSON.stringify({ ...other, text: '' });
}

function areOnOneLine(one: DOMRect, other: DOMRect): boolean {
  const middle = (other.top + other.bottom) / 2;
  return middle >= one.top && middle <= one.bottom;
}

/** White space as the page shows it. */
function collapsed(text: string, spaces: WordLook['spaces'], isAfterSpace: boolean): string {
  const plain = text.replace(/[\u00ad\u200b\ufeff]/g, '').replace(/\r\n?/g, '\n');
  if (spaces === 'kept') return plain.replace(/\t/g, '    ');
  const short =
    spaces === 'lines'
      ? plain.replace(/[ \t]*\n[ \t]*/g, '\n').replace(/[ \t]+/g, ' ')
      : plain.replace(/[ \t\n\f]+/g, ' ');
  return isAfterSpace ? short.replace(/^ /, '') : short;
}

function trimEnd(runs: LiftedRun[]): void {
  for (let last = runs.at(-1); last; last = runs.at(-1)) {
    if (!last.math) last.text = last.text.trimEnd();
    if (last.text || last.math) return;
    runs.pop();
  }
}

/** By how much the narrowest of the lines that were full could have been longer. */
function roomIn(texts: readonly Text[], isRightToLeft: boolean): number {
  if (texts.reduce((length, { data }) => length + data.length, 0) > MOST_LETTERS) return 0;
  const range = document.createRange();
  let [start, end] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  const needed: number[] = [];
  let before: DOMRect | undefined;
  for (const node of texts) {
    for (const { index, 0: word } of node.data.matchAll(/\S+/g)) {
      range.setStart(node, index);
      range.setEnd(node, index + word.length);
      const box = range.getClientRects()[0];
      if (!box) continue;
      start = Math.min(start, box.left);
      end = Math.max(end, box.right);
      if (before && !areOnOneLine(before, box)) {
        const space = box.height / 5;
        needed.push(isRightToLeft ? -(before.left - space - box.width) : before.right + space + box.width);
      }
      before = box;
    }
  }
  const edge = isRightToLeft ? -start : end;
  return needed.length ? Math.max(Math.min(...needed) - edge, 0) : 0;
}
