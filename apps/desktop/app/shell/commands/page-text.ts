// The words of a page and its language, for a search that is about the page.
import { oneLine } from '#shared/text/one-line.ts';

export function extractPageContextForSearch(html: string, limit = 6000): { text: string; lang: string } {
  try {
    const page = new DOMParser().parseFromString(html, 'text/html');
    for (const unread of page.querySelectorAll('head, script, style, noscript, template')) unread.remove();
    return {
      text: oneLine(page.body.textContent).slice(0, limit),
      lang: page.documentElement.lang.trim().toLowerCase(),
    };
  } catch {
    return { text: html.slice(0, limit), lang: '' };
  }
}
