// The page as a model keeps it in mind: whole while it is short, else its headings and what stands around the block that
// is being written.
import { markEmptyBlock } from './stable-text.ts';
import { BUDGET, CURRENT_BLOCK } from './writer-calls.ts';

const SLIDE = /^\[Slide \d+ of \d+\]/;
const LANDMARK = /^(?:#{1,6}\s|\[Slide \d+ of )/;

/** `prev` is the text before the block, which tells it from others that say the same. */
export function snapshotOf(doc: string, block: string, prev: string, budget: number = BUDGET.snapshot): string {
  // Marked first: a shortened line would no longer tell which block it is.
  return shortened(markBlock(doc.trim(), block, prev), lastLine(prev), budget);
}

function markBlock(text: string, block: string, prev: string): string {
  const own = firstLine(block);
  const anchor = lastLine(prev);
  const above = anchor ? text.indexOf(anchor) : -1;
  // A block that has just been begun says the same as many a word above it.
  const from = above === -1 ? 0 : above + anchor.length;
  const at = own ? text.indexOf(own, from) : -1;
  if (at === -1) return markEmptyBlock(text, block.includes('\n') ? own : block, anchor);
  const lineEnd = text.indexOf('\n', at);
  const end = lineEnd === -1 ? text.length : lineEnd;
  return text.slice(0, at) + CURRENT_BLOCK + text.slice(end);
}

function shortened(doc: string, anchor: string, budget: number): string {
  if (doc.length <= budget) return doc;
  const lines = doc.split('\n');
  const marked = lines.findIndex((line) => line.includes(CURRENT_BLOCK));
  const nearby = anchor ? lines.findIndex((line) => line.includes(anchor)) : lines.length - 1;
  const current = marked === -1 ? Math.max(0, nearby) : marked;
  const kept = new Set<number>();
  let used = 0;
  const keep = (at: number): boolean => {
    if (at < 0 || at >= lines.length || kept.has(at)) return true;
    const length = Math.min(lines[at]!.length, LONGEST_LINE) + 1;
    if (used + length > budget) return false;
    kept.add(at);
    used += length;
    return true;
  };
  keep(current);
  // A deck's slides are found by their lines.
  for (const [at, line] of lines.entries()) if (SLIDE.test(line)) keep(at);
  for (const [at, line] of lines.entries()) if (LANDMARK.test(line) && used < budget / 3) keep(at);
  for (let away = 1; away < lines.length; away++) if (!keep(current - away) || !keep(current + away)) break;

  const shown: string[] = [];
  let last = -1;
  for (const at of [...kept].sort((a, b) => a - b)) {
    if (at > last + 1) shown.push('…');
    shown.push(shortLine(lines[at]!));
    last = at;
  }
  if (last < lines.length - 1) shown.push('…');
  return shown.join('\n');
}

const LONGEST_LINE = 600;

/** The mark stands at the end of its line, and stays. */
function shortLine(line: string): string {
  if (line.length <= LONGEST_LINE) return line;
  return line.endsWith(CURRENT_BLOCK)
    ? `…${line.slice(1 - LONGEST_LINE)}`
    : `${line.slice(0, LONGEST_LINE - 1)}…`;
}

function firstLine(text: string): string {
  return (
    text
      .split('\n')
      .find((line) => line.trim())
      ?.trim() ?? ''
  );
}

function lastLine(text: string): string {
  return (
    text
      .split('\n')
      .findLast((line) => line.trim())
      ?.trim() ?? ''
  );
}
