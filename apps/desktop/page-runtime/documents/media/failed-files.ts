/** Finds the elements that show files which did not load. */
import { IMG_FALLBACK_ATTR } from '../../core/operations/taken-attributes.ts';

/** At most six, in document order. */
export function elementsUsingFailedFiles(
  addresses: readonly unknown[],
  root: ParentNode = document,
): Element[] {
  const tails = addresses.filter((address) => typeof address === 'string' && address !== '').map(tailOf);
  const found: Element[] = [];
  for (const el of root.querySelectorAll('img, video, source, iframe, picture')) {
    if (el.getAttribute(IMG_FALLBACK_ATTR) !== '1') {
      if (!sourcesOf(el).some((source) => tails.some((tail) => source.endsWith(tail)))) continue;
    }
    const shown = el.localName === 'source' ? el.parentElement! : el;
    if (!found.includes(shown)) found.push(shown);
    if (found.length === 6) break;
  }
  return found;
}

/** As it is written, and as the browser asked for it. */
function sourcesOf(el: Element): string[] {
  const src = el.getAttribute('src');
  const written = src || el.getAttribute('srcset');
  if (!written) return [];
  return [written, ...(src && URL.canParse(src, el.baseURI) ? [new URL(src, el.baseURI).href] : [])].map(
    tailOf,
  );
}

/** What stays of an address wherever its page is served. */
function tailOf(address: unknown): string {
  return String(address)
    .split(/[?#]/, 1)[0]!
    .replace(/^https?:\/\/[^/]*/i, '');
}
