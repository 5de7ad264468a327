// The words of a page and its language, for a search that is about the page.

export function extractPageContextForSearch(html: string, limit = 6000): { text: string; lang: string } {
  try {
    const page = new DOMParser().parseFromString(html, 'text/html');
    for (const unread of page.querySelectorAll('head, script, style, noscript, template')) unread.remove();
    return {
      text: page.body.textContent.replace(/\s+/g, ' ').trim().slice(0, limit),
      lang: page.documentElement.lang.trim().toLowerCase(),
    };
  } catch {
    return { text: html.slice(0, limit), lang: '' };
  }
}
