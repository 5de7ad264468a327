// What Vyr says while it thinks, made readable: without the page that it begins to write, line by line, word by word.

export type ThinkRun = { kind: 'text' | 'b' | 'i' | 'code'; s: string };
/**
 * The kind decides which extra field exists: level only on headings, num only on numbered items.
 */
export type ThinkBlock = { inl: ThinkRun[] } & (
  | { kind: 'h'; level: number }
  | { kind: 'oli'; num: number }
  | { kind: 'li' | 'p' }
);

const MOST = 1200;
/**
 * A tag name must be followed by a space, ">" or "/", so a lone "<" in prose, as in "a < b",
 * doesn't count as the start of a page.
 */
const PAGE_BEGINS = /<(?:!doctype|html|head|body|style|section|div|h[1-6]|p|ul|ol)[\s>/]|===\s*FILE:/i;

export function cleanThinking(raw: string): string {
  const at = raw.search(PAGE_BEGINS);
  // The cut comes first: only then does the code fence that introduced the page stand at the end,
  // where the next pattern can remove it.
  const text = (at < 0 ? raw : raw.slice(0, at))
    .replace(/```\w*\s*$/, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
  // The tail is kept because the newest words are there; with the ellipsis the result has at most
  // 1201 characters.
  return text.length > MOST ? `…${text.slice(-MOST)}` : text;
}

export function parseThinkMarkdown(text: string): ThinkBlock[] {
  return text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
    .map((line): ThinkBlock => {
      const heading = /^(#{1,3})\s+(.*?)(?:\s*#+)?$/.exec(line);
      if (heading) return { kind: 'h', level: heading[1]!.length, inl: parseThinkInline(heading[2]!) };
      // The space after the mark is required. Without it a line such as "**Next**:" would be taken
      // for a bullet and never reach the check for bold lines.
      const bullet = /^[-*+•–—]\s+(.*)$/.exec(line);
      if (bullet) return { kind: 'li', inl: parseThinkInline(bullet[1]!) };
      const numbered = /^(\d+)[.)]\s+(.*)$/.exec(line);
      if (numbered) return { kind: 'oli', num: Number(numbered[1]), inl: parseThinkInline(numbered[2]!) };
      // A line that is bold as a whole serves as a heading of level 3, without its colon.
      const bold = /^(?:\*\*([^*]+)\*\*|__([^_]+)__):?$/.exec(line);
      if (bold) return { kind: 'h', level: 3, inl: [{ kind: 'text', s: bold[1] ?? bold[2]! }] };
      return { kind: 'p', inl: parseThinkInline(line) };
    });
}

export function parseThinkInline(line: string): ThinkRun[] {
  // The lookarounds leave single marks inside words alone, so "a_b_c" stays plain. The g flag is
  // needed, since matchAll throws without it.
  const marks =
    /\*\*([^*]+)\*\*|__([^_]+)__|(?<![\w*])\*([^*\n]+)\*(?![\w*])|(?<![\w_])_([^_\n]+)_(?![\w_])|`([^`]+)`/g;
  const runs: ThinkRun[] = [];
  let from = 0;
  const plain = (to: number) => {
    // Two marks side by side leave no text between them, and no empty run is made for it.
    if (to > from) runs.push({ kind: 'text', s: line.slice(from, to) });
  };
  for (const match of line.matchAll(marks)) {
    plain(match.index);
    from = match.index + match[0].length;
    const [, b, b2, i, i2, code] = match;
    if (code !== undefined) runs.push({ kind: 'code', s: code });
    else if (b ?? b2) runs.push({ kind: 'b', s: (b ?? b2)! });
    else runs.push({ kind: 'i', s: (i ?? i2)! });
  }
  plain(line.length);
  return runs;
}

/** How much of the buffer is shown, and what that reads like. */
export interface Revealed {
  at: number;
  prefix: string;
  text: string;
}

/**
 * Also the state to which revealMore returns when the buffer is empty or has been replaced.
 */
export const NOTHING_REVEALED: Revealed = { at: 0, prefix: '', text: '' };
const MOST_STEPS = 16;

/** The next words. A long backlog is caught up with. */
export function revealMore(buffer: string, before: Revealed): Revealed {
  if (!buffer) return NOTHING_REVEALED;
  // The buffer may only have grown since the last call. If it no longer starts with what was used
  // up, it is another thought and begins at its first word.
  const isSame = buffer.startsWith(before.prefix) && before.at <= buffer.length;
  let { at, text } = isSame ? before : NOTHING_REVEALED;
  const shown = text;
  const waiting = buffer.length - at;
  if (waiting <= 0) return { at, prefix: buffer, text: buffer };
  // With 900 characters waiting two words come per call, with 2500 four.
  const budget = waiting > 1600 ? 4 : waiting > 800 ? 2 : 1;
  // The loop goes on past the budget while the visible text is unchanged, so that a hidden mark
  // doesn't cost a tick. MOST_STEPS bounds it; at has moved on all the same, and the next call
  // continues from there.
  for (
    let steps = 0, words = 0;
    steps < MOST_STEPS && at < buffer.length && (words < budget || text === shown);
    steps++
  ) {
    at += /^\s*\S*/.exec(buffer.slice(at))![0].length || 1;
    // At the end of the buffer the text is shown as it is, even with an open mark.
    const next = at >= buffer.length ? buffer : sanitizeThinkFrontier(buffer.slice(0, at), buffer.slice(at));
    if (next !== text) words++;
    text = next;
  }
  return { at, prefix: buffer.slice(0, at), text };
}

/** What begins a line, or is still open at its end, is not shown before there are words for it. */
export function sanitizeThinkFrontier(prefix: string, rest: string): string {
  const line = prefix.slice(prefix.lastIndexOf('\n') + 1);
  // The pattern demands a mark, so line is never empty here; a slice to -0 would drop the whole
  // prefix.
  if (/^\s*(?:#{1,3}|[-*+•–—]|\d+[.)])\s*$/.test(line)) return prefix.slice(0, -line.length).trimEnd();
  // An even number of parts means an odd number of marks: "**two" splits into two parts, so one
  // mark is open.
  const open = ['**', '__', '`'].find((mark) => line.split(mark).length % 2 === 0);
  // Text is held back only if the closing mark is already in the rest of the same line. A mark
  // that is never closed would otherwise block everything after it.
  if (!open || !rest.split('\n', 1)[0]!.includes(open)) return prefix;
  return prefix.slice(0, prefix.lastIndexOf(open)).trimEnd();
}
