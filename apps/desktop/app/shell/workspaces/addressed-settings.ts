// The address may ask for the settings of the workspace: "?wsSettings=members". They open once the person and the
// workspace are known, and when Forward leads back to them.

import { addressQuery } from '../../core/address/address-bar.ts';
import { session } from '../../core/session/session.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import {
  hasWorkspaceSettings,
  openWorkspaceSettings,
  wsSettingsOverlay,
} from '../../workspaces/settings/open-settings.ts';

/** For an address that was followed within the app. */
export function openAddressedSettings(): void {
  const tab = addressQuery().get('wsSettings');
  const workspace = activeWorkspace.get();
  if (tab !== null && hasWorkspaceSettings(workspace)) openWorkspaceSettings(workspace, tab);
}

/** Works until the function that it answers is called. */
export function installAddressedSettings(): () => void {
  let asked = addressQuery().get('wsSettings');
  const open = (): void => {
    const workspace = activeWorkspace.get();
    if (asked === null || !session.get().authChecked || !workspace) return;
    if (hasWorkspaceSettings(workspace)) openWorkspaceSettings(workspace, asked);
    asked = null;
  };
  const follow = (): void => {
    asked = wsSettingsOverlay.get() ? null : addressQuery().get('wsSettings');
    open();
  };
  const ends = [session.subscribe(open), activeWorkspace.subscribe(open)];
  window.addEventListener('popstate', follow);
  return () => {
    for (const end of ends) end();
    window.removeEventListener('popstate', follow);
  };
}
