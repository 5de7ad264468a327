// `window.lxShellClaim`: hands out what this window may do beyond a browser tab, once in each page load.

import type { DesktopBridge } from '#shared/shell/desktop-bridge.ts';
import type { ShellCapabilities, ShellClaim } from '#shared/shell/shell-capabilities.ts';
import type { WindowLine } from '#shared/shell/window-ipc.ts';

declare global {
  /** The page's line to the main process, in the scope of a bridge script only. */
  const lxLine: WindowLine;

  interface Window {
    veskarune: DesktopBridge;
    __WEBVIEW_PRELOAD_PATH__?: string;
    lxShellClaim?: ShellClaim;
  }
}

/** The first call gives the capabilities; every later one gives null. */
export function placeShellClaim(make: () => ShellCapabilities): void {
  let claimed = false;
  window.lxShellClaim = () => {
    if (claimed) return null;
    claimed = true;
    return make();
  };
}
