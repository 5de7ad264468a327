// The address of the workspace's profile page, for whoever wants to share that page.
import { type ReactNode, useEffect, useState } from 'react';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { WorkspaceProfileUrlOverlay } from '../../workspaces/workspace-profile-url-overlay.tsx';
import { liveAddressOf } from './published-link.ts';

export function WorkspaceAddressScreen({ onClose }: OverlayProps<true>): ReactNode {
  useKeyboardReturn();
  const workspace = useStore(activeWorkspace);
  const slug = workspace?.slug ?? '';
  // Undefined until the first answer comes, then the address, or null when there is none or the
  // request failed.
  const [address, setAddress] = useState<string | null>();
  useEffect(() => {
    let isWanted = true;
    // Both outcomes pass through here, so an answer that comes after the slug has changed or the
    // screen has closed is dropped. A new slug doesn't clear the old address; that stays until its
    // own answer arrives.
    const show = (found: string | null) => isWanted && setAddress(found);
    liveAddressOf(slug).then(show, () => show(null));
    return () => {
      isWanted = false;
    };
  }, [slug]);
  const name = useShownWorkspaceName(workspace?.name ?? '');
  return <WorkspaceProfileUrlOverlay name={name} address={address} onClose={onClose} />;
}
