// The dialog for a new workspace, over the shell's ways to make one.
import type { ReactNode } from 'react';
import { CreateWorkspaceOverlay } from '../../accounts/create-workspace-overlay.tsx';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { onCreate, onCreated } from './new-workspace.ts';

export function NewWorkspaceScreen({ onClose }: OverlayProps<null>): ReactNode {
  return <CreateWorkspaceOverlay onCreate={onCreate} onCreated={onCreated} onClose={onClose} />;
}
