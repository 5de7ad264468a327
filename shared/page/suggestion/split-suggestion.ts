// Cuts a suggestion where the person has typed or taken part of it.
import { type InlineRun, lineText, type SuggestionLine } from './lines.ts';

/** `count` is in characters of the plain text, in which a line break is one. Tables and equations are never cut. */
export function splitSuggestion(
  lines: readonly SuggestionLine[],
  count: number,
): { head: SuggestionLine[]; rest: SuggestionLine[] } {
  if (count <= 0) return { head: [], rest: [...lines] };
  const head: SuggestionLine[] = [];
  let left = count;
  for (const [at, line] of lines.entries()) {
    if (at > 0 && left-- === 0) return { head, rest: [text([]), ...lines.slice(at)] };
    const { length } = lineText(line);
    if (length <= left) {
      head.push(line);
      left -= length;
      continue;
    }
    if (line.kind === 'table' || line.kind === 'math') return { head, rest: [text([]), ...lines.slice(at)] };
    const cut = cutRuns(line.runs, left);
    return { head: [...head, { ...line, runs: cut.head }], rest: [text(cut.rest), ...lines.slice(at + 1)] };
  }
  return { head, rest: [] };
}

function text(runs: InlineRun[]): SuggestionLine {
  return { kind: 'text', runs };
}

function cutRuns(runs: readonly InlineRun[], count: number): { head: InlineRun[]; rest: InlineRun[] } {
  const head: InlineRun[] = [];
  let left = count;
  for (const [at, run] of runs.entries()) {
    if (left === 0) return { head, rest: runs.slice(at) };
    if (run.text.length <= left || run.math !== undefined) {
      head.push(run);
      left = Math.max(0, left - run.text.length);
      continue;
    }
    head.push({ ...run, text: run.text.slice(0, left) });
    return { head, rest: [{ ...run, text: run.text.slice(left) }, ...runs.slice(at + 1)] };
  }
  return { head, rest: [] };
}
