// How tests start a browser: the one without windows where it is installed, which costs half as much.
import { existsSync } from 'node:fs';
import type { LaunchOptions } from 'playwright-core';
import { findBrowser } from '../apps/desktop/platform/find-browser.ts';
import { ADDRESS_BAR_PAGES } from '../apps/desktop/platform/no-address-bar.ts';

/** What Playwright itself turns off. Of two such lists a browser reads only the last one. */
const TURNED_OFF_BY_PLAYWRIGHT = [
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsUpgrades',
  'HttpsFirstBalancedModeAutoEnable',
  'LensOverlay',
  'MediaRouter',
  'PaintHolding',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'TcpPortRandomizationWin',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  'AimEnabled',
  'PreconnectToSearch',
];

/** The browser that people have, for what only that one does. */
export const FULL_BROWSER: LaunchOptions = {
  executablePath: findBrowser() ?? undefined,
  args: [`--disable-features=${[...TURNED_OFF_BY_PLAYWRIGHT, ADDRESS_BAR_PAGES].join(',')}`],
};

const WITHOUT_WINDOWS = '/usr/bin/chromium-headless-shell';

export const TEST_BROWSER: LaunchOptions =
  process.env.LX_BROWSER || !existsSync(WITHOUT_WINDOWS)
    ? FULL_BROWSER
    : {
        executablePath: WITHOUT_WINDOWS,
        // Presses in a document's frame arrive only within the size that the browser starts with, whatever a page's is.
        args: [...FULL_BROWSER.args!, '--window-size=2560,1600'],
      };
