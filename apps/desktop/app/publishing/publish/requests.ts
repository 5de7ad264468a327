// What the publish sheet asks of the service. Each function rejects when it is refused or gets no answer.
import type { ItemPermissions } from '#shared/files/tree-node.ts';
import type {
  PublishedFile,
  PublishResult,
  PublishStatus,
  PublishValidation,
  SiteVisibility,
} from '#shared/service/publishing.ts';
import { apiFetch } from '../../core/service/api-client.ts';

export interface PublishOverlayRequest {
  /** Drive path: the workspace's slug, then the folders. */
  folderPath: string;
  folderName: string;
  /** A file's name inside the folder: it is published alone. */
  filePath?: string;
  /** The page of the folder from which the person set out to publish all of it. */
  fromFile?: string;
  permissions?: Partial<ItemPermissions>;
  startVisibility?: SiteVisibility;
  /** With `resume`: the file that the page was made from. */
  sourceFile?: string;
  /** Where the overlay was when it had to make way. It is the overlay's own to read. */
  resume?: unknown;
}

/** A folder, or one page in it, as the service's routes name them. */
export interface PublishPlace {
  workspaceId: string;
  folderPath: string;
  /** Null for all of the folder. */
  file: string | null;
}

const SILENT = { silent: true };

export function readStatus(place: PublishPlace): Promise<PublishStatus> {
  const query = place.file === null ? '' : `?file=${encodeURIComponent(place.file)}`;
  return apiFetch('GET', `${routeOf(place)}/status${query}`, undefined, SILENT);
}

/** `seen` is the list that the person was shown. What pages bring along from elsewhere goes out only as it stands there. */
export function publish(
  place: PublishPlace,
  visibility: SiteVisibility,
  seen: readonly PublishedFile[],
): Promise<PublishResult> {
  const { file } = place;
  const files = seen.map(({ path }) => path).filter((path) => path.startsWith('../'));
  return file === null
    ? apiFetch('POST', routeOf(place), { visibility, feedListed: visibility === 'public', files }, SILENT)
    : apiFetch('POST', `${routeOf(place)}/file`, { file, visibility }, SILENT);
}

export function unpublish(place: PublishPlace): Promise<unknown> {
  const { file } = place;
  return file === null
    ? apiFetch('DELETE', routeOf(place), undefined, SILENT)
    : apiFetch('POST', `${routeOf(place)}/unpublish-file`, { file }, SILENT);
}

export async function resetToken(place: PublishPlace, token: string): Promise<string> {
  return (await apiFetch<{ token: string }>('POST', `${routeOf(place)}/reset-link`, { token }, SILENT)).token;
}

export function validate(place: PublishPlace, signal: AbortSignal): Promise<PublishValidation> {
  const { file } = place;
  const options = { ...SILENT, signal };
  return file === null
    ? apiFetch('POST', `${routeOf(place)}/validate`, undefined, options)
    : apiFetch('POST', `${routeOf(place)}/validate-file`, { file }, options);
}

export async function readFiles(place: PublishPlace, signal: AbortSignal): Promise<PublishedFile[]> {
  const answer = await apiFetch<{ files?: PublishedFile[] } | null>(
    'GET',
    `${routeOf(place)}/files`,
    undefined,
    {
      ...SILENT,
      signal,
    },
  );
  return answer?.files ?? [];
}

/** Whether readers may comment. */
export function saveCommenting(place: PublishPlace, isOn: boolean): Promise<unknown> {
  return place.file === null
    ? apiFetch('PATCH', folderRoute(place), { settings: { commentingEnabled: isOn } }, SILENT)
    : apiFetch(
        'PATCH',
        '/pages/by-file-path/commenting',
        { filePath: pathOf(place), commentsPublishedEnabled: isOn },
        SILENT,
      );
}

/** Whether visits are counted. A folder is named by its id. */
export function saveAnalytics(place: PublishPlace, folderId: string, isOn: boolean): Promise<unknown> {
  return place.file === null
    ? apiFetch(
        'PATCH',
        `/analytics/folder/${encodeURIComponent(folderId)}/enabled`,
        { analyticsEnabled: isOn },
        SILENT,
      )
    : apiFetch(
        'PATCH',
        '/pages/by-file-path/analytics',
        { filePath: pathOf(place), analyticsEnabled: isOn },
        SILENT,
      );
}

/** The drive path of what is published. */
export function pathOf({ folderPath, file }: PublishPlace): string {
  return file === null ? folderPath : `${folderPath}/${file}`;
}

function routeOf(place: PublishPlace): string {
  return `${folderRoute(place)}/publish`;
}

/** The folder is named by its path below the workspace, as one segment. */
function folderRoute({ workspaceId, folderPath }: PublishPlace): string {
  const below = folderPath.split('/').filter(Boolean).slice(1).join('/');
  return `/workspaces/${encodeURIComponent(workspaceId)}/folders/${encodeURIComponent(below)}`;
}
