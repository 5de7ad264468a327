// The bridge script of the view that shows the workspace on this computer.

import { createAiDeviceBridge } from '#shared/device-ai/device-bridge.ts';
import { LOCAL_PRESENCE_TOKEN, TOKEN_KEY } from '#shared/shell/auth-token.ts';
import { ShellContract } from '#shared/shell/shell-capabilities.ts';
import { createLocalWorkspaceBridge } from './local-workspace.ts';
import { placeShellClaim } from './shell-claim.ts';

keepPresenceToken();
placeShellClaim(() => ({
  aiDevice: createAiDeviceBridge(lxLine),
  localWorkspace: createLocalWorkspaceBridge(lxLine, true),
  build: { booted: () => lxLine.send('web-build:booted') },
  platform: { version: ShellContract.version, capabilities: [] },
}));

/** The app expects a token; the local API asks for none. */
function keepPresenceToken(): void {
  try {
    if (localStorage.getItem(TOKEN_KEY) === null) localStorage.setItem(TOKEN_KEY, LOCAL_PRESENCE_TOKEN);
  } catch {
    // Without storage the app sees a person who is signed out.
  }
}
