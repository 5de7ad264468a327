// Text that goes into markup as text.

/** Safe between tags and inside double-quoted attribute values. A missing value is the empty text. */
export function escapeHtml(value: unknown): string {
  return String(value ?? '').replace(/[&<>"]/g, (c) => ESCAPED[c]!);
}

const ESCAPED: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
