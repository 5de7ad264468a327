// What a browser is called among its person's devices, until they name it: "Edge on Windows".

const BROWSERS: [RegExp, string][] = [
  [/Edg\//, 'Edge'],
  [/OPR\//, 'Opera'],
  [/Firefox\//, 'Firefox'],
  [/(?:Chrome|CriOS)\//, 'Chrome'],
  [/Safari\//, 'Safari'],
];
/**
 * The first match wins: an iPhone's text also says "Mac OS X" and an Android's "Linux", so these
 * two stand further down.
 */
const SYSTEMS: [RegExp, string][] = [
  [/iPhone/, 'iPhone'],
  [/iPad/, 'iPad'],
  [/Android/, 'Android'],
  [/Mac OS X|Macintosh/, 'Mac'],
  [/Windows/, 'Windows'],
  [/Linux/, 'Linux'],
];

export function webDeviceName(userAgent: string | undefined): string {
  const text = userAgent ?? '';
  const named = (names: [RegExp, string][]) => names.find(([pattern]) => pattern.test(text))?.[1];
  const system = named(SYSTEMS);
  // Inside the app no browser is named: "LumivexApp/2" with "Android" gives "Android phone", with
  // "iPhone" just "iPhone".
  if (system && /\bLumivexApp\/\d/.test(text)) return system === 'Android' ? 'Android phone' : system;
  const browser = named(BROWSERS) ?? 'Browser';
  return system ? `${browser} on ${system}` : browser;
}
