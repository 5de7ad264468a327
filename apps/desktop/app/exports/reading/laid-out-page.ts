// A page laid out beside the screen, to see what its styles make of it. None of its scripts run.
import { fileSrcUrl } from '#shared/files/media-address.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { pause } from '../../core/pause.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { addOffscreenFrame, OFFSCREEN_LOAD_TIMEOUT_MS } from '../../drive/viewer/thumbnails/offscreen-frame.ts';
import { askedByPage } from './picture-fetcher.ts';

/** The page is there until `use` has ended. */
export async function withLaidOutPage<T>(
  html: string,
  filePath: string,
  use: (page: Document) => Promise<T>,
): Promise<T> {
  const frame = addOffscreenFrame(false);
  try {
    const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
    frame.srcdoc = atItsAddress(html, filePath);
    await Promise.race([loaded, pause(OFFSCREEN_LOAD_TIMEOUT_MS)]);
    const page = frame.contentDocument;
    if (!page?.body) throw new Error('The page could not be laid out');
    await Promise.race([page.fonts.ready, pause(OFFSCREEN_LOAD_TIMEOUT_MS)]);
    return await use(page);
  } finally {
    frame.remove();
  }
}

/** Where the page's own references lead from. */
export function addressOfPage(filePath: string): string {
  return new URL(apiResourceUrl(fileSrcUrl(filePath)), location.href).href;
}

function atItsAddress(html: string, filePath: string): string {
  return readParsedHtml(html, (doc) => {
    // A script could not run, and what leads elsewhere would take the page away.
    for (const el of doc.querySelectorAll('script, noscript, iframe, base, meta[http-equiv]')) el.remove();
    const base = doc.createElement('base');
    base.href = addressOfPage(filePath);
    doc.head.prepend(base);
    // What stands in their place is asked for without the page's name.
    for (const el of doc.querySelectorAll('[srcset]')) el.removeAttribute('srcset');
    for (const el of doc.querySelectorAll('[src]')) {
      const address = URL.parse(el.getAttribute('src')!, base.href);
      if (address?.origin === location.origin) el.setAttribute('src', askedByPage(address, filePath).href);
    }
    return `<!doctype html>${doc.documentElement.outerHTML}`;
  });
}
