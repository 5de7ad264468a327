// How tests start a browser.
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

export const TEST_BROWSER: LaunchOptions = {
  executablePath: findBrowser() ?? undefined,
  args: [`--disable-features=${[...TURNED_OFF_BY_PLAYWRIGHT, ADDRESS_BAR_PAGES].join(',')}`],
};
