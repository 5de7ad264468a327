// The words of a page that go along when a reader reports it.
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';

const MOST_CHARACTERS = 4000;

/** The title, an empty line and the visible text; empty when the page can't be read. */
export function pageTextForReport(html: string | null | undefined): string {
  try {
    return readParsedHtml(html ?? '', (page) => {
      for (const el of page.querySelectorAll('script, style, noscript, template')) el.remove();
      const title = page.title && `${page.title}\n\n`;
      const text = page.body.textContent.replace(/\s+/g, ' ').trim();
      return (title + text).slice(0, MOST_CHARACTERS);
    });
  } catch {
    return '';
  }
}
