// The bridge script for the app that comes from the web origin: it offers the shell's capabilities to that origin only.

import { createAiDeviceBridge } from '#shared/device-ai/device-bridge.ts';
import { ShellContract } from '#shared/shell/shell-capabilities.ts';
import { askWithoutToken, keepTokenSealed } from './kept-token.ts';
import { createLocalWorkspaceBridge } from './local-workspace.ts';
import { placeShellClaim } from './shell-claim.ts';

const { webOrigin, platform, tokenKey } = lxLine.facts;

if (tokenKey) {
  keepTokenSealed(tokenKey);
  askWithoutToken(() => lxLine.isLost());
}
if (webOrigin && webOrigin === location.origin)
  placeShellClaim(() => ({
    aiDevice: createAiDeviceBridge(lxLine),
    localWorkspace: createLocalWorkspaceBridge(lxLine, false),
    auth: {
      webSession: (request) => lxLine.invoke('auth:webSession', request),
      cancel: () => lxLine.invoke('auth:webSessionCancel'),
    },
    platform: { version: ShellContract.version, capabilities: [], os: platform },
  }));
