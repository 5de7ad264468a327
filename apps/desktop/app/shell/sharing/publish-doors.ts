// The ways to put a page or a folder on the web. A guest is asked for an account first.
import { leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { createLogger } from '../../core/log/logger.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import { ApiError, NO_ANSWER } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { publishTargetFor } from '../../drive/places/publish-target.ts';
import { announcePublishChanged } from '../../publishing/publish/announce.ts';
import type { PublishOverlayRequest } from '../../publishing/publish/requests.ts';
import type { OpenFile } from '../open-page/open-file.ts';
import { withRealAccount } from '../session/guests/sign-up-ask.ts';
import { folderNamed, rootPermissionsOf, siteNameOf } from './folder-facts.ts';

export const publishOverlay = namedOverlay<PublishOverlayRequest>('publish');
/** A file at the top of a workspace has no folder to be published with. */
export const rootPublishFile = namedOverlay<{ wsSlug: string; file: string }>('publishWorkspaceRoot');

const log = createLogger('publish');

/** Opens the publish overlay on a folder, with its name and the rights of its top-level folder. */
export function openPublishOverlay(folderPath: string, more: Partial<PublishOverlayRequest> = {}): void {
  const permissions = rootPermissionsOf(folderPath);
  publishOverlay.open({ folderPath, folderName: siteNameOf(folderPath), permissions, ...more });
}

/** `fromFile` is the page of the folder from which the person set out. */
export function publishFolder(folderPath: string, fromFile?: string): void {
  withRealAccount('publish', (placeNow) => openPublishOverlay(placeNow(folderPath), { fromFile }));
}

/** Whether the person has the right to put the open page on the web. */
export function mayPublishFile(file: OpenFile | null): boolean {
  return file !== null && file.effectiveRole !== 'VIEWER' && file.permissions.publish !== false;
}

/** False when the file can't be published; nothing opens then. */
export function publishOneFile(
  path: string,
  startVisibility?: PublishOverlayRequest['startVisibility'],
): boolean {
  const [wsSlug, ...below] = segmentsOf(path);
  const file = leafOf(path);
  if (!wsSlug || below.length === 0) return false;
  if (below.length === 1) {
    withRealAccount('publish', (placeNow) => rootPublishFile.open({ wsSlug: placeNow(wsSlug), file }));
    return true;
  }
  if (rootPermissionsOf(path)?.publish === false) return false;
  withRealAccount('publish', (placeNow) =>
    openPublishOverlay(parentOf(placeNow(path)), { filePath: file, startVisibility }),
  );
  return true;
}

/** Publishes without asking anything, for those who have the link. Answers that link, or null; says nothing itself. */
export async function publishOnShareDone(path: string): Promise<string | null> {
  const target = publishTargetFor(path);
  if (target.kind === 'none') return null;
  try {
    const answer =
      target.kind === 'rootFile'
        ? await ask(
            'POST /workspaces/:workspace/publish-root/file',
            { workspace: target.workspace },
            { body: { file: target.file }, silent: true },
          )
        : await ask(
            'POST /workspaces/:workspace/folders/:folder/publish',
            folderNamed(path, target.folderSlug),
            { body: { visibility: 'unlisted', feedListed: false }, silent: true },
          );
    if (typeof answer?.url === 'string') {
      announcePublishChanged();
      return answer.url;
    }
    log.warn('[share-on-done] publish returned no url');
  } catch (error) {
    const status = error instanceof ApiError ? error.status : NO_ANSWER;
    if (status === NO_ANSWER) log.warn('[share-on-done] publish error');
    else log.warn('[share-on-done] publish failed', { status });
  }
  return null;
}
