// The first lines of a text, as a small preview shows them.

export interface TextHead {
  lines: string[];
  /** The text goes on. */
  more: boolean;
}

export interface HeadLimits {
  maxLines?: number;
  maxChars?: number;
  /** Characters of a line. */
  maxLine?: number;
}

const MAX_CHARS = 4096;
const PROBE_BYTES = 1024;
/** Controls, and marks that turn the direction of what follows. Tabs and line ends stay. */
const UNSAFE_CHARS = /[\u0000-\u0008\u000b-\u001f\u007f-\u009f\u202a-\u202e\u2066-\u2069\ufeff]/g;

/** Null for bytes that are no text. */
export function textHead(bytes: Uint8Array, limits: HeadLimits = {}): TextHead | null {
  const { maxChars = MAX_CHARS } = limits;
  if (bytes.subarray(0, PROBE_BYTES).includes(0)) return null;
  const slice = bytes.subarray(0, maxChars + 4);
  const isCut = bytes.length > slice.length;
  // A character that the cut has halved is left out.
  const text = new TextDecoder().decode(slice, { stream: isCut });
  return linesHead(text, isCut, limits);
}

export function linesHead(
  text: string,
  isCut: boolean,
  { maxLines = 8, maxChars = MAX_CHARS, maxLine = 240 }: HeadLimits = {},
): TextHead {
  const lines = whole(text.slice(0, maxChars)).replace(/\r\n?/g, '\n').replace(UNSAFE_CHARS, '').split('\n');
  const begun = lines.slice(Math.max(0, lines.findIndex(hasWords)));
  if (!begun.some(hasWords)) begun.length = 0;
  const shown = begun
    .slice(0, maxLines)
    .map((line) =>
      line.length > maxLine ? `${whole(line.slice(0, maxLine - 1))}…` : line.replaceAll('\t', '  '),
    );
  return {
    lines: shown.slice(0, shown.findLastIndex(hasWords) + 1),
    more: isCut || text.length > maxChars || begun.length > maxLines,
  };
}

const hasWords = (line: string) => line.trim() !== '';

/** Without the half of a character at its end. */
function whole(text: string): string {
  return text.replace(/[\ud800-\udbff]$/, '');
}
