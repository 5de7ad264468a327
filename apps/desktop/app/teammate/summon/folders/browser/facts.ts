// What the browser around the page can do, and what it says of itself. Whatever fails or isn't there counts as absent.

export interface BrowserFeatures {
  folderPicker: boolean;
  /** Dropped folders can be read. */
  folderDrop: boolean;
  /** A file field takes a whole folder, as it is at that moment. */
  folderSnapshot: boolean;
  notifications: boolean;
  /** The page has files of its own. */
  opfs: boolean;
  broadcastChannel: boolean;
  webgpu: boolean;
  /** The page runs like an installed program. */
  standalone: boolean;
  clipboard: boolean;
}

export interface BrowserFacts {
  features: BrowserFeatures;
  ua: string;
  /** The names that the browser bears. */
  brands: string[];
  isBrave: boolean;
  platform: string | null;
  maxTouchPoints: number;
}

/** What is looked at of the page's global scope. */
export interface BrowserScope {
  showDirectoryPicker?: unknown;
  DataTransferItem?: { prototype: object };
  HTMLInputElement?: { prototype: object };
  PushManager?: unknown;
  Notification?: unknown;
  BroadcastChannel?: unknown;
  matchMedia?(query: string): { matches: boolean };
  navigator?: {
    userAgent?: string;
    platform?: string;
    maxTouchPoints?: number;
    standalone?: boolean;
    brave?: unknown;
    gpu?: unknown;
    serviceWorker?: unknown;
    storage?: { getDirectory?: unknown };
    clipboard?: { writeText?: unknown };
    userAgentData?: UserAgentData;
  };
}

export interface UserAgentData {
  platform?: string;
  brands?: { brand: string }[];
  getHighEntropyValues?(hints: string[]): Promise<{ architecture?: string }>;
}

export function pageScope(): BrowserScope {
  return globalThis as unknown as BrowserScope;
}

export function detectFeatures(scope = pageScope()): BrowserFeatures {
  const { navigator } = scope;
  return {
    folderPicker: holds(() => typeof scope.showDirectoryPicker === 'function'),
    folderDrop: holds(() => 'getAsFileSystemHandle' in scope.DataTransferItem!.prototype),
    folderSnapshot: holds(() => 'webkitdirectory' in scope.HTMLInputElement!.prototype),
    notifications: holds(() => navigator!.serviceWorker && scope.PushManager && scope.Notification),
    opfs: holds(() => typeof navigator!.storage!.getDirectory === 'function'),
    broadcastChannel: holds(() => typeof scope.BroadcastChannel === 'function'),
    webgpu: holds(() => navigator!.gpu),
    standalone: holds(() => navigator!.standalone) || holds(() => isInstalled(scope)),
    clipboard: holds(() => typeof navigator!.clipboard!.writeText === 'function'),
  };
}

export function readBrowserFacts(scope = pageScope()): BrowserFacts {
  const { navigator = {} } = scope;
  let brands: string[] = [];
  try {
    brands = navigator.userAgentData!.brands!.map(({ brand }) => brand);
  } catch {
    // Many browsers don't tell.
  }
  return {
    features: detectFeatures(scope),
    ua: navigator.userAgent ?? '',
    brands,
    isBrave: holds(() => navigator.brave),
    platform: navigator.userAgentData?.platform || navigator.platform || null,
    maxTouchPoints: navigator.maxTouchPoints ?? 0,
  };
}

function isInstalled(scope: BrowserScope): boolean {
  return scope.matchMedia!('(display-mode: standalone)').matches;
}

function holds(test: () => unknown): boolean {
  try {
    return Boolean(test());
  } catch {
    return false;
  }
}
