// Reads the design of a document out of a page that shows it: its styles and its web fonts.

/** Stylesheets of the public web-font service. */
export const FONT_HOST = /^https:\/\/fonts\.googleapis\.com\/css2?\?/;

export function extractDocDesign(html: string): { css: string; fonts: string[] } {
  const styles = Array.from(html.matchAll(STYLE), ([, opening, css]) =>
    /\sdata-lx-sk-css(?=[\s=>])/i.test(opening!) ? '' : scopeDesignSubtitle(css!.trim()),
  );
  const fonts = new Set<string>();
  for (const [link] of html.matchAll(/<link\b[^>]*>/gi)) {
    if (!/\srel\s*=\s*["']?stylesheet/i.test(link)) continue;
    const href = /\shref\s*=\s*"([^"]*)"/i.exec(link)?.[1] ?? /\shref\s*=\s*'([^']*)'/i.exec(link)?.[1];
    const address = (href ?? '').replaceAll('&amp;', '&');
    if (FONT_HOST.test(address)) fonts.add(address);
  }
  return { css: styles.filter(Boolean).join('\n'), fonts: [...fonts] };
}

/** A design's style for the line after the title is meant for a subtitle, not for any first paragraph. */
export function scopeDesignSubtitle(css: string): string {
  return css.replace(/(\bh1\s*\+\s*p)(?![\w-]|:where\(\[data-lx-style)/g, `$1${SUBTITLE}`);
}

const STYLE = /(<style\b[^>]*>)([\s\S]*?)<\/style\s*>/gi;
const SUBTITLE = ":where([data-lx-style='subtitle'])";
