/**
 * Others have deleted what stood beside a person's words, and undo takes these: the line is empty then. Without a break in it, it
 * would have no height, and whatever is typed there next would be lost.
 */
export function withLinesOpen(html: string, before: string): string {
  return html.replace(EMPTY_LINE, (line, start: string) =>
    before.includes(line) ? line : `${start}<br>${line.slice(start.length)}`,
  );
}

const EMPTY_LINE = /(<(p|h[1-6]|li|blockquote|pre)(?=[\s>])[^<>]*>)<\/\2>/gi;
