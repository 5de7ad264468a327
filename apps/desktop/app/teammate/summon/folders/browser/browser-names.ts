// Which browser it is, on which device, and whether another app has opened the page inside itself. The first rule that fits
// decides: many browsers say that they are others, too.
import type { BrowserFacts } from './facts.ts';

export type InApp = 'wechat' | 'messenger' | 'instagram' | 'facebook' | 'line' | 'zalo' | 'tiktok' | 'webview';
export type DeviceName = 'ios' | 'android' | 'chromeos' | 'mac' | 'windows' | 'linux' | 'other';
export type DesktopOs = 'mac' | 'windows' | 'linux';

const IN_APPS: readonly [app: InApp | null, ua: RegExp][] = [
  // The program's own phone app is no stranger's.
  [null, /\bLumivexApp\//],
  ['wechat', /MicroMessenger|WeChat|WXWork/i],
  ['messenger', /FBAN\/(?:Messenger|Orca)|FB_IAB\/(?:MESSENGER|Orca)|Messenger(?:Lite)?ForiOS/i],
  ['instagram', /Instagram/i],
  ['facebook', /FBAN|FBAV|FB_IAB|FBIOS|FB4A/i],
  ['line', /\bLine\//i],
  ['zalo', /Zalo/i],
  ['tiktok', /musical_ly|BytedanceWebview|TikTok|trill_|aweme/i],
  ['webview', /; wv\)/],
];
const BROWSERS_ON_IOS = /CriOS|FxiOS|EdgiOS|OPiOS|DuckDuckGo|YaBrowser/i;

export function inAppOf(ua: string): InApp | null {
  const rule = IN_APPS.find(([, pattern]) => pattern.test(ua));
  if (rule) return rule[0];
  const isBareView = /iPhone|iPad|iPod/.test(ua) && /AppleWebKit/.test(ua) && !/Safari\//.test(ua);
  return isBareView && !BROWSERS_ON_IOS.test(ua) ? 'webview' : null;
}

/** Known by one of the names that it bears, or by its user agent. */
const BROWSERS: readonly [id: string, name: string, brand: string | null, ua: RegExp | null][] = [
  ['brave', 'Brave', 'brave', null],
  ['opera-gx', 'Opera GX', 'opera gx', /OPX\/|OPRGX/i],
  ['opera', 'Opera', 'opera', /OPR\/|OPiOS|Opera/],
  ['vivaldi', 'Vivaldi', 'vivaldi', /Vivaldi/i],
  ['yandex', 'Yandex Browser', 'yandex', /YaBrowser|YaSearchBrowser/i],
  ['whale', 'Whale', 'whale', /Whale\//i],
  ['coccoc', 'Cốc Cốc', 'coc coc', /coc_coc_browser|CocCoc/i],
  ['samsung', 'Samsung Internet', 'samsung', /SamsungBrowser/i],
  ['uc', 'UC Browser', null, /UCBrowser|UCWEB|UBrowser/i],
  ['qq', 'QQ Browser', null, /M?QQBrowser/i],
  ['360', '360 Browser', null, /QihooBrowser|360SE|360EE|360Browser/i],
  ['sogou', 'Sogou Browser', null, /MetaSr|SogouMobileBrowser|SE 2\.X/i],
  ['huawei', 'Huawei Browser', null, /HuaweiBrowser|HBPC\//i],
  ['mi', 'Mi Browser', null, /MiuiBrowser|XiaoMi\/Mi/i],
  ['duckduckgo', 'DuckDuckGo', null, /DuckDuckGo|Ddg\//i],
  ['arc', 'Arc', null, /Arc\//],
  ['edge', 'Edge', 'edge', /Edg\/|EdgA\/|EdgiOS\//],
  ['firefox', 'Firefox', null, /Firefox\/|FxiOS\//],
  ['chrome', 'Chrome', 'google chrome', /Chrome\/|CriOS\//],
  ['safari', 'Safari', null, /(?=.*AppleWebKit).*Safari\//],
];

/** "other" for one that nobody knows. */
export function browserNameOf({
  ua,
  brands,
  isBrave,
}: Pick<BrowserFacts, 'ua' | 'brands' | 'isBrave'>): string {
  if (isBrave) return 'brave';
  const borne = brands.map((brand) => brand.toLowerCase());
  const found = BROWSERS.find(
    ([, , brand, pattern]) => (brand && borne.some((one) => one.includes(brand))) || pattern?.test(ua),
  );
  return found?.[0] ?? 'other';
}

/** As people call it; null for one without a name. */
export function shownBrowser(id: string): string | null {
  return BROWSERS.find(([one]) => one === id)?.[1] ?? null;
}

export function deviceOf(facts: Pick<BrowserFacts, 'ua' | 'platform' | 'maxTouchPoints'>): DeviceName {
  const { ua, maxTouchPoints } = facts;
  const platform = facts.platform?.toLowerCase() ?? '';
  if (/iPhone|iPad|iPod/.test(ua) || platform === 'ios') return 'ios';
  if (/android/i.test(ua) || platform === 'android') return 'android';
  if (/CrOS/.test(ua) || platform === 'chrome os' || platform === 'chromeos') return 'chromeos';
  // An iPad says that it is a Mac; no Mac is touched.
  if (/Macintosh|Mac OS X/.test(ua) || platform === 'macos') return maxTouchPoints > 1 ? 'ios' : 'mac';
  if (/Windows/.test(ua) || platform === 'windows') return 'windows';
  if (/Linux/.test(ua) || platform === 'linux') return 'linux';
  return 'other';
}

/** The system of a computer for which there is a program; null for phones, tablets and others. */
export function desktopOs(ua: string, platform: string | null = null, maxTouchPoints = 0): DesktopOs | null {
  const system = platform?.toLowerCase() ?? '';
  if (/android|iphone|ipad|ipod|mobile/i.test(ua) || system === 'android' || system === 'ios') return null;
  if (system === 'macos' || /macintosh|mac os x/i.test(ua)) return maxTouchPoints > 1 ? null : 'mac';
  if (system === 'windows' || /windows nt/i.test(ua)) return 'windows';
  if (system.startsWith('chrome') || /cros/i.test(ua)) return null;
  return system === 'linux' || /linux/i.test(ua) ? 'linux' : null;
}
