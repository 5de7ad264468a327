// Where the deck lies in the drive, told from the address that its page is shown under.
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';

/** Null for an address that shows no file of the drive. */
export function deckPathOf(baseUrl: string): string | null {
  try {
    const { pathname } = new URL(baseUrl, location.href);
    const encoded = /\/api\/v1\/(?:files|preview)\/(.+)$/.exec(pathname)?.[1];
    return encoded ? encoded.split('/').map(decodeURIComponent).join('/') : null;
  } catch {
    return null;
  }
}

export function isDeckHtml(html: unknown): html is string {
  return typeof html === 'string' && pageKindOfHtml(html) === 'slides';
}
