/**
 * What the keys of a code editor do, on plain text: each rule takes the code and the selected stretch, and answers the
 * new code and where the selection stands in it.
 */

export interface CodeEdit {
  text: string;
  start: number;
  end: number;
  /** The caret leaves the block. */
  exit?: boolean;
}

/** One step of indentation as this code has it: a tab, or two to eight spaces. Four when it doesn't tell. */
export function indentUnit(text: string): string {
  const lines = text.split('\n').filter((line) => line.trim());
  if (lines.some((line) => line.startsWith('\t'))) return '\t';
  const widths = lines.map((line) => /^ */.exec(line)![0].length).filter((width) => width > 0);
  const least = Math.min(...widths);
  return ' '.repeat(least >= 2 && least <= 8 ? least : 4);
}

/** Enter: a new line as deep as this one, or deeper behind what opens a block. On an empty last line it leaves. */
export function enterInCode(text: string, start: number, end: number): CodeEdit {
  const from = lineStart(text, start);
  const lineEnd = text.indexOf('\n', start);
  const to = lineEnd < 0 ? text.length : lineEnd;
  const isBlankLast = !text.slice(from, to).trim() && !text.slice(to).replace(/\n$/, '').trim();
  if (start === end && from > 0 && isBlankLast)
    return { text: text.slice(0, from - 1), start: from - 1, end: from - 1, exit: true };

  const line = text.slice(from, start);
  const indent = /^[ \t]*/.exec(line)![0];
  const before = line.trimEnd();
  let after = text.slice(end);
  const opens = /[{([]$/.test(before) || (before.endsWith(':') && OPENS_WITH_COLON.test(before));
  const inserted = `\n${indent}${opens ? indentUnit(text) : ''}`;
  const caret = start + inserted.length;
  let rest = '';
  if (/^[ \t]*[})\]]/.test(after) && /[{([]$/.test(before)) {
    rest = `\n${indent}`;
    after = after.trimStart();
  }
  let code = text.slice(0, start) + inserted + rest + after;
  // A last line without letters shows only when something follows it.
  if (caret === code.length && code.endsWith('\n')) code += '\n';
  return { text: code, start: caret, end: caret };
}

const OPENS_WITH_COLON = /^\s*(def|class|if|elif|else|for|while|try|except|finally|with|async|match|case)\b/;

/** Tab types one step of indentation, or moves every selected line. */
export function tabInCode(text: string, start: number, end: number, outdent: boolean): CodeEdit {
  const unit = indentUnit(text);
  if (!outdent && start === end) {
    const caret = start + unit.length;
    return { text: text.slice(0, start) + unit + text.slice(start), start: caret, end: caret };
  }
  const first = lineStart(text, start);
  const lastChar = end > start ? end - 1 : end;
  const edit = { start, end };
  let code = text.slice(0, first);
  let at = first;
  while (at <= lastChar || at === first) {
    const next = text.indexOf('\n', at);
    const line = text.slice(at, next < 0 ? text.length : next + 1);
    const removed = outdent ? leadingStep(line, unit) : 0;
    const place = code.length;
    code += outdent ? line.slice(removed) : unit + line;
    for (const side of ['start', 'end'] as const)
      edit[side] += shiftOf(edit[side], place, removed, outdent ? 0 : unit.length, side);
    if (next < 0) {
      at = text.length;
      break;
    }
    at = next + 1;
  }
  code += text.slice(at);
  const within = (offset: number) => Math.min(Math.max(0, offset), code.length);
  const moved = within(edit.start);
  return { text: code, start: moved, end: start === end ? moved : within(edit.end) };
}

/** A bracket that closes a block moves out a step when nothing stands before it on its line. */
export function closerInCode(text: string, start: number, end: number, typed: string): CodeEdit | null {
  const before = text.slice(lineStart(text, start), start);
  if (start !== end || !/^[})\]]$/.test(typed) || !/^[ \t]+$/.test(before)) return null;
  const unit = indentUnit(text);
  const removed = before.endsWith(unit)
    ? unit.length
    : before.endsWith('\t')
      ? 1
      : Math.min(before.length, unit.length);
  const caret = start - removed + 1;
  return { text: text.slice(0, start - removed) + typed + text.slice(end), start: caret, end: caret };
}

/** Puts text in place of the selection. */
export function pasteInCode(text: string, start: number, end: number, pasted: string): CodeEdit {
  const clean = pasted.replace(/\r\n?/g, '\n');
  const caret = start + clean.length;
  // A line break at the very end is not seen without another behind it.
  const rest = text.slice(end) || (clean.endsWith('\n') ? '\n' : '');
  return { text: text.slice(0, start) + clean + rest, start: caret, end: caret };
}

/** A search that begins before the text would still find a line break at its very start. */
function lineStart(text: string, offset: number): number {
  return offset > 0 ? text.lastIndexOf('\n', offset - 1) + 1 : 0;
}

/** How many characters one step out takes from a line's start. */
function leadingStep(line: string, unit: string): number {
  if (line.startsWith('\t')) return 1;
  const most = unit === '\t' ? 4 : unit.length;
  return Math.min(/^ */.exec(line)![0].length, most);
}

/** How far an end of the selection moves when a line that begins at `place` loses or gains characters there. */
function shiftOf(offset: number, place: number, removed: number, added: number, side: 'start' | 'end'): number {
  if (removed) return offset <= place ? 0 : -Math.min(removed, offset - place);
  return offset > place || (offset === place && side === 'end') ? added : 0;
}
