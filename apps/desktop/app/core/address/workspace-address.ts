// The addresses of a workspace and of what lies in it: `/app/<token>/?view=…` for its places and
// `/app/<token>/<path>` for an item. A drive path begins with the workspace's slug, an address with its token.
import { decoded } from '#shared/text/decoded.ts';
import type { WorkspaceSummary } from '../workspace/active-workspace.ts';
import { queryText, readQuery } from './address-bar.ts';

type Addressed = Pick<WorkspaceSummary, 'slug' | 'name'>;

/** The token that stands for a workspace in an address. */
export function wsUrlToken(slug: string, _name?: string): string {
  return encodeURIComponent(slug);
}

export function wsMainPagePath(workspace: Addressed): string {
  return viewPath(wsUrlToken(workspace.slug), { view: 'mainpage' });
}

/** The address that opens a workspace, for a link. */
export function workspaceDestHref(workspace: Addressed): string {
  return wsDrivePath(workspace, 'files');
}

export function wsCreatePath(workspace: Addressed): string {
  return viewPath(wsUrlToken(workspace.slug), { view: 'create' });
}

/** A drive destination; with "files" also the folder shown there, as a drive path. */
export function wsDrivePath(workspace: Addressed, dest: string, folder?: string | null): string {
  // What others share lies in a workspace of theirs: its path is named whole.
  const at = dest === 'shared' ? folder : dest === 'files' && folder?.split('/').slice(1).join('/');
  return viewPath(wsUrlToken(workspace.slug), at ? { view: dest, at } : { view: dest });
}

/** The view that shows the hub of the folder in `at`. */
export const FOLDER_HUB_VIEW = 'folder';

export function wsFolderHubPath(workspace: Addressed, folder: string): string {
  return viewPath(wsUrlToken(workspace.slug), {
    view: FOLDER_HUB_VIEW,
    at: folder.split('/').slice(1).join('/'),
  });
}

export function driveUrlForToken(token: string, dest: string): string {
  return viewPath(token, { view: dest });
}

/** The workspace's address that keeps a query and a fragment. */
export function placeUrlInWorkspace(token: string, query: string, fragment: string): string {
  return `/app/${token}/${queryText(readQuery(query))}${fragment}`;
}

/** The address of a page or file, by its drive path. */
export function itemAddress(workspace: Addressed, filePath: string, query = ''): string {
  // What others share lies in a workspace of theirs.
  const [slug, ...below] = filePath.split('/');
  return `/app/${wsUrlToken(slug || workspace.slug)}/${below.map(segmentOf).join('/')}${query}`;
}

export interface AddressedItem {
  wsToken: string;
  /** The item's path below the workspace. */
  below: string;
  /** It is shown alone on the screen. */
  isPreview: boolean;
}

/** What an address names inside a workspace, or null. */
export function itemOfAddress(pathname: string): AddressedItem | null {
  const match = /^\/app\/([^/]+)\/(.+?)\/*$/.exec(pathname);
  if (!match) return null;
  const segments = match[2]!.split('/').filter(Boolean);
  const mark = segments.indexOf(PREVIEW);
  const isPreview = mark >= 0 && mark < segments.length - 1;
  if (isPreview) segments.splice(mark, 1);
  return { wsToken: match[1]!, below: segments.map(decoded).join('/'), isPreview };
}

/** In front of a name, this segment asks for the preview. */
const PREVIEW = 'preview';

/** An item that is called "preview" is written in another way, which reads as the same name. */
function segmentOf(name: string): string {
  return name === PREVIEW ? '%70review' : encodeURIComponent(name);
}

function viewPath(token: string, query: Record<string, string>): string {
  return `/app/${token}/${queryText(new URLSearchParams(query))}`;
}
