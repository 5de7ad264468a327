// A page as text with its headings and list items marked, so that a model finds its way in it.
import { pageText, withLetters } from '../../local-api/reading/page-text.ts';

/** As for its text, a tag that is never closed reaches to the end. */
export function htmlToNotation(html: string): string {
  const marked = withLetters(html)
    .replace(/<title\b[^>]*(?:>[^<]*|$)/i, '')
    .replace(/<h([1-6])\b[^>]*(?:>|$)/gi, (_, level: string) => `<br>${'#'.repeat(Number(level))} `)
    .replace(/<li\b[^>]*(?:>|$)/gi, '<br>- ');
  return pageText(marked).replace(/ +\n/g, '\n');
}
