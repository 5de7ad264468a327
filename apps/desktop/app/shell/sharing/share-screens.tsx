// The screens that let others at a page or a folder, over the shell's pages, folders and workspaces.
import { type ReactNode, useMemo } from 'react';
import { isHtmlName, isInside, leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { folderInRoute } from '#shared/service/publishing.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { ask } from '../../core/service/ask.ts';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import { linkFromStatus } from '../../exports/published-link.ts';
import { ShareDialog } from '../../publishing/share/share-dialog.tsx';
import type { FormOption } from '../../publishing/share/share-form-responses.tsx';
import type { SharedItem } from '../../publishing/share/shared-item.ts';
import { ShareLinkSheet } from '../../publishing/share-link/share-link-sheet.tsx';
import { SharePublishedOverlay } from '../../publishing/share-link/share-published-overlay.tsx';
import { type ShareTarget, shareTargetForPath } from '../../publishing/share-link/share-target.ts';
import { refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { openFile } from '../open-page/open-file.ts';
import { folderNamed, resolveOwningWorkspaceId, rootPermissionsOf } from './folder-facts.ts';
import { publishFolder, publishOverlay } from './publish-doors.ts';
import {
  onPublishNow,
  onShareFile,
  type ShareFolderInfo,
  type ShareLinkRequest,
  type SharePublishedRequest,
  type SharedItem as ShareRequest,
  shareLink,
} from './share-doors.ts';

/** For a page. It is shared with the folder around it; one beside the folders has none, and is shared by a link. */
export function ShareFileScreen({ about, onClose }: OverlayProps<ShareRequest>): ReactNode {
  const { path, name } = about;
  // "ws/p.html" has two segments and goes to the link screen; "ws/Site/p.html" has three and gets
  // the dialog, with "ws/Site" as its folder.
  if (segmentsOf(path).length < 3) return <ShareLinkScreen about={about} onClose={onClose} />;
  const item: SharedItem = {
    shareType: 'file',
    itemId: path,
    itemName: shareTargetForPath(path, name)?.alternative?.name ?? name,
    canonicalPath: parentOf(path),
    workspaceId: resolveOwningWorkspaceId(path),
  };
  // onShareFile first waits to learn whether the page can be given to a class, so the link sheet
  // opens some time after this dialog has closed.
  return <Dialog item={item} onShareLink={() => void onShareFile(path, name)} onClose={onClose} />;
}

export function ShareFolderScreen({ about, onClose }: OverlayProps<ShareFolderInfo>): ReactNode {
  const { path, name, id, wsId } = about;
  const open = openFile.get()?.filePath;
  // A folder without a record is named by its path instead of an id. The open page goes along only
  // when it lies inside this folder; it is read while rendering, so opening another page doesn't
  // by itself render this again.
  const item: SharedItem = {
    shareType: 'folder',
    itemId: id ?? path,
    itemName: name,
    canonicalPath: path,
    projectFilePath: open && isInside(open, path) ? open : undefined,
    workspaceId: wsId ?? resolveOwningWorkspaceId(path),
  };
  const byLink = () => shareLink.open({ path, name, isFolder: true });
  return <Dialog item={item} onShareLink={byLink} onClose={onClose} />;
}

export function ShareLinkScreen({ about, onClose }: OverlayProps<ShareLinkRequest>): ReactNode {
  useReturnToWriting();
  const { path, name, isFolder, onGiveToClass, onStudentLink } = about;
  // The same target object is kept until path, name or kind changes. A folder's target is built
  // here, a page's is worked out from its path; when that gives null, nothing is shown.
  const target = useMemo<ShareTarget | null>(
    () => (isFolder ? { path, name, kind: 'folder', defaulted: false } : shareTargetForPath(path, name)),
    [path, name, isFolder],
  );
  /** What opens next takes this one's place. */
  const leadingOn = (go?: () => void) =>
    go &&
    (() => {
      // This screen closes before the next step runs. A door that wasn't given stays undefined
      // instead of becoming a function that only closes, so the sheet can tell that it isn't
      // there.
      onClose();
      go();
    });
  // To learn whether a page collects answers, formsIn is given the page's own path where it
  // otherwise gets a folder. That relies on isInside counting a path as inside itself.
  return (
    target && (
      <ShareLinkSheet
        target={target}
        readCollects={async (page) => (await formsIn(page)).length > 0}
        onGiveToClass={leadingOn(onGiveToClass)}
        onStudentLink={leadingOn(onStudentLink)}
        onClose={onClose}
      />
    )
  );
}

export function SharePublishedScreen({ about, onClose }: OverlayProps<SharePublishedRequest>): ReactNode {
  useReturnToWriting();
  const { folderPath, folderName, filePath, isDirty } = about;
  // The folder is passed twice: as the parameters by which the service finds it, and as the name
  // that people read.
  return (
    <SharePublishedOverlay
      folder={publishedFolder(folderPath)}
      folderName={folderName}
      filePath={filePath}
      isDirty={isDirty}
      onPublishNow={onPublishNow}
      onClose={onClose}
    />
  );
}

/**
 * The common body of the page and folder screens. They differ only in the item and in what sharing
 * by a link does; forms, live state and publishing are those of item.canonicalPath, so for a page
 * they concern the folder around it.
 */
function Dialog(props: { item: SharedItem; onShareLink(): void; onClose(): void }): ReactNode {
  useReturnToWriting();
  const { item, onShareLink, onClose } = props;
  // Both callers set canonicalPath, a page to its parent and a folder to itself. A new caller must
  // do so too, since everything below is worked out from it.
  const folder = item.canonicalPath!;
  // The permission is read from the root folder, also for a folder deep inside it, and one that
  // isn't known counts as given. Otherwise onPublishing is left undefined.
  const mayPublish = publishOverlay.hasScreen() && rootPermissionsOf(folder)?.publish !== false;
  /** What opens next takes this one's place. */
  const leadOn = (go: () => void): void => {
    onClose();
    go();
  };
  return (
    <ShareDialog
      item={item}
      readForms={() => formsIn(folder)}
      readLive={async () => {
        // The query is empty, so the answer is about the folder even when a single page is being
        // shared.
        const route = 'GET /workspaces/:workspace/folders/:folder/publish/status';
        const link = linkFromStatus(await ask(route, publishedFolder(folder), { query: {} }));
        // Any state but "live" becomes null; a live address that has since changed is still given,
        // marked as old.
        return link.state === 'live' ? { address: link.url, isOld: link.changed } : null;
      }}
      onPublishing={mayPublish ? () => leadOn(() => publishFolder(folder)) : undefined}
      // Its lock and the question before it is deleted say who else sees it.
      onChanged={() => void refreshTreeForPath(parentOf(folder))}
      onShareLink={() => leadOn(onShareLink)}
      onClose={onClose}
    />
  );
}

/**
 * Asks for the overview of all datasets and narrows it here to HTML pages inside the folder. A
 * failed request isn't caught, so it reaches whoever called readForms or readCollects.
 */
async function formsIn(folder: string): Promise<FormOption[]> {
  const pages = await ask('GET /datasets/overview', {}, { silent: true });
  return pages
    .filter(({ page }) => isInside(page, folder) && isHtmlName(page))
    .map(({ page }) => ({
      pagePath: page,
      label: shareTargetForPath(page)?.alternative?.name ?? leafOf(page),
    }));
}

function publishedFolder(folderPath: string) {
  // The result fills both :workspace and :folder of the status route, so it must keep the shape
  // that route expects.
  return folderNamed(folderPath, folderInRoute(folderPath));
}
