// The page that a folder's address shows, and a workspace's own one.
import { isMainPageName } from '#shared/files/drive-path.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** What a folder's address shows when the folder itself isn't published. */
export const FIRST_PAGES: readonly string[] = ['index.html', 'index.htm'];

/** The page that a folder's address shows; null when that is a list. */
export function mainPageOf(names: Iterable<string>): string | null {
  return [...names].find((name) => isMainPageName(name)) ?? null;
}

/** A workspace's own page is on the web without being published, unless the staff have taken it down. */
export function isLiveByItself({ publicUnpublishedAt }: Workspace, rel: string): boolean {
  return isMainPageName(rel) && !publicUnpublishedAt;
}

/** The staff have taken the workspace's own page off the web, whichever page that is by now. */
export function isTakenDown(workspace: Workspace, rel: string): boolean {
  return isMainPageName(rel) && !isLiveByItself(workspace, rel);
}
