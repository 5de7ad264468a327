// A document as Markdown.
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';

export interface MarkdownOptions {
  /** Equations as TeX between dollar signs, or on one line as they are read. */
  math?: 'tex' | 'linear';
}

export function docToMarkdown(html: string, _options: MarkdownOptions = {}): string {
  return readParsedHtml(html, (doc) => `${doc.body.textContent?.trim() ?? ''}\n`);
}
