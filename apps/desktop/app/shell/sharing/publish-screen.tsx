// The sheets that put something on the web, over the shell's own ways to save, share and open pages.
import { type ReactNode, useState } from 'react';
import { isMainPageName, parentOf } from '#shared/files/drive-path.ts';
import { usePathNow } from '../../core/account/announcements.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { PublishOverlay } from '../../publishing/publish/publish-overlay.tsx';
import type { PublishOverlayRequest } from '../../publishing/publish/requests.ts';
import { RootFilePublishOverlay } from '../../publishing/publish/root-file-publish-overlay.tsx';
import { askForNewItem } from '../files/new-item/ask-for-new-item.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { launchFullscreenPreview } from '../open-page/preview/preview-mode.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { whileMoving } from '../open-page/saving/while-moving.ts';
import { openResponsesFromTree } from '../responses/open-responses.ts';
import { responsesOverlay } from '../responses/responses-view.ts';
import { resolveFolder, resolveOwningWorkspaceId } from './folder-facts.ts';
import { sharePublishedOverlay } from './share-doors.ts';

/**
 * Gives the publish overlay its ways into the shell through one host object, so that the overlay
 * itself needn't know how pages are saved, opened or shared.
 */
export function PublishScreen({ about: asked, onClose }: OverlayProps<PublishOverlayRequest>): ReactNode {
  useKeyboardReturn();
  // The path can change while the sheet is open. Everything below uses this copy and not the one
  // asked for, so that saving, sharing and the folder's id agree on one path.
  const about = { ...asked, folderPath: usePathNow(asked.folderPath) };
  const { folderPath, folderName, filePath } = about;
  // Worked out once, from the path first asked for, and kept while the sheet is open even if the
  // path changes.
  const [workspaceId] = useState(() => resolveOwningWorkspaceId(asked.folderPath));
  const share = () => sharePublishedOverlay.open({ folderPath, folderName, filePath, isDirty: false });
  return (
    <PublishOverlay
      {...about}
      onClose={onClose}
      host={{
        workspaceId,
        // For index.html in ws/Fair this saves ws/Fair/index.html; without a file the folder's own
        // path is given.
        save: () => flushPendingSave({ of: filePath ? `${folderPath}/${filePath}` : folderPath }),
        // Looked up when the overlay asks and not at each render. The public id goes before the
        // plain one, and a folder that isn't found gives null.
        folderId: async () => {
          const folder = await resolveFolder(workspaceId, folderPath);
          return folder ? String(folder.publicId || folder.id) : null;
        },
        whileMoving,
        onShare: sharePublishedOverlay.hasScreen() ? share : undefined,
        // Sharing and answers are handed over only where their screens exist; presenting needs no
        // such check.
        onPresent: (page) => void present(page),
        onAnswers: responsesOverlay.hasScreen() ? (page) => void openResponsesFromTree(page) : undefined,
        onMakeNext: () => askForNewItem({ type: 'page', targetFolder: folderOfNext(about) }),
      }}
    />
  );
}

/**
 * For a file right at the top of a workspace: its path is just slug and name, and there is no
 * folder to resolve.
 */
export function RootPublishScreen({
  about,
  onClose,
}: OverlayProps<{ wsSlug: string; file: string }>): ReactNode {
  useKeyboardReturn();
  return (
    <RootFilePublishOverlay
      {...about}
      save={() => flushPendingSave({ of: `${about.wsSlug}/${about.file}` })}
      onClose={onClose}
    />
  );
}

async function present(page: string): Promise<void> {
  // The preview isn't told which page to show, so the page has to be open before it starts.
  await handleOpenFilePath(page);
  await launchFullscreenPreview({ present: true });
}

/** A main page stands for its folder: the next page lies beside that. */
function folderOfNext({ folderPath, filePath }: PublishOverlayRequest): string {
  // For the folder ws/Fair, a main page gives ws. Any other page, or no page at all, gives ws/Fair
  // itself.
  return filePath && isMainPageName(filePath) ? parentOf(folderPath) : folderPath;
}
