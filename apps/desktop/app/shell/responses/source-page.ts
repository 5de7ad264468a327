// The service keeps answers by page, and knows pages by ids. This finds the page behind a drive path.
import { DATA_FOLDER } from '#shared/files/drive-path.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { isElectron } from '../../core/host/host.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';

export interface SourcePageRef {
  id: string;
  publicId?: string;
  title?: string;
}

/** Of a data view, it is the page whose answers the view shows. Null for a page that isn't known. Fails when the service can't say. */
export async function findSourcePage(path: string): Promise<SourcePageRef | null> {
  if (!canAskService()) return null;
  try {
    if (!isDataView(path)) return refOf(await read(`/pages/resolve?filePath=${encodeURIComponent(path)}`));
    const publicId = viewedPageOf((await read(`/files/${encodeMediaPath(path)}`))?.content);
    return publicId ? refOf(await read(`/pages/by-public-id/${encodeURIComponent(publicId)}`)) : null;
  } catch (error) {
    if (statusOf(error) === 404) return null;
    throw error;
  }
}

/** The same; null also without an answer. Never fails. */
export function resolveSourcePage(path: string): Promise<SourcePageRef | null> {
  return findSourcePage(path).catch(() => null);
}

/** A page that the service makes to show another page's answers. */
export function isDataView(path: string): boolean {
  return path.includes(`/${DATA_FOLDER}/`);
}

/** In a browser a cookie may stand for the person; the desktop's main window has nothing but the token. */
export function canAskService(): boolean {
  return !isElectron() || Boolean(getAuthToken());
}

function read(route: string): Promise<Record<string, unknown> | null> {
  return apiFetch('GET', route, undefined, { credentials: 'include', silent: true });
}

function refOf(page: Partial<SourcePageRef> | null): SourcePageRef | null {
  return page?.id ? { id: String(page.id), publicId: page.publicId, title: page.title } : null;
}

function viewedPageOf(html: unknown): string | null {
  if (typeof html !== 'string') return null;
  const view = new DOMParser().parseFromString(html, 'text/html');
  return view.querySelector('meta[name="veska-rune-data-view"]')?.getAttribute('content') ?? null;
}
