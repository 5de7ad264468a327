// A document as plain text.
import { docToMarkdown } from './markdown.ts';

export function docToPlainText(html: string): string {
  return docToMarkdown(html, { math: 'linear' });
}
