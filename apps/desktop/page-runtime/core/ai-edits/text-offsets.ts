/** Ranges of text as offsets inside a host element, and back. */

/** Offsets of the range's text from the start of the host, or null when it holds no text. */
export function textOffsetsOf(_range: Range, _host: Element): { start: number; end: number } | null {
  return null;
}

/** The range between two offsets, or null when it would be empty. */
export function rangeFromTextOffsets(_host: Element, _start: number, _end: number): Range | null {
  return null;
}
