// The ways to put a page or a folder on the web. A guest is asked for an account first.
import { leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import type { PublishOverlayRequest } from '../../publishing/publish/requests.ts';
import type { OpenFile } from '../open-page/open-file.ts';
import { withRealAccount } from '../session/guests/sign-up-ask.ts';
import { rootPermissionsOf, siteNameOf } from './folder-facts.ts';

export const publishOverlay = namedOverlay<PublishOverlayRequest>('publish');
/** A file at the top of a workspace has no folder to be published with. */
export const rootPublishFile = namedOverlay<{ wsSlug: string; file: string }>('publishWorkspaceRoot');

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
