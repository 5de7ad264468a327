// How the web client becomes an app of its own in this browser, on this system.

export type BrowserKind = 'edge' | 'chrome' | 'firefox' | 'safari' | 'other';
export type SystemKind = 'ios' | 'android' | 'chromeos' | 'mac' | 'windows' | 'linux' | 'other';

export interface InstallFacts {
  /** It runs as one already. */
  standalone: boolean;
  /** The browser's own question is at hand. */
  promptReady: boolean;
  browser: BrowserKind;
  os: SystemKind;
}

/** "menu": the person finds it in the browser's menu; "none": this browser has no such thing. */
export type InstallPath =
  { kind: 'installed' | 'prompt' | 'none' } | { kind: 'menu'; browser: BrowserKind; os: SystemKind };

/** `brands` are the browser's own hints; Edge also calls itself Chrome, and both of them Safari. */
export function browserOf(agent: string | undefined, brands: readonly { brand: string }[] = []): BrowserKind {
  const hints = brands.map(({ brand }) => String(brand).toLowerCase()).join('\n');
  if (hints.includes('edge')) return 'edge';
  if (hints.includes('chrome')) return 'chrome';
  return firstOf(agent ?? '', [
    [/Edg\//, 'edge'],
    [/Firefox\//, 'firefox'],
    [/Chrome\/|CriOS\//, 'chrome'],
    [/Safari\//, 'safari'],
  ]);
}

/** Android also calls itself Linux. */
export function osOf(agent: string, platform = ''): SystemKind {
  return firstOf(`${agent} ${platform}`, [
    [/iPhone|iPad|iPod/, 'ios'],
    [/Android/, 'android'],
    [/CrOS/, 'chromeos'],
    [/Mac/, 'mac'],
    [/Win/, 'windows'],
    [/Linux/, 'linux'],
  ]);
}

export function installPath({ standalone, promptReady, browser, os }: InstallFacts): InstallPath {
  if (standalone) return { kind: 'installed' };
  if (promptReady) return { kind: 'prompt' };
  const isOffered =
    browser === 'chrome' || browser === 'edge' || (browser === 'safari' && (os === 'mac' || os === 'ios'));
  return isOffered ? { kind: 'menu', browser, os } : { kind: 'none' };
}

function firstOf<Kind extends string>(text: string, kinds: readonly [RegExp, Kind][]): Kind | 'other' {
  return kinds.find(([sign]) => sign.test(text))?.[1] ?? 'other';
}
