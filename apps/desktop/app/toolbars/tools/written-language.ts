/** The language that a document says it is written in. */
export function writtenLanguage(html: string): string {
  return /<html\b[^>]*?\slang\s*=\s*["']?([\w-]+)/i.exec(html)?.[1] ?? 'en';
}
