// The main window's bridge script. It runs before the page's own code and places the bridge object, and the address
// of the page runtime, by which the app knows that it has one.

import { PRELOAD_SRC } from '#shared/shell/page-runtime-address.ts';
import { createDesktopBridge } from './desktop-bridge.ts';
import './shell-claim.ts';

window.veskarune = createDesktopBridge(lxLine);
window.__WEBVIEW_PRELOAD_PATH__ = PRELOAD_SRC;
