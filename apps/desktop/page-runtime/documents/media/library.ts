/** The pictures, films and sounds that lie beside a page. */
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { askService } from '../../core/comments/service-access.ts';
import { __currentMediaFolder } from '../../editing/pictures/media-upload.ts';

export interface MediaItem {
  name: string;
  url: string;
  type: string;
}

/** Fails with the status when the list can't be had. */
export async function fetchMediaLibrary(prefix: string, origin = location.origin): Promise<MediaItem[]> {
  const answer = await askService('POST', `${origin}/api/v1/media/list`, { prefix });
  if (!answer.ok) throw new Error(String(answer.status));
  const { media = [] } = (answer.data ?? {}) as { media?: Record<string, unknown>[] };
  return media.map(({ name, path, type }) => ({
    name: String(name ?? ''),
    url: origin + mediaRawUrl(String(path ?? '')),
    type: String(type ?? ''),
  }));
}

/** At the top of a workspace everything lies below the page; there, only the folder for media is its own. */
export function mediaBesidePage(): Promise<MediaItem[]> {
  const folder = __currentMediaFolder();
  return fetchMediaLibrary(folder.includes('/') ? folder : `${folder}/media`);
}
