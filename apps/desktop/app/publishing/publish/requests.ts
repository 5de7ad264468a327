// What the publish sheet asks of the service. Each function rejects when it is refused or gets no answer.
import type { ItemPermissions } from '#shared/files/tree-node.ts';
import {
  folderInRoute,
  type PublishedFile,
  type PublishResult,
  type PublishStatus,
  type PublishValidation,
  type SiteVisibility,
} from '#shared/service/publishing.ts';
import { FOLDERS_TAKE_MS } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';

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
/** For what reads or copies all files of a folder. */
const FOR_ALL_FILES = { ...SILENT, timeoutMs: FOLDERS_TAKE_MS };

export function readStatus(place: PublishPlace): Promise<PublishStatus> {
  const query = { file: place.file ?? undefined };
  return ask('GET /workspaces/:workspace/folders/:folder/publish/status', folderOf(place), {
    query,
    ...SILENT,
  });
}

/** `seen` is the list that the person was shown. What pages bring along from elsewhere goes out only as it stands there. */
export function publish(
  place: PublishPlace,
  visibility: SiteVisibility,
  seen: readonly PublishedFile[],
): Promise<PublishResult> {
  const { file } = place;
  const here = folderOf(place);
  const feedListed = visibility === 'public';
  if (file !== null) {
    const body = { file, visibility, feedListed };
    return ask('POST /workspaces/:workspace/folders/:folder/publish/file', here, { body, ...FOR_ALL_FILES });
  }
  const files = seen.map(({ path }) => path).filter((path) => path.startsWith('../'));
  const body = { visibility, feedListed, files };
  return ask('POST /workspaces/:workspace/folders/:folder/publish', here, { body, ...FOR_ALL_FILES });
}

export function unpublish(place: PublishPlace): Promise<unknown> {
  const { file } = place;
  const here = folderOf(place);
  if (file === null) return ask('DELETE /workspaces/:workspace/folders/:folder/publish', here, SILENT);
  const given = { body: { file }, ...SILENT };
  return ask('POST /workspaces/:workspace/folders/:folder/publish/unpublish-file', here, given);
}

export async function resetToken(place: PublishPlace, token: string): Promise<string> {
  const given = { body: { token }, ...SILENT };
  const route = 'POST /workspaces/:workspace/folders/:folder/publish/reset-link';
  return (await ask(route, folderOf(place), given)).token;
}

export function validate(place: PublishPlace, signal: AbortSignal): Promise<PublishValidation> {
  const { file } = place;
  const here = folderOf(place);
  const options = { ...FOR_ALL_FILES, signal };
  if (file === null) return ask('POST /workspaces/:workspace/folders/:folder/publish/validate', here, options);
  const given = { body: { file }, ...options };
  return ask('POST /workspaces/:workspace/folders/:folder/publish/validate-file', here, given);
}

export async function readFiles(place: PublishPlace, signal: AbortSignal): Promise<PublishedFile[]> {
  const route = 'GET /workspaces/:workspace/folders/:folder/publish/files';
  const answer = await ask(route, folderOf(place), { ...FOR_ALL_FILES, signal });
  return answer?.files ?? [];
}

/** Whether readers may comment. */
export function saveCommenting(place: PublishPlace, isOn: boolean): Promise<unknown> {
  if (place.file === null) {
    const body = { settings: { commentingEnabled: isOn } };
    return ask('PATCH /workspaces/:workspace/folders/:folder', folderOf(place), { body, ...SILENT });
  }
  const body = { filePath: pathOf(place), commentsPublishedEnabled: isOn };
  return ask('PATCH /pages/by-file-path/commenting', {}, { body, ...SILENT });
}

/** Whether visits are counted. A folder is named by its id. */
export function saveAnalytics(place: PublishPlace, folderId: string, isOn: boolean): Promise<unknown> {
  if (place.file === null) {
    const given = { body: { analyticsEnabled: isOn }, ...SILENT };
    return ask('PATCH /analytics/folder/:folder/enabled', { folder: folderId }, given);
  }
  const body = { filePath: pathOf(place), analyticsEnabled: isOn };
  return ask('PATCH /pages/by-file-path/analytics', {}, { body, ...SILENT });
}

/** The drive path of what is published. */
export function pathOf({ folderPath, file }: PublishPlace): string {
  return file === null ? folderPath : `${folderPath}/${file}`;
}

function folderOf({ workspaceId, folderPath }: PublishPlace): { workspace: string; folder: string } {
  return { workspace: workspaceId, folder: folderInRoute(folderPath) };
}
