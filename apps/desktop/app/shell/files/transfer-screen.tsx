// The transfer overlay over the person's workspaces.
import type { ReactNode } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { TransferFolderOverlay } from '../../drive/uploads/transfer/transfer-folder-overlay.tsx';
import { type TransferRequest, takesItems } from './transfer-doors.ts';
import { handleTransferItems, transferBusy } from './transfer-items.ts';

/**
 * The screen does not close itself after a confirmation: handleTransferItems closes the overlay
 * once at least one item is through, and reports its progress through transferBusy.
 */
export function TransferScreen({ about, onClose }: OverlayProps<TransferRequest>): ReactNode {
  const { sourcePath, name, mode, sources, destWorkspaceSlug, destParentPath } = about;
  const { t } = useTranslation();
  // The workspace that holds sourcePath is no destination. The slash in the comparison matters:
  // without it, a workspace 'team' would be left out for an item in 'team-b'.
  const workspaces = useStore(allWorkspaces)
    .filter((workspace) => takesItems(workspace) && !sourcePath.startsWith(`${workspace.slug}/`))
    .map((workspace) => ({ slug: workspace.slug, name: shownWorkspaceName(workspace.name, t) }));
  // The folder that was picked lies in the workspace that was picked with it.
  const folderIn = (slug: string): string | undefined =>
    slug === destWorkspaceSlug ? destParentPath : undefined;
  // The person may confirm another workspace than the one picked beforehand. With 'team' and
  // 'team/Docs' picked, confirming 'team' passes that folder on, while confirming 'home' passes
  // none.
  return (
    <TransferFolderOverlay
      mode={mode}
      sourcePath={sourcePath}
      name={name}
      workspaces={workspaces}
      destWorkspaceSlug={destWorkspaceSlug}
      onClose={onClose}
      sourcePaths={sources.map(({ path }) => path)}
      destFolderName={destParentPath && leafOf(destParentPath)}
      isBusy={useStore(transferBusy)}
      onConfirm={(slug) => void handleTransferItems(sourcePath, name, mode, slug, sources, folderIn(slug))}
    />
  );
}
