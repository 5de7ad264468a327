// The title of what the person made last, for screens that take up where they left off.
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { type DriveListing, driveListingUrl } from '../model/drive-listing.ts';
import { titleFromFileName } from '../model/page-names.ts';

/** Reads a page. What fails counts as no page. */
export type PageReader = (path: string) => Promise<{ content?: string } | null>;

/** Looks through the person's five newest folders. Never fails; undefined when none of them has a title. */
export async function recentProjectTitle(
  workspaceId: string,
  workspaceSlug: string,
  readFile: PageReader,
): Promise<string | undefined> {
  const folders = await newestFolders(workspaceId, workspaceSlug);
  for (const { path, name, title } of folders) {
    const page = await readFile(`${path}/index.html`).catch(() => null);
    const found = projectTitleOf(title || name, page && (page.content ?? ''));
    if (found) return found;
  }
  return undefined;
}

/** What the main page calls itself, else the folder's readable name. `content` is null without a main page. */
export function projectTitleOf(name: string, content: string | null): string {
  const title = /<title\b[^>]*>[^<]*<\/title\s*>/i.exec(content ?? '')?.[0];
  const said = title && new DOMParser().parseFromString(title, 'text/html').title;
  return said || titleFromFileName(name);
}

async function newestFolders(
  workspaceId: string,
  path: string,
): Promise<{ path: string; name: string; title?: string }[]> {
  const order = { scope: 'children', sort: 'created', dir: 'desc', offset: 0, limit: 5 };
  const address = driveListingUrl({ workspaceId, path, type: 'folder', owner: 'me', ...order });
  try {
    const response = await fetch(apiBase() + address.slice('/api/v1'.length), {
      credentials: 'include',
      headers: credentialHeaders(),
    });
    return response.ok ? (((await response.json()) as DriveListing).items ?? []) : [];
  } catch {
    return [];
  }
}
