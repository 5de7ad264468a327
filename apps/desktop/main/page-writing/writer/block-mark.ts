// The text of the page that a model keeps in mind marks the block which is being written. When the person goes on to
// another one, the mark follows, and what it stood for comes back.

import { oneLine } from '#shared/text/one-line.ts';
import { CURRENT_BLOCK } from './writer-calls.ts';
import { lineOf } from './writer-input.ts';

const HEAD = 60;
const LIKENESS = 12;

export function placeMark(stable: string, marked: string, before: string, following: string): string {
  const line = lineOf(before).trim();
  const old = marked.trim();
  if (hasWords(line) && old && isSameBlock(line, old)) return stable;
  const { start, text: doc } = documentPart(stable);
  if (start === -1 || !doc.includes(CURRENT_BLOCK)) return line ? stable : markGap(stable, before, following);

  const restored = stable.slice(0, start) + doc.replace(CURRENT_BLOCK, () => (hasWords(old) ? old : ''));
  if (!line) return markGap(restored, before, following);
  if (!hasWords(line)) return restored;
  const above = before.slice(0, before.length - lineOf(before).length).replace(/…\s*$/, '');
  const lines = restored.slice(start).split('\n');
  const at = lineOfBlock(lines, line, above);
  if (at === -1) return markGap(restored, above, following);
  const found = lines[at]!.indexOf(line.slice(0, LIKENESS));
  lines[at] = found === -1 ? CURRENT_BLOCK : lines[at]!.slice(0, found) + CURRENT_BLOCK;
  return restored.slice(0, start) + lines.join('\n');
}

/** A few letters stand in many lines: theirs is the one below the line that stands above the caret. */
function lineOfBlock(lines: readonly string[], line: string, above: string): number {
  const holds = (one: string, head: string) => one.replace(/\s+/g, ' ').includes(head);
  const head = headOf(line);
  const upper = headOf(above.split('\n').findLast((one) => one.trim()) ?? '') || '<document';
  const isBelow = (at: number) => holds(lines.slice(0, at).findLast((one) => one.trim()) ?? '', upper);
  return lines.findIndex((one, at) => holds(one, head) && (line.length >= LIKENESS || isBelow(at)));
}

/** Marks the place between two blocks. */
export function markGap(stable: string, before: string, following: string): string {
  const linesWithText = (text: string) => text.split('\n').flatMap((line) => line.trim() || []);
  const first = linesWithText(following)[0] ?? '';
  const prev = linesWithText(before).at(-1) ?? '';
  const { start, text } = documentPart(stable);
  if (start === -1) return stable;
  const head = stable.slice(0, start);
  const named =
    prev && text.includes(CURRENT_BLOCK) && !text.includes(prev)
      ? text.replace(CURRENT_BLOCK, () => prev)
      : text;
  const doc = named.replaceAll(CURRENT_BLOCK, '');
  if (!first) {
    const end = doc.indexOf('</document>');
    const at = prev ? doc.lastIndexOf(prev, end === -1 ? undefined : end - 1) : -1;
    if (at === -1 || (end !== -1 && at > end)) return stable;
    const lineEnd = doc.indexOf('\n', at + prev.length);
    const cut = lineEnd === -1 ? doc.length : lineEnd;
    return `${head}${doc.slice(0, cut)}\n\n${CURRENT_BLOCK}${doc.slice(cut)}`;
  }
  const from = prev ? doc.indexOf(prev) : -1;
  const at = doc.indexOf(first, from === -1 ? 0 : from + prev.length);
  return at === -1 ? stable : `${head}${doc.slice(0, at)}${CURRENT_BLOCK}\n\n${doc.slice(at)}`;
}

export function markSlide(stable: string, marked: string, slide: number, caretLine: string): string {
  const { start, text } = documentPart(stable);
  if (start === -1) return stable;
  const old = marked.trim();
  const doc = text.includes(CURRENT_BLOCK)
    ? text.replace(` ${CURRENT_BLOCK}`, '').replace(CURRENT_BLOCK, () => (hasWords(old) ? old : ''))
    : text;
  const restored = stable.slice(0, start) + doc;
  const lines = doc.split('\n');
  const first = lines.findIndex((line) => line.startsWith(`[Slide ${slide} of `)) + 1;
  if (first === 0) return restored;
  const end = lines.findIndex((line, at) => at >= first && /^\[Slide \d+ of |<\/document>/.test(line));
  const last = end === -1 ? lines.length : end;
  const own = caretLine.trim();
  const at = own ? lines.findIndex((line, n) => n >= first && n < last && line.trim() === own) : -1;
  if (at !== -1) lines[at] = `${lines[at]!.trimEnd()} ${CURRENT_BLOCK}`;
  else lines.splice(last > first && !lines[last - 1]!.trim() ? last - 1 : last, 0, CURRENT_BLOCK);
  return stable.slice(0, start) + lines.join('\n');
}

function isSameBlock(line: string, old: string): boolean {
  const [one, other] = [headOf(line), headOf(old)];
  if (one === other) return true;
  const begins = (text: string, head: string) => text.replace(/\s+/g, ' ').startsWith(head);
  return line.length >= LIKENESS && old.length >= LIKENESS && (begins(line, other) || begins(old, one));
}

function headOf(text: string): string {
  return oneLine(text).slice(0, HEAD);
}

function hasWords(text: string): boolean {
  return /[\p{L}\p{N}]/u.test(text);
}

function documentPart(stable: string): { start: number; text: string } {
  const start = stable.indexOf('<document');
  return { start, text: start === -1 ? '' : stable.slice(start) };
}
