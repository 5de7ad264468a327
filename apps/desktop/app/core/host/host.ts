// Where the shell runs: the desktop's main window, its view of the workspace on this computer, a phone, or a browser.
// What differs between them sits behind the bridge object and the claimed capabilities.

import type { DesktopBridge } from '#shared/shell/desktop-bridge.ts';
import { isDemoHost, isDesktopAppPage, localFamilyOf } from '#shared/shell/local-hosts.ts';
import type { LocalWorkspaceBridge, ShellCapabilities, ShellClaim } from '#shared/shell/shell-capabilities.ts';

declare global {
  interface Window {
    veskarune: DesktopBridge;
    __WEBVIEW_PRELOAD_PATH__?: string;
    lxShellClaim?: ShellClaim;
    LXNative?: unknown;
  }
}

let claimed: ShellCapabilities | null | undefined;

/** The desktop's main window, with the full bridge. */
export function isElectron(): boolean {
  return typeof window !== 'undefined' && typeof window.__WEBVIEW_PRELOAD_PATH__ === 'string';
}

/** Any window of the desktop program. */
export function isElectronRuntime(): boolean {
  return isElectron() || (typeof window !== 'undefined' && typeof window.lxShellClaim === 'function');
}

export function isBrowser(): boolean {
  return !isElectronRuntime();
}

/** A script drives the browser, and nobody looks. The program drives its own windows, too: there, somebody does. */
export function isAutomated(): boolean {
  return navigator.webdriver === true && !isElectronRuntime();
}

/** A program of our own stands around the page: the desktop or the phone. */
export function isAppShell(): boolean {
  return isElectronRuntime() || (typeof window !== 'undefined' && window.LXNative !== undefined);
}

/** Is this page the desktop's view of the workspace on this computer? */
export function inLocalWorkspaceView(): boolean {
  return (
    typeof location !== 'undefined' &&
    isDesktopAppPage(location) &&
    localFamilyOf(location.hostname) === 'lxlocal' &&
    !isDemoHost(location.hostname)
  );
}

/** Does this window work in the workspace on this computer, and not in the cloud? */
export function isLocalContext(): boolean {
  return inLocalWorkspaceView() || localWorkspaceBridge()?.isLocalContext === true;
}

/** What this window may do beyond a browser tab. They are handed out once a page load, so this is the one who claims. */
export function shellCapabilities(): ShellCapabilities | null {
  if (claimed === undefined) claimed = (typeof window !== 'undefined' && window.lxShellClaim?.()) || null;
  return claimed;
}

export function localWorkspaceBridge(): LocalWorkspaceBridge | null {
  return shellCapabilities()?.localWorkspace ?? null;
}

/** Runs each time the desktop program shows this view again. Gives the function that stops it. */
export function shellShown(run: () => void): () => void {
  return localWorkspaceBridge()?.onAccess(() => run()) ?? (() => {});
}
