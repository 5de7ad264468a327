// The files that a page shows or plays and that lie elsewhere in its workspace: they go on the web with it. What a page only
// links stays where it is.
import { setImmediate } from 'node:timers/promises';
import { addressesIn } from '#shared/crypto/share/package-addresses.ts';
import { REDIRECT_ATTR } from '#shared/documents/form-markup.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { keyFromPath, OWN_FILE_URL_PREFIXES, resolvePageRef } from '#shared/page/media-references.ts';

export interface UsedFiles {
  /** Named relative to the page: their paths below the workspace. */
  beside: string[];
  /** Named under the service's own routes, again by their paths below the workspace. */
  named: string[];
}

/** Of an `object`. */
const DATA = /\sdata\s*=\s*(?:"([^"]*)"|'([^']*)')/gi;
const AFTER = new RegExp(`\\s(?:${REDIRECT_ATTR}|(?:form)?action)\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'gi');
const SHOWN =
  /\.(?:png|jpe?g|gif|webp|avif|svg|bmp|ico|mp3|m4a|wav|ogg|oga|opus|flac|mp4|m4v|webm|mov|vtt|woff2?|ttf|otf|css|js)$/i;

const AT_ONCE = 10_000;

/**
 * `page` is the path of the page below its workspace. `linked` are the pages, folders and files that it only leads to. Of one that
 * names hundreds of thousands, everybody else is answered in between.
 */
export async function usedFiles(html: string, page: string): Promise<UsedFiles & { linked: string[] }> {
  const addresses = allAddresses(html);
  const beside = new Set<string>();
  const named = new Set<string>();
  const linked = new Set<string>();
  for (let from = 0; from < addresses.length; from += AT_ONCE) {
    if (from > 0) await setImmediate();
    const some = filesAt(addresses.slice(from, from + AT_ONCE), page);
    for (const path of some.beside) (SHOWN.test(path) ? beside : linked).add(path);
    for (const path of some.named) (SHOWN.test(path) ? named : linked).add(path);
  }
  return { beside: [...beside], named: [...named], linked: [...linked] };
}

/** The pages that people see once they have sent a form of this one, by their paths below the workspace. */
export function pagesAfter(html: string, page: string): string[] {
  return [...html.matchAll(AFTER)].flatMap(([, double, single]) => {
    const [address = ''] = (double ?? single ?? '').replaceAll('&amp;', '&').split(/[?#]/, 1);
    const names = resolvePageRef(`w/${page}`, address)?.split('/').slice(1) ?? [];
    const isHidden = names.some((name) => name.startsWith('.'));
    return !isHidden && isHtmlName(names.join('/')) ? [names.join('/')] : [];
  });
}

/**
 * What a copy of a page shows from beside it, once the page lies elsewhere: where each name has led, and where it leads now. Both are
 * paths below the workspace.
 */
export function shownFrom(html: string, was: string, now: string): [before: string, after: string][] {
  return addressesIn(html).flatMap(({ address }): [string, string][] => {
    const [written = ''] = address.trim().replaceAll('&amp;', '&').split(/[?#]/, 1);
    const [before, after] = [was, now].map((page) =>
      resolvePageRef(`w/${page}`, written)?.split('/').slice(1).join('/'),
    );
    return before && after && SHOWN.test(before) ? [[before, after]] : [];
  });
}

/** The same with what the page only links. */
export function namedFiles(html: string, page: string): UsedFiles {
  return filesAt(allAddresses(html), page);
}

function allAddresses(html: string): string[] {
  const data = [...html.matchAll(DATA)].map(([, double, single]) => double ?? single ?? '');
  // What visitors send stays here, wherever a form would send it.
  const followed = addressesIn(html).filter(({ attribute }) => !/action$/i.test(attribute));
  return [...followed.map(({ address }) => address), ...data];
}

function filesAt(addresses: readonly string[], page: string): UsedFiles {
  const beside = new Set<string>();
  const named = new Set<string>();
  for (const written of addresses) {
    const [address = ''] = written.trim().replaceAll('&amp;', '&').split(/[?#]/, 1);
    const route = OWN_FILE_URL_PREFIXES.find((prefix) => address.startsWith(prefix));
    const key = route
      ? keyFromPath(address.slice(route.length))
      : resolvePageRef(`w/${page}`, address)?.split('/');
    const path = key?.slice(1).join('/');
    if (path && !key!.some((name) => name.startsWith('.'))) (route ? named : beside).add(path);
  }
  return { beside: [...beside], named: [...named] };
}
