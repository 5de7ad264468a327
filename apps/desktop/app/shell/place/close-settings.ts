// Closing the settings of the person or of the workspace also takes them out of the address.
import { closeOverlay } from '../../core/overlays/open-overlays.ts';

/** When the person last closed either, in milliseconds since the epoch: an address read just before opens nothing again. */
export const settingsClosedAt = { settings: 0, wsSettings: 0 };

export function closeSettings(): void {
  close('settings');
}

export function closeWorkspaceSettings(): void {
  close('wsSettings');
}

function close(name: keyof typeof settingsClosedAt): void {
  settingsClosedAt[name] = Date.now();
  closeOverlay(name);
}
