// Where published pages are on the web: every workspace has a host of its own, and its folders and pages lie under it by
// their drive paths.
import { encodeMediaPath as encodePath } from '#shared/files/media-address.ts';
import { isDesktopAppPage, sitesHostBeside } from '#shared/shell/local-hosts.ts';
import { branding } from '../core/account/branding.ts';

export interface PublicUrlParts {
  workspaceSlug: string;
  /** The folders below the workspace, joined by "/". */
  folderSlug?: string;
  /** What follows the folder. Without it, the address is the folder's own. */
  pathTail?: string;
}

/** Stands in where there is no window to ask. */
const DEVELOPMENT_HOST = { protocol: 'http:', host: 'localhost:5000' };

export function buildPublicUrl({ workspaceSlug, folderSlug, pathTail = '' }: PublicUrlParts): string {
  const folder = folderSlug ? `${encodePath(folderSlug)}/` : '';
  return `${workspaceSiteUrl(workspaceSlug)}${folder}${encodePath(pathTail)}`;
}

/** Everything that a workspace has published lies under this address. */
export function workspaceSiteUrl(workspaceSlug: string): string {
  return `${appPlace().protocol}//${workspaceSiteHost(workspaceSlug)}/`;
}

export function workspaceSiteHost(workspaceSlug: string): string {
  return `${workspaceSlug}.sites.${sitesHostBeside(appPlace().host)}`;
}

/** The desktop program's own host means nothing elsewhere: its window on a service shows what is published there. */
function appPlace(): { protocol: string; host: string } {
  if (typeof location === 'undefined') return DEVELOPMENT_HOST;
  return isDesktopAppPage(location) ? { protocol: 'https:', host: branding().domain } : location;
}
