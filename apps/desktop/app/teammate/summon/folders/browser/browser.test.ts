/*
 * Checks the rules for browsers, devices, folder picks and Mac processors with handmade input, so
 * that no real browser is needed. User agents go straight into the naming functions, or through
 * `facts` into the capability matrix and from there into the line that a person reads. Many rows
 * hold a text that fits several rules, and so pin down the order in which the rules are tried.
 */
import { describe, expect, test } from 'vitest';
import { browserNameOf, desktopOs, deviceOf, inAppOf } from './browser-names.ts';
import { capabilityMatrix, folderLine } from './capabilities.ts';
import { type BrowserFacts, type BrowserScope, readBrowserFacts } from './facts.ts';
import { macArch } from './mac-arch.ts';
import { outcomeOf, pickHelp } from './pick-outcome.ts';

/**
 * Bears no "Safari/", so that on its own it counts as a page inside another app. Cases that mean
 * the real browser add that token.
 */
const IPHONE =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko)';
const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)';
const SAFARI = `${MAC} AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.0 Safari/605.1.15`;
const CHROME = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/140.0.0.0 Safari/537.36';
const FIREFOX = 'Mozilla/5.0 (X11; Linux x86_64; rv:140.0) Gecko/20100101 Firefox/140.0';

/** A browser with everything, unless `lacks` names it. */
function facts(ua: string, more: Partial<BrowserFacts> = {}, lacks: (keyof BrowserFacts['features'])[] = []) {
  // `webgpu`, `standalone` and `clipboard` are left out and so read as undefined. An iPhone made
  // here therefore counts as a page that isn't installed.
  const all = ['folderPicker', 'folderDrop', 'folderSnapshot', 'notifications', 'opfs', 'broadcastChannel'];
  const features = Object.fromEntries(all.map((name) => [name, !lacks.some((one) => one === name)]));
  return {
    ua,
    brands: [],
    isBrave: false,
    platform: null,
    maxTouchPoints: 0,
    features: features as unknown as BrowserFacts['features'],
    ...more,
  } satisfies BrowserFacts;
}

// The Edge and Opera texts also fit the Chrome rule, and Chrome's fits Safari's, so these rows
// fail if the broader rule is moved up. Brave and Vivaldi bear Chrome's plain user agent here and
// are known only by the flag or the brand.
test.each<[ua: string, browser: string, more?: Partial<BrowserFacts>]>([
  [`${CHROME} Edg/140.0`, 'edge'],
  [`${CHROME} OPR/120.0`, 'opera'],
  [CHROME, 'chrome'],
  [CHROME, 'brave', { isBrave: true }],
  [CHROME, 'vivaldi', { brands: ['Chromium', 'Vivaldi'] }],
  [SAFARI, 'safari'],
  [FIREFOX, 'firefox'],
  ['curl/8', 'other'],
])('%s is %s', (ua, browser, more) => {
  expect(browserNameOf(facts(ua, more))).toBe(browser);
});

// Messenger's text also holds FBAV, which the Facebook rule would take if it came first. "CriOS"
// lacks "Safari/" but is a browser of its own. "Offline/1" ends in "line/", yet isn't LINE,
// because that rule wants a word boundary before the name.
test.each([
  [`${IPHONE} Mobile/15E148 Instagram 300.0`, 'instagram'],
  [`${IPHONE} Mobile/15E148 FBAN/MessengerForiOS;FBAV/400`, 'messenger'],
  [`${IPHONE} Mobile/15E148 [FBAN/FBIOS;FBAV/400]`, 'facebook'],
  [`${IPHONE} Mobile/15E148`, 'webview'],
  [`${IPHONE} CriOS/140 Mobile/15E148`, null],
  [`${IPHONE} Mobile/15E148 LumivexApp/3.1`, null],
  [`${IPHONE} Mobile/15E148 Safari/604.1`, null],
  ['Mozilla/5.0 (Linux; Android 15; Pixel; wv) Chrome/140', 'webview'],
  [`${CHROME} Offline/1`, null],
])('%s was opened by %s', (ua, app) => {
  expect(inAppOf(ua)).toBe(app);
});

// The same Safari text is a Mac with 0 touch points and an iPad with 5, for which there is no
// computer program. Windows with 10 stays Windows, since only the Mac branch looks at touch.
test.each<[ua: string, platform: string | null, touch: number, device: string, os: string | null]>([
  [SAFARI, 'MacIntel', 0, 'mac', 'mac'],
  [SAFARI, 'MacIntel', 5, 'ios', null],
  [CHROME, 'Windows', 10, 'windows', 'windows'],
  [FIREFOX, 'Linux x86_64', 0, 'linux', 'linux'],
  ['Mozilla/5.0 (X11; CrOS x86_64 16000.0) Chrome/140', 'Chrome OS', 0, 'chromeos', null],
  ['Mozilla/5.0 (Linux; Android 15) Chrome/140 Mobile', 'Android', 5, 'android', null],
])('%s on %s, touched in %d places', (ua, platform, maxTouchPoints, device, os) => {
  expect(deviceOf({ ua, platform, maxTouchPoints })).toBe(device);
  expect(desktopOs(ua, platform, maxTouchPoints)).toBe(os);
});

describe('what works here', () => {
  test('a browser with everything needs no words', () => {
    const matrix = capabilityMatrix(facts(CHROME));
    // Five is the number of capabilities in the matrix; another one has to be counted here, too.
    expect(Object.values(matrix.caps)).toEqual(Array(5).fill({ ok: true }));
    expect(folderLine(matrix)).toBeNull();
  });

  // Instagram lacks no feature and is still turned away: being inside an app outweighs whatever
  // the browser can do.
  test.each<[name: string, given: BrowserFacts, next: string, line: string, browser?: string]>([
    ['Firefox', facts(FIREFOX, {}, ['folderPicker']), 'other-browser', 'noFolders', 'Firefox'],
    ['Brave', facts(CHROME, { isBrave: true }, ['folderPicker']), 'brave-setting', 'braveFolders'],
    ['a phone', facts(`${IPHONE} Safari/604.1`, {}, ['folderPicker']), 'computer-app', 'phoneFolders'],
    ['Instagram', facts(`${IPHONE} Instagram 300`), 'open-in-browser', 'inApp', 'Safari'],
  ])('%s leads on', (_name, given, next, line, browser) => {
    const matrix = capabilityMatrix(given);
    expect(matrix.caps.folders).toEqual({ ok: false, next });
    expect(matrix.caps.drop).toEqual({ ok: false, next });
    const words = folderLine(matrix)!;
    expect(words.key).toBe(`teammate.browser.${line}`);
    // Matched in part, because the line for an app carries the app's name beside the browser's.
    if (browser) expect(words.params).toMatchObject({ browser });
  });

  test('a page on an iPhone has to be installed first', () => {
    // Without the Safari token this would be a page inside an app, and the next step would be to
    // open it in the browser.
    const page = facts(`${IPHONE} Safari/604.1`, {}, ['notifications']);
    expect(capabilityMatrix(page).caps.notifications).toEqual({ ok: false, next: 'install-later' });
  });
});

test('whatever throws counts as absent', () => {
  const scope = {
    showDirectoryPicker() {},
    // The getter throws on being read, not on being called, so even the `typeof` check has to run
    // inside the catch. The missing `userAgentData` tests the same for the brands.
    get BroadcastChannel(): unknown {
      throw new Error('refused');
    },
    navigator: { userAgent: FIREFOX, storage: { getDirectory() {} } },
  } satisfies BrowserScope;
  const { features, ua, brands } = readBrowserFacts(scope);
  expect(features).toMatchObject({
    folderPicker: true,
    opfs: true,
    broadcastChannel: false,
    standalone: false,
  });
  expect([ua, brands]).toEqual([FIREFOX, []]);
});

// The limit is 6000 ms: giving up after 800 brings no help, after 20,000 it does. A refusal with a
// known code helps however short it was, and an error with an unknown name and no code doesn't.
test.each([
  [{ path: '/a' }, null, 100, null],
  [null, null, 800, null],
  [null, new DOMException('closed', 'AbortError'), 20_000, 'maybe'],
  [null, Object.assign(new Error('no'), { code: 'BLOCKED_FOLDER' }), 800, 'blocked'],
  [null, new Error('no'), 800, null],
])('help after a pick: %s, %s, %d ms', (result, error, ms, help) => {
  expect(pickHelp(outcomeOf(result, error, ms))).toBe(help);
});

// What the browser tells wins over the renderer, so "arm" stays arm64 beside an Intel name. With
// neither told, arm64 is the answer.
test.each([
  ['arm', 'Intel Iris', 'arm64'],
  ['x86', '', 'x64'],
  ['', 'ANGLE (Apple, Apple M2 Pro)', 'arm64'],
  ['', 'Intel Iris OpenGL Engine', 'x64'],
  ['', '', 'arm64'],
])('a Mac that tells "%s" and "%s"', (told, renderer, arch) => {
  expect(macArch(told, renderer)).toBe(arch);
});
