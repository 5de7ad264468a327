// Formulas in markdown: `$…$` and `\(…\)` within a line, `$$…$$` and `\[…\]` on their own. Sums of money are no formulas, and what
// is never closed is text.

import type { MarkdownIt, StateBlock, StateInline } from 'markdown-it';
import { mayCloseFormula, mayOpenFormula } from '#shared/math/tex-spans.ts';

/** Makes tokens of the type "tex". Those whose `markup` is "display" stand on a line of their own. */
export function readTex(reader: MarkdownIt): void {
  reader.inline.ruler.before('escape', 'tex', withinLine);
  reader.block.ruler.before('fence', 'tex_block', onItsOwn, {
    alt: ['paragraph', 'reference', 'blockquote', 'list'],
  });
}

const MARKS = [
  { open: '$$', close: '$$', display: true },
  { open: '\\[', close: '\\]', display: true },
  { open: '\\(', close: '\\)', display: false },
  { open: '$', close: '$', display: false },
] as const;

/** Looking for an end that isn't there is done once for each text. */
const unclosed = new WeakMap<StateInline, Set<string>>();

function withinLine(state: StateInline, silent: boolean): boolean {
  const { src, pos, posMax } = state;
  const mark = MARKS.find(({ open }) => src.startsWith(open, pos));
  if (!mark) return false;
  const start = pos + mark.open.length;
  const end = mark.open === '$' ? endOfDollars(src, start) : endOf(state, mark.close, start);
  if (end < 0 || end + mark.close.length > posMax) return false;
  const tex = src.slice(start, end).trim();
  if (!tex) return false;
  if (!silent) {
    const token = state.push('tex', 'math', 0);
    token.content = tex;
    token.markup = mark.display ? 'display' : '';
  }
  state.pos = end + mark.close.length;
  return true;
}

function endOf(state: StateInline, close: string, from: number): number {
  const missing = unclosed.get(state);
  if (missing?.has(close)) return -1;
  const end = state.src.indexOf(close, from);
  if (end < 0) unclosed.set(state, new Set(missing).add(close));
  return end;
}

function endOfDollars(src: string, start: number): number {
  if (src[start] === '$' || !mayOpenFormula(src, start - 1)) return -1;
  let end = src.indexOf('$', start);
  while (end > 0 && src[end - 1] === '\\') end = src.indexOf('$', end + 1);
  return end > start && mayCloseFormula(src, end) ? end : -1;
}

const MOST_LINES = 200;

/** It ends with its line, and holds no empty one. */
function onItsOwn(state: StateBlock, startLine: number, endLine: number, silent: boolean): boolean {
  if (state.sCount[startLine]! - state.blkIndent >= 4) return false;
  const begin = state.bMarks[startLine]! + state.tShift[startLine]!;
  const mark = MARKS.find(({ open, display }) => display && state.src.startsWith(open, begin));
  if (!mark) return false;
  const lines: string[] = [];
  for (let line = startLine; line < endLine && line < startLine + MOST_LINES; line++) {
    if (state.isEmpty(line) || (line > startLine && state.sCount[line]! < state.blkIndent)) return false;
    const from = line === startLine ? begin + mark.open.length : state.bMarks[line]! + state.tShift[line]!;
    const text = state.src.slice(from, state.eMarks[line]).trimEnd();
    const end = text.indexOf(mark.close);
    // Words behind it belong to the same line.
    if (end >= 0 && end + mark.close.length < text.length) return false;
    lines.push(end < 0 ? text : text.slice(0, end));
    if (end < 0) continue;
    const tex = lines.join('\n').trim();
    if (!tex) return false;
    if (silent) return true;
    const token = state.push('tex', 'math', 0);
    Object.assign(token, { content: tex, markup: 'display', map: [startLine, line + 1], block: true });
    state.line = line + 1;
    return true;
  }
  return false;
}
