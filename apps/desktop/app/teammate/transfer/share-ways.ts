// The ways out of the app that a file can take, by what this device can do with it.

export type ShareSurface = 'mac' | 'win' | 'linux' | 'browser' | 'phone';

/**
 * The one list of abilities: the type of the caps is derived from it, and shareWays reads just
 * these keys, so an ability that isn't named here never reaches a test.
 */
const CAPS = [
  'airdrop',
  'messages',
  'mail',
  'emailAttach',
  'copyFile',
  'link',
  'more',
  'webShareFiles',
  'download',
  'phoneSheet',
] as const;

/** Only what is exactly true counts. */
export type ShareCaps = Partial<Record<(typeof CAPS)[number], boolean>>;

type Test = (caps: ShareCaps) => boolean | undefined;

/**
 * The order of the rows is the order of the offer. "as const satisfies" checks the shape yet keeps
 * the literal names, from which ShareWay is made.
 */
const WAYS = {
  mac: [
    ['airdrop', ({ airdrop }) => airdrop],
    ['messages', ({ messages }) => messages],
    ['mail', ({ mail }) => mail],
    ['copy', ({ copyFile }) => copyFile],
    ['link', ({ link }) => link],
    ['emailLink', ({ link, mail }) => link && !mail],
    ['more', ({ more }) => more],
  ],
  win: [
    ['copy', ({ copyFile }) => copyFile],
    ['link', ({ link }) => link],
    ['emailLink', ({ link }) => link],
  ],
  linux: [
    ['email', ({ emailAttach }) => emailAttach],
    ['copy', ({ copyFile }) => copyFile],
    ['link', ({ link }) => link],
    ['emailLink', ({ link, emailAttach }) => link && !emailAttach],
  ],
  browser: [
    ['share', ({ webShareFiles }) => webShareFiles],
    ['download', ({ download }) => download],
    ['link', ({ link }) => link],
    ['emailLink', ({ link }) => link],
  ],
  phone: [
    ['share', ({ phoneSheet, webShareFiles }) => phoneSheet || webShareFiles],
    ['link', ({ link }) => link],
  ],
} as const satisfies Record<ShareSurface, readonly (readonly [string, Test])[]>;

export type ShareWay = (typeof WAYS)[ShareSurface][number][0];

/** In the order in which they are offered. */
export function shareWays(surface: ShareSurface, caps: ShareCaps): ShareWay[] {
  // Missing values and truthy ones such as 1 become false here, so the tests can use plain && and
  // ||. On "mac", { link: true } gives "link" and "emailLink"; with mail: true as well it gives
  // "mail" and "link".
  const able = Object.fromEntries(CAPS.map((cap) => [cap, caps[cap] === true])) as ShareCaps;
  // A surface that isn't known at run time gets an empty list; hasOwn also keeps out inherited
  // names such as "toString".
  const ways: readonly (readonly [ShareWay, Test])[] = Object.hasOwn(WAYS, surface) ? WAYS[surface] : [];
  return ways.filter(([, isOffered]) => isOffered(able)).map(([way]) => way);
}

/**
 * Asks about the file's name and type alone, before its bytes are at hand.
 */
export function canWebShareFile(
  browser: Partial<Pick<Navigator, 'share' | 'canShare'>> | undefined,
  file: { name?: string; type?: string } | null,
): boolean {
  if (!file || typeof browser?.share !== 'function' || typeof browser.canShare !== 'function') return false;
  try {
    // An empty file stands in for the real one. Building it or asking canShare may throw, which
    // counts as a no.
    const sample = new File([], file.name || 'file', { type: file.type || 'application/octet-stream' });
    return browser.canShare({ files: [sample] }) === true;
  } catch {
    return false;
  }
}
