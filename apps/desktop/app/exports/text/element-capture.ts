// A part of the screen as a web page of its own, with the styles that it has here.
import { escapeHtml } from '#shared/text/escape-html.ts';

export async function captureElementHtml(el: Element, { title }: { title?: string } = {}): Promise<string> {
  const styles = [...document.querySelectorAll('style')].map((style) => style.textContent);
  const links = [...document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')];
  await Promise.all(
    links.map(async ({ href }) => {
      const answer = await fetch(href).catch(() => null);
      const sheet = answer?.ok ? await answer.text().catch(() => null) : null;
      if (sheet) styles.push(sheet);
    }),
  );
  const name = title ? `<title>${escapeHtml(title)}</title>` : '';
  const css = `${styles.join('\n')}\n${EXPORT_CSS}`.replace(/<\/(?=style)/gi, '<\\/');
  return `<!doctype html><html><head><meta charset="utf-8">${name}<style>${css}</style></head><body>${el.outerHTML}</body></html>`;
}

/** What scrolls on the screen is shown whole. */
const EXPORT_CSS = `
body { margin: 0 !important; padding: 24px !important; background: #ffffff !important; color: #1b1d21 !important; }
[class*="max-h-"], [class*="overflow"] { max-height: none !important; overflow: visible !important; }
.sticky, [class*="sticky"] { position: static !important; }
[data-lx-qcol] { display: none !important; }`;
