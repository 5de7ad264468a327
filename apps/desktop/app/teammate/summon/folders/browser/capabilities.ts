// What works in this browser, and what leads on where it doesn't.
import {
  browserNameOf,
  type DeviceName,
  deviceOf,
  type InApp,
  inAppOf,
  shownBrowser,
} from './browser-names.ts';
import type { BrowserFacts } from './facts.ts';

export type NextStep = 'open-in-browser' | 'brave-setting' | 'computer-app' | 'other-browser' | 'install-later';
/**
 * `next` exists only where `ok` is false, so callers have to check `ok` first.
 */
export type Capability = { ok: true } | { ok: false; next: NextStep };

export interface BrowserCaps {
  /**
   * An id such as "edge", or "other"; `shownBrowser` turns it into the name for people.
   */
  browser: string;
  device: DeviceName;
  inApp: InApp | null;
  caps: Record<'folders' | 'drop' | 'notifications' | 'install' | 'links', Capability>;
}

export interface CapabilityText {
  key: string;
  params?: Record<string, string>;
}

/**
 * Chrome OS counts as a computer here, though `desktopOs` gives null for it: its people are sent
 * to another browser, not to the program on a computer.
 */
const COMPUTERS: ReadonlySet<DeviceName> = new Set(['mac', 'windows', 'linux', 'chromeos']);
/** Where Brave lets pages read folders. */
const BRAVE_SETTING = 'brave://flags/#file-system-access-api';
/**
 * "webview" has no entry, because the app around it is unknown; `inAppLine` then chooses words
 * without a name.
 */
const APP_NAMES: Readonly<Partial<Record<InApp, string>>> = {
  wechat: 'WeChat',
  messenger: 'Messenger',
  instagram: 'Instagram',
  facebook: 'Facebook',
  line: 'LINE',
  zalo: 'Zalo',
  tiktok: 'TikTok',
};

export function capabilityMatrix(facts: BrowserFacts): BrowserCaps {
  const { folderPicker, folderDrop, opfs, broadcastChannel, notifications, standalone } = facts.features;
  const [browser, device, inApp] = [browserNameOf(facts), deviceOf(facts), inAppOf(facts.ua)];
  // An app around the page comes before everything else, even for `install` and `links`, which are
  // otherwise always there.
  const when = (isThere: boolean, next: NextStep): Capability =>
    inApp ? { ok: false, next: 'open-in-browser' } : isThere ? { ok: true } : { ok: false, next };
  // The device is asked before the browser, so Brave on a phone leads to a computer and not to its
  // setting.
  const folderStep = !COMPUTERS.has(device)
    ? 'computer-app'
    : browser === 'brave'
      ? 'brave-setting'
      : 'other-browser';
  // All three are needed: a browser with a picker but without `BroadcastChannel` shares no
  // folders, and takes no dropped ones either.
  const hasFolders = folderPicker && opfs && broadcastChannel;
  // Only on iOS, and only until the page is installed, does installing count as the way to
  // notifications.
  const isPage = device === 'ios' && !standalone;
  return {
    browser,
    device,
    inApp,
    caps: {
      folders: when(hasFolders, folderStep),
      drop: when(hasFolders && folderDrop, folderStep),
      notifications: when(notifications, isPage ? 'install-later' : 'other-browser'),
      install: when(true, 'other-browser'),
      links: when(true, 'other-browser'),
    },
  };
}

/** Why folders can't be shared from here; null where they can. */
export function folderLine(matrix: BrowserCaps): CapabilityText | null {
  const { folders } = matrix.caps;
  if (folders.ok) return null;
  switch (folders.next) {
    case 'open-in-browser':
      return inAppLine(matrix);
    case 'brave-setting':
      return { key: 'teammate.browser.braveFolders', params: { flag: BRAVE_SETTING } };
    case 'computer-app':
      return { key: 'teammate.browser.phoneFolders' };
    default: {
      // Null for "other", so the line doesn't name a browser that nobody knows.
      const browser = shownBrowser(matrix.browser);
      return browser
        ? { key: 'teammate.browser.noFolders', params: { browser } }
        : { key: 'teammate.browser.noFoldersUnnamed' };
    }
  }
}

/** The way out of the app in which the page was opened. */
export function inAppLine({ inApp, device }: Pick<BrowserCaps, 'inApp' | 'device'>): CapabilityText {
  const app = (inApp && APP_NAMES[inApp]) ?? '';
  const browser = device === 'ios' ? 'Safari' : device === 'android' ? 'Chrome' : '';
  // Instagram on iOS gives `inApp`, WeChat on Windows `inAppAny`, an unknown app on Android
  // `inAppUnnamed`, and one on neither phone system `inAppUnnamedAny`.
  const form = app ? (browser ? '' : 'Any') : browser ? 'Unnamed' : 'UnnamedAny';
  return { key: `teammate.browser.inApp${form}`, params: { app, browser } };
}

/** The same browser, where only the program on a computer shares folders. */
export function withoutFolders(matrix: BrowserCaps): BrowserCaps {
  // Inside an app the first step is still to get out of it, so that advice isn't replaced.
  if (matrix.inApp) return matrix;
  const none: Capability = { ok: false, next: 'computer-app' };
  // Both levels are copied, and the matrix that was passed in stays as it was.
  return { ...matrix, caps: { ...matrix.caps, folders: none, drop: none } };
}
