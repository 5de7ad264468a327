// A quote holds an answer as it was written, on one line: the marks of its headings and tables then stand in the middle.

export function plainQuote(quote: string): string {
  return (
    quote
      .replace(/!?\[([^\]]*)\]\([^)\s]*\)/g, '$1')
      .replace(/\*\*|`+/g, '')
      .replace(/\|(?:\s*:?-{2,}:?\s*\|)+/g, ' ')
      .replace(/(?<=^|\s)(?:#{1,6}|\|)(?=\s|$)/g, ' ')
      // In the middle of a sentence it compares two things.
      .replace(/(?<=^|[:.!?]\s+)>\s/g, '')
      .replace(/(?<![\p{L}\p{N}])[*_]([^*_]+)[*_](?![\p{L}\p{N}])/gu, '$1')
      .replace(/\s+/g, ' ')
      .trim()
  );
}
