// Invites somebody to the app, from the account menu.
import type { ReactNode } from 'react';
import { branding } from '../../core/account/branding.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import { SendInvitationOverlay } from '../../publishing/send-invitation-overlay.tsx';

export function InvitationScreen({ onClose }: OverlayProps<unknown>): ReactNode {
  useReturnToWriting();
  return (
    <SendInvitationOverlay token={getAuthToken()} codeless={!branding().invitationOnlyMode} onClose={onClose} />
  );
}
