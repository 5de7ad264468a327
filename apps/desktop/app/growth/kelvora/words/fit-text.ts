// Long prose in short pieces, which are shown one after the other and still read as the whole paragraph. Nothing is cut off,
// and a bracket is closed in the piece that opens it wherever that can be.

type Test = (character: string) => boolean;

const isDash: Test = (character) => character === '—' || character === '–';
/** Where a long piece is parted, the best places first. */
const SPLITTERS: readonly ((text: string) => string[])[] = [
  (text) => splitOnBreaks(text, (character) => isDash(character) || /[;:]/.test(character), isDash),
  (text) => splitOnBreaks(text, (character) => character === ','),
];

export interface LeadAndRest {
  lead: string[];
  rest: string[];
}

/** Pieces of at most so many words. */
export function chunk(text: string | null | undefined, limit = 21): string[] {
  const pieces: string[] = [];
  for (const sentence of (text ?? '').trim().split(/(?<=[.!?])\s+/)) fitPiece(sentence, limit, pieces);
  pieces.forEach((piece, i) => {
    if (i === pieces.length - 1 || !isDash(piece.at(-1) ?? '')) return;
    pieces[i] = piece.slice(0, -1).trimEnd();
    pieces[i + 1] = `— ${pieces[i + 1]}`;
  });
  return pieces.filter(Boolean);
}

/** The lead ends with a sentence where it can; all else is the rest. */
export function leadAndRest(text: string | null | undefined, size = 2, limit = 21): LeadAndRest {
  const pieces = chunk(text, limit);
  if (pieces.length <= size) return { lead: pieces, rest: [] };
  const last = pieces.slice(0, size).findLastIndex((piece) => /[.!?]["')\]]?$/.test(piece));
  const end = Math.max(last, 0) + 1;
  return { lead: pieces.slice(0, end), rest: pieces.slice(end) };
}

/** Adds the piece to the list, in as many lines as it needs. */
export function fitPiece(piece: string, limit: number, lines: string[]): void {
  const words = wordsOf(piece);
  if (words.length === 0) return;
  if (words.length <= limit) {
    lines.push(piece.trim());
    return;
  }
  for (const split of SPLITTERS) {
    const parts = split(piece).flatMap((part) => part.trim() || []);
    const packed = pack(parts, limit);
    if (packed.length < 2) continue;
    for (const line of packed) fitPiece(line, limit, lines);
    return;
  }
  for (let start = 0; start < words.length; ) {
    const end = windowEnd(words, start, Math.max(limit, 1));
    lines.push(words.slice(start, end).join(' '));
    start = end;
  }
}

/** Fills lines one after the other. A line with an open bracket goes on until it is closed. */
export function pack(pieces: readonly string[], limit: number): string[] {
  const lines: string[] = [];
  let line = '';
  for (const piece of pieces) {
    const longer = line ? `${line} ${piece}` : piece;
    if (line && depthOf(line) === 0 && wordsOf(longer).length > limit) {
      lines.push(line);
      line = piece;
    } else line = longer;
  }
  return line ? [...lines, line] : lines;
}

/** Cuts at the blanks that follow such a character, or come before one. These blanks are dropped. */
export function splitOnBreaks(text: string, after?: Test, before?: Test): string[] {
  const pieces: string[] = [];
  let start = 0;
  for (const { 0: blanks, index } of text.matchAll(/\s+/g)) {
    const end = index + blanks.length;
    if (!after?.(text.charAt(index - 1)) && !before?.(text.charAt(end))) continue;
    pieces.push(text.slice(start, index));
    start = end;
  }
  return [...pieces, text.slice(start)];
}

export function wordsOf(text: string): string[] {
  return text.split(/\s+/).filter(Boolean);
}

/** How many brackets are still open. */
function depthOf(text: string): number {
  return (text.match(/[([{]/g)?.length ?? 0) - (text.match(/[)\]}]/g)?.length ?? 0);
}

/** Not within brackets, unless they are open from the first word on. */
function windowEnd(words: readonly string[], start: number, limit: number): number {
  const end = start + limit;
  if (end >= words.length) return words.length;
  let depth = 0;
  let closed = end;
  for (let i = start; i < end; i++) {
    depth += depthOf(words[i]!);
    if (depth === 0 && i > start) closed = i + 1;
  }
  return closed;
}
