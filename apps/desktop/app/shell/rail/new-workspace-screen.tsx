// The dialog for a new workspace, over the shell's ways to make one.
import type { ReactNode } from 'react';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { CreateWorkspaceOverlay } from '../../workspaces/create-workspace-overlay.tsx';
import { onCreate, onCreated, onPersonalize } from './new-workspace.ts';

export function NewWorkspaceScreen({ onClose }: OverlayProps<null>): ReactNode {
  return (
    <CreateWorkspaceOverlay
      onCreate={onCreate}
      onPersonalize={onPersonalize}
      onCreated={onCreated}
      onClose={onClose}
    />
  );
}
