// The offer of folders to a workspace, over the shell's ways to show what has arrived.
import type { ReactNode } from 'react';
import { FolderDeliveryScreen } from '../../accounts/gates/decisions/folder-delivery-screen.tsx';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { refreshWorkspaceTree } from '../files/tree/folder-tree.ts';
import { showFolder } from './arrival-links.ts';

export function FolderDelivery(props: OverlayProps<{ id: string }>): ReactNode {
  return <FolderDeliveryScreen {...props} onAccepted={refreshWorkspaceTree} onShow={showFolder} />;
}
