// Text that goes into markup as text.

/** Safe between tags and inside double-quoted attribute values. A missing value is the empty text. */
export function escapeHtml(value: unknown): string {
  return String(value ?? '').replace(/[&<>"]/g, (c) => ESCAPED[c]!);
}

/** In a page's text, a bare backslash may begin an equation. One that somebody has typed is written so, and never does. */
export const TYPED_BACKSLASH = '&#92;';

/** The same for the words of other programs' files. Those have equations of their own, and mean a backslash by a backslash. */
export function escapeWords(text: unknown): string {
  return escapeHtml(text).replaceAll('\\', TYPED_BACKSLASH);
}

const ESCAPED: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
