// What a model says around its work is no part of it: a sentence before a code fence, a remark below it, "Here is a
// shorter version:" above the words that were asked for.

export interface FencedPiece {
  /** What stands before the fence. */
  before: string;
  piece: string;
  /** What stands below it. */
  after: string;
}

/** What the first code fence of a reply holds; where it never closes, as far as the reply goes. Null without one. */
export function fencedPiece(reply: string): FencedPiece | null {
  const opening = /^[ \t]*```[\w+-]*[ \t]*\r?\n/m.exec(reply);
  if (!opening) return null;
  const rest = reply.slice(opening.index + opening[0].length);
  const closing = /(?:^|\r?\n)[ \t]*```[ \t]*\r?$/m.exec(rest);
  const before = reply.slice(0, opening.index);
  if (!closing) return { before, piece: rest, after: '' };
  return { before, piece: rest.slice(0, closing.index), after: rest.slice(closing.index + closing[0].length) };
}

/** What is to be written into a file, without a fence around all of it. In a text, a fence of code is an example. */
export function withoutFence(work: string, fileName: string): string {
  const fenced = fencedPiece(work);
  const isExample = /\.(?:md|markdown|txt)$/i.test(fileName) && !/^\s*```(?:md|markdown|te?xt)\b/i.test(work);
  return fenced && !isExample && !`${fenced.before}${fenced.after}`.trim() ? fenced.piece : work;
}

/** Without a first line that ends with a colon, where others follow. New words for old ones that had a colon may begin so. */
export function withoutLeadIn(reply: string, old = ''): string {
  if (/[:：]/.test(old)) return reply;
  return reply.replace(/^\s*[^\n]*[:：][ \t\r]*\n(?=\s*\S)/, '').trimStart();
}

/** Without the quotes around all of it: in '"Yes" or "no"' they stay. */
export function unquoted(text: string): string {
  const inner = /^["'“”„‘‚«»「『《]([\s\S]+)["'“”‘’«»」』》]$/.exec(text)?.[1];
  return inner === undefined || /["“”„«»「」『』《》]|\s['‘‚]/.test(inner) ? text : inner.trim();
}
