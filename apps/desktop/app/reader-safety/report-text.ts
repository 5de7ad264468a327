// The words of a page that go along when a reader reports it.

import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { oneLine } from '#shared/text/one-line.ts';

const MOST_CHARACTERS = 4000;

/** The title, an empty line and the visible text; empty when the page can't be read. */
export function pageTextForReport(html: string | null | undefined): string {
  try {
    return readParsedHtml(html ?? '', (page) => {
      for (const el of page.querySelectorAll('script, style, noscript, template')) el.remove();
      const title = page.title && `${page.title}\n\n`;
      const text = oneLine(page.body.textContent);
      return (title + text).slice(0, MOST_CHARACTERS);
    });
  } catch {
    return '';
  }
}
