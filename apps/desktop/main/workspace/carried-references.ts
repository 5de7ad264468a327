// What pages show when they come into another workspace, or when their own gets another address. Whole addresses begin with the
// workspace's, and relative ones lead nowhere that stayed behind.
import { type PageReference, rewriteOutside } from '#shared/crypto/share/page-references.ts';
import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { encodeMediaPath, mediaRawUrl } from '#shared/files/media-address.ts';
import { MEDIA_API_PATH, pageRelativeUrl, resolvePageRef } from '#shared/page/media-references.ts';
import { findInside } from '../files/inside-folder.ts';
import { rewritePage } from './followed-references.ts';
import { itemsBelow } from './items-below.ts';
import type { LocalStore } from './local-store.ts';

interface Place {
  store: LocalStore;
  rel: string;
}

/**
 * For an item that was copied from one workspace to another: it shows its own pictures here, and those that stayed behind from
 * where they are. Never fails.
 */
export async function carryReferences(from: Place, to: Place): Promise<void> {
  for (const page of await pagesIn(to)) {
    const newAddress = ({ url, rel, kind }: PageReference): string | null => {
      const isWhole = url.includes(MEDIA_API_PATH);
      const cameAlong = isInside(rel, from.rel);
      if (kind === 'link' || isWhole !== cameAlong) return null;
      if (cameAlong) return addressOf(to.store, to.rel + rel.slice(from.rel.length), url);
      const here = resolvePageRef(to.store.keyOf(page), url);
      const isHere = here !== null && addressOf(to.store, to.store.relOf(here), url) !== null;
      return isHere ? null : addressOf(from.store, rel, url);
    };
    const before = from.rel + page.slice(to.rel.length);
    const { slug } = from.store.rules;
    await rewritePage(to.store, page, (html) => rewriteOutside(html, before, '\0', newAddress, slug));
  }
}

/**
 * For all items of a workspace that were copied into another one, where some have got other names, as it had such items already: each
 * page shows what came with it. Never fails.
 */
export async function carryAllReferences(
  from: LocalStore,
  to: LocalStore,
  items: readonly (readonly [was: string, now: string])[],
): Promise<void> {
  const placeOf = (rel: string): string | null => {
    const item = items.find(([was]) => isInside(rel, was));
    return item ? item[1] + rel.slice(item[0].length) : null;
  };
  for (const [was, now] of items) {
    for (const page of await pagesIn({ store: to, rel: now })) {
      const key = to.keyOf(page);
      const newAddress = ({ url, rel }: PageReference): string | null => {
        const place = placeOf(rel);
        if (place === null) return null;
        if (url.includes(MEDIA_API_PATH)) return addressOf(to, place, url);
        if (resolvePageRef(key, url) === to.keyOf(place)) return null;
        const address = pageRelativeUrl(key, to.keyOf(place));
        return address && encodeMediaPath(address) + (BEHIND.exec(url)?.[0] ?? '');
      };
      const before = was + page.slice(now.length);
      await rewritePage(to, page, (html) => rewriteOutside(html, before, '\0', newAddress, from.rules.slug));
    }
  }
}

/** The workspace had this address until now. `written` hears of each page that names files by the new one. Never fails. */
export async function followNewAddress(
  store: LocalStore,
  formerSlug: string,
  written: (rel: string) => void = () => {},
): Promise<void> {
  const newAddress = ({ url, rel }: PageReference): string | null =>
    url.includes(MEDIA_API_PATH) ? addressOf(store, rel, url) : null;
  for (const page of await pagesIn({ store, rel: '' })) {
    const change = (html: string) => rewriteOutside(html, page, '\0', newAddress, formerSlug);
    if (await rewritePage(store, page, change)) written(page);
  }
}

/** What an address asks of a file. */
const BEHIND = /[?#].*$/s;

/** Null where there is no such file. What stands behind the old address stays there. */
function addressOf(store: LocalStore, rel: string, url: string): string | null {
  try {
    if (!findInside(store.root, rel).facts) return null;
  } catch {
    return null;
  }
  return mediaRawUrl(store.keyOf(rel)) + (BEHIND.exec(url)?.[0] ?? '');
}

/** An item’s pages, which is one itself or a folder with some. */
export async function pagesIn({ store, rel }: Place): Promise<string[]> {
  if (isHtmlName(rel)) return [rel];
  const items = await itemsBelow(store, rel).catch(() => []);
  return items.filter((item) => !item.isFolder && isHtmlName(item.rel)).map((item) => item.rel);
}
