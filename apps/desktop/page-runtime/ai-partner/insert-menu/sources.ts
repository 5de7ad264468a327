/** Pictures, films, sounds and pages that the service finds for the page and the query. On this computer there are none. */
import { askService } from '../../core/comments/service-access.ts';
import { aliasOf } from './create-rows.ts';
import { readQuery } from './read-query.ts';
import { type MediaItem, type Menu, type PageItem, queryOf } from './state.ts';

/** The answer of the route. Its items come from elsewhere: each is read with care. */
export interface ElementSourcesReply {
  items?: unknown;
}

export function fetchSources(menu: Menu): void {
  const pagePath = menu.host.pagePath();
  const query = queryOf(menu);
  const wanted = `${pagePath}\n${query}`;
  if (!mayFind(menu) || wanted === menu.fetchedFor) return;
  menu.fetchedFor = wanted;
  menu.sources?.abort();
  const fetching = new AbortController();
  menu.sources = fetching;
  const { promise, resolve } = Promise.withResolvers<void>();
  menu.searching = promise;
  const find = async () => {
    if (fetching.signal.aborted) return;
    const address = `${location.origin}${ROUTE}?pagePath=${encodeURIComponent(pagePath)}&q=${encodeURIComponent(sourceTerm(query))}`;
    try {
      const answer = await askService('GET', address, undefined, fetching.signal);
      isAbsent = answer.status === 404;
      if (menu.sources !== fetching || !menu.view) return;
      menu.found = answer.ok ? itemsOf(answer.data as ElementSourcesReply) : [];
      menu.render();
    } catch {
      // The menu stays as it is.
    }
    if (menu.sources === fetching) menu.searching = null;
  };
  setTimeout(() => void find().finally(resolve), QUIET_MS);
}

export function mayFind(menu: Menu): boolean {
  return !isAbsent && menu.host.pagePath() !== '' && menu.surface !== 'label';
}

/** What is looked for: the description, when the query names a kind of element. */
export function sourceTerm(query: string): string {
  const { kind, partial, rest, description } = readQuery(query);
  const words = aliasOf(query)?.rest || (kind && !partial ? rest : description) || (partial ? query : '');
  return words.trim().slice(0, MOST_LETTERS);
}

export function isPage(item: MediaItem | PageItem): item is PageItem {
  return 'path' in item;
}

const ROUTE = '/api/v1/ai/element-create/sources';
/** Fast typing asks only once. */
const QUIET_MS = 140;
const MOST_LETTERS = 60;

/** There is no such route here, and there won't be one as long as the page is open. */
let isAbsent = false;

function itemsOf(reply: ElementSourcesReply | null): (MediaItem | PageItem)[] {
  const items = Array.isArray(reply?.items) ? (reply.items as Record<string, unknown>[]) : [];
  return items.flatMap((item): (MediaItem | PageItem)[] => {
    const { mediaType, url, path, title } = item ?? {};
    const name = typeof title === 'string' ? title.trim().replace(STORED_AT, '') : '';
    if (typeof path === 'string' && path && name) return [{ path, title: name }];
    if (typeof url !== 'string' || !isShown(url)) return [];
    return [{ url, mediaType: String(mediaType ?? ''), title: name || fileName(url) }];
  });
}

/** An uploaded file's name begins with its time. */
const STORED_AT = /^\d{13}-(?=.)/;

function isShown(url: string): boolean {
  return URL.canParse(url, location.href) && /^https?:$/.test(new URL(url, location.href).protocol);
}

function fileName(url: string): string {
  const last = new URL(url, location.href).pathname.split('/').at(-1) ?? '';
  try {
    return decodeURIComponent(last);
  } catch {
    return last;
  }
}
