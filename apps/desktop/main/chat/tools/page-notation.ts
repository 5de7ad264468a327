// A page as text with its headings, list items, ticks and cells marked, so that a model finds its way in it.
import { pageText, withLetters, withWholeWords } from '../../local-api/reading/page-text.ts';

/** As for its text, a tag that is never closed reaches to the end. */
export function htmlToNotation(html: string): string {
  const marked = withTicks(withLetters(html))
    .replace(/<title\b[^>]*(?:>[^<]*|$)/i, '')
    .replace(/<h([1-6])\b[^>]*(?:>|$)/gi, (_, level: string) => `<br>${'#'.repeat(Number(level))} `)
    .replace(/<li\b[^>]*(?:>|$)/gi, '<br>- ')
    // A row is one line, whatever stands in its cells.
    .replace(
      /(<t[dh]\b[^<>]*>)((?:(?!<\/?t(?:[dhr]|able)\b)[\s\S])*)(?=<\/t[dh]\b)/gi,
      (_, cell, words) => cell + words.replace(/<br\b[^<>]*>|<\/(?:p|div)\s*>|\n/gi, ' '),
    )
    .replace(/<\/t[dh]\s*>(?=\s*<t[dh]\b)/gi, ' | ');
  return pageText(withWholeWords(marked)).replace(/ +\n/g, '\n');
}

/** What is done in a checklist, and what is ticked in a form. */
function withTicks(html: string): string {
  const lists: boolean[] = [];
  return html.replace(
    /<(\/?)(ul|ol|li|input)\b([^<>]*)>/gi,
    (tag, end: string, name: string, attributes: string) => {
      if (/^[uo]l$/i.test(name)) {
        if (end) lists.pop();
        else lists.push(/\sdata-lx-list=["']?check\b/i.test(attributes));
        return tag;
      }
      const isBox = /^input$/i.test(name) ? /\stype=["']?(?:checkbox|radio)\b/i.test(attributes) : lists.at(-1);
      if (end || !isBox) return tag;
      return `${tag}${/\s(?:data-lx-)?checked\b/i.test(attributes) ? '[x] ' : '[ ] '}`;
    },
  );
}
