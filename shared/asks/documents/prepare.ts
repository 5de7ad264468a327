// The lines of a document's text.

/** The lines of a document's text, with their letters composed. */
export function docLines(text: string): string[] {
  return text.normalize('NFC').split(/\r\n?|[\n\f\v\u2028\u2029]/);
}

/** The lines that hold something, trimmed; no more than `most`. */
export function filledLines(lines: readonly string[], most: number): string[] {
  const filled: string[] = [];
  for (const line of lines) {
    const text = line.trim();
    if (text) filled.push(text);
    if (filled.length === most) break;
  }
  return filled;
}
