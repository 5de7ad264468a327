// The page that a ticket names, wherever it is now.
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { Place } from '../../workspaces/belongings.ts';
import { placeNow } from '../../workspaces/renamed-items.ts';
import type { Workspace } from '../../workspaces/sample-workspaces.ts';

/** By its drive path, also one with a former address or name. A folder's is its first page. */
export async function pageAt(workspaces: readonly Workspace[], path: string): Promise<Place | null> {
  const [slug = '', ...names] = path.split('/').filter(Boolean);
  const workspace =
    workspaces.find((one) => one.slug === slug) ??
    workspaces.findLast((one) => one.formerSlugs?.includes(slug));
  // Chats, the trash and what the program keeps for itself are no pages.
  if (!workspace || names.some((name) => name.startsWith('.'))) return null;
  const rel = await placeNow(workspace, names.join('/'));
  for (const place of [rel, `${rel}.html`, rel ? `${rel}/index.html` : 'index.html']) {
    if (!isHtmlName(place)) continue;
    if ((await workspace.store.stat(place))?.type === 'file') return { workspace, rel: place };
  }
  return null;
}

/** What a path meant at a time, by today's addresses: its workspace's may be somebody else's by now. */
export function pathNow(workspaces: readonly Workspace[], path: string, at: string): string {
  const [slug = '', ...names] = path.split('/');
  const until = ({ slugsUntil }: Workspace): string => slugsUntil?.[slug] ?? '';
  const [meant] = workspaces.filter((one) => until(one) > at).sort((a, b) => until(a).localeCompare(until(b)));
  return [meant?.slug ?? slug, ...names].join('/');
}

/** The drive path in an address of the app, on whichever host that was. */
export function pathInAddress(url: string | undefined): string | null {
  if (!url || !URL.canParse(url, 'http://app')) return null;
  const path = /^\/app\/(.+)/.exec(new URL(url, 'http://app').pathname)?.[1];
  try {
    return path ? decodeURIComponent(path) : null;
  } catch {
    return null;
  }
}
