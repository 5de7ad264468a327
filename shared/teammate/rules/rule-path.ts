// Paths of shared folders, in one form: a rule written on Windows, by hand or with "..", still finds its files.

const DRIVE = /^([a-z]):(?:\/|$)/i;

/** The path with plain slashes and without detours; the empty text for whatever is no path. */
export function normalizeSlow(path: unknown): string {
  if (typeof path !== 'string' || path === '') return '';
  const slashed = path.replaceAll('\\', '/');
  const drive = DRIVE.exec(slashed);
  const root = drive
    ? `${drive[1]!.toUpperCase()}:/`
    : slashed.startsWith('//')
      ? '//'
      : slashed.startsWith('/')
        ? '/'
        : '';
  const kept: string[] = [];
  for (const segment of slashed.slice(drive ? 2 : 0).split('/')) {
    if (segment === '' || segment === '.') continue;
    if (segment !== '..') kept.push(segment);
    else if (kept.length > 0 && (root || kept.at(-1) !== '..')) kept.pop();
    else if (!root) kept.push(segment);
  }
  return root + kept.join('/');
}

/** An absolute path without anything to put right. */
const NORMAL = /^\/(?:(?!\.{1,2}(?:\/|$))[^/\\]+(?:\/(?!\.{1,2}(?:\/|$))[^/\\]+)*)?$/;

/** As `normalizeSlow`, at once for paths that are normal already. */
export function normalizeRulePath(path: unknown): string {
  return typeof path === 'string' && NORMAL.test(path) ? path : normalizeSlow(path);
}

export function isWindowsPath(path: unknown): boolean {
  return typeof path === 'string' && (/^[a-z]:(?:[\\/]|$)/i.test(path) || path.startsWith('\\\\'));
}

/** Both normal. A folder contains itself. */
export function contains(folder: string, path: string): boolean {
  return path === folder || path.startsWith(folder.endsWith('/') ? folder : `${folder}/`);
}
