// Makes texts that a model gave fit to stand in a page: no markup, no control characters, and never too long.

export function line(value: unknown, length: number): string {
  return cut(
    withoutTagSigns(textIn(value))
      .replace(/[\u0000-\u001f]/g, ' ')
      .replace(/\s+/g, ' '),
    length,
  );
}

/** Keeps tabs and line breaks, of which at most two follow each other. */
export function prose(value: unknown, length: number): string {
  const text = withoutTagSigns(textIn(value))
    .replace(/\r\n?/g, '\n')
    .replace(/[\u0000-\u0008\u000b-\u001f]/g, ' ')
    .replace(/[ \t]+/g, ' ')
    .replace(/\n(?: ?\n){2,}/g, '\n\n');
  return cut(text, length);
}

function textIn(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}

/** "Children < 3" is no tag, and "x<y" gets the blank that makes it none. */
export function withoutTagSigns(text: string): string {
  return text.replace(TAG, ' $1 ').replace(/<(?=[a-z/!?])/gi, ' < ');
}

const TAG = /<([/!?][^<>]*|[a-z][\w:-]*(?:\s[^<>]*=[^<>]*)?\s*\/?)>/gi;

/** Never through the middle of a character. */
function cut(text: string, length: number): string {
  return text
    .trim()
    .slice(0, length)
    .replace(/[\ud800-\udbff]$/, '')
    .trimEnd();
}
