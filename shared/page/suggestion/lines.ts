// A suggestion of Vyr in memory: lines of inline runs. The first line of kind "text" goes on where the caret stands, every
// other one becomes a block of its own. The same notation tells the model what stands in the page.

/** A stretch of text with the same marks. */
export interface InlineRun {
  /** Of an equation, its TeX between "\(" and "\)". */
  text: string;
  b?: boolean;
  i?: boolean;
  s?: boolean;
  u?: boolean;
  href?: string;
  color?: string;
  /** The colour behind the text. */
  bg?: string;
  /** The TeX of an equation. */
  math?: string;
}

export type LineKind = 'text' | 'h' | 'ul' | 'ol' | 'quote' | 'callout' | 'special' | 'table' | 'math';

export interface SuggestionLine {
  kind: LineKind;
  /** Empty for tables and equations. */
  runs: InlineRun[];
  /** Of a heading. */
  level?: number;
  /** The own number of an item. */
  n?: number;
  /** It is a lettered item below the list item before it. */
  sub?: 'a' | 'A';
  /** An element that is to be made, with what the line says of it beside its description. */
  special?: { kind: string; attrs: Record<string, string> };
  rows?: InlineRun[][][];
  /** The first row is a header. */
  head?: boolean;
  tex?: string;
}

/** The background of a plain highlight. */
export const DEFAULT_HIGHLIGHT = '#fff59d';

export function runsText(runs: readonly InlineRun[]): string {
  return runs.map(({ text }) => text).join('');
}

export function lineText(line: SuggestionLine): string {
  if (line.kind === 'math') return line.tex ?? '';
  if (line.kind !== 'table') return runsText(line.runs);
  return (line.rows ?? []).map((row) => row.map(runsText).join(' ')).join('\n');
}

/** Each line break counts as one character. */
export function plainOf(lines: readonly SuggestionLine[]): string {
  return lines.map(lineText).join('\n');
}

/** For comparing with what is typed, whose quotation marks take the form of the language. Each letter keeps its place. */
export function straightQuotes(text: string): string {
  return text.replace(/[‘’‚]/g, "'").replace(/[“”„«»]/g, '"');
}

export function hasMarks({ b, i, s, u, href, color, bg }: InlineRun): boolean {
  return Boolean(b || i || s || u || href || color || bg);
}

/** Neighbours with the same marks become one run. */
export function mergeRuns(runs: readonly InlineRun[]): InlineRun[] {
  const merged: InlineRun[] = [];
  for (const run of runs) {
    const last = merged.at(-1);
    if (last && last.math === undefined && run.math === undefined && sameMarks(last, run)) {
      merged[merged.length - 1] = { ...last, text: last.text + run.text };
    } else merged.push(run);
  }
  return merged;
}

function sameMarks(one: InlineRun, other: InlineRun): boolean {
  return (
    !one.b === !other.b &&
    !one.i === !other.i &&
    !one.s === !other.s &&
    !one.u === !other.u &&
    one.href === other.href &&
    one.color === other.color &&
    one.bg === other.bg
  );
}
