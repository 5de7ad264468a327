// Closing the settings of the person or of the workspace also takes them out of the address.
import { editQuery } from '../../core/address/address-bar.ts';
import { closeOverlay } from '../../core/overlays/open-overlays.ts';

/** When the person last closed either, in milliseconds since the epoch: an address read just before opens nothing again. */
export const settingsClosedAt = { settings: 0, wsSettings: 0 };

export function closeSettings(): void {
  close('settings', /^#settings(?:\/|$)/i);
}

export function closeWorkspaceSettings(): void {
  close('wsSettings', /^#workspace-settings/);
}

/** The overlay and its parameter have the same name. */
function close(name: keyof typeof settingsClosedAt, fragment: RegExp): void {
  settingsClosedAt[name] = Date.now();
  const hasFragment = fragment.test(location.hash);
  editQuery(
    (params) => {
      const isNamed = params.has(name);
      params.delete(name);
      return isNamed || hasFragment;
    },
    hasFragment ? '' : undefined,
  );
  closeOverlay(name);
}
