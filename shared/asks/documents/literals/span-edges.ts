// A hit in marked-up text is shown whole: with the opening of its heading, bracket or emphasis, or up to the end of the
// object that it begins.

const MOST_BEFORE = 80;
const MOST_AFTER = 2000;

const BARE_MARKER = /(?:#{1,6}|={2,}|-{3,}|\*{2,3}|\[|>{2,}|[【〔]) *$/;
const MARKED_TEXT = /(?:#{1,6}\s|={2,}|\*{2,3}|[[【])([^\r\n#=*[\]【】]{0,60})$/;

/** Where the marker opens that stands before a place on its line; the place itself where none does. */
export function openShell(text: string, at: number): number {
  const line = Math.max(text.lastIndexOf('\n', at - 1), text.lastIndexOf('\r', at - 1)) + 1;
  const from = at > 0 ? Math.max(line, at - MOST_BEFORE) : 0;
  const before = text.slice(from, at);
  for (const pattern of [BARE_MARKER, MARKED_TEXT]) {
    const marker = pattern.exec(before);
    if (marker && opens(text, from + marker.index)) return from + marker.index;
  }
  return at;
}

/** Where the braced object ends that begins at a place; the end of the line for one that isn't closed nearby. */
export function braceEnd(text: string, at: number): number {
  const last = Math.min(text.length, at + MOST_AFTER);
  let depth = 0;
  let isQuoted = false;
  for (let place = at; place < last; place++) {
    const character = text[place];
    if (isQuoted) {
      if (character === '\\') place++;
      else if (character === '"') isQuoted = false;
    } else if (character === '"') isQuoted = true;
    else if (character === '{') depth++;
    else if (character === '}' && --depth === 0) return place + 1;
  }
  const end = text.slice(at).search(/[\r\n]/);
  return end < 0 ? text.length : at + end;
}

/** An asterisk marker opens only between white space and a word; behind a word it closes one. */
function opens(text: string, at: number): boolean {
  if (text[at] !== '*') return true;
  let after = at;
  while (text[after] === '*') after++;
  const isFree = at === 0 || /\s/.test(text[at - 1]!);
  return isFree && after < text.length && !/\s/.test(text[after]!);
}
