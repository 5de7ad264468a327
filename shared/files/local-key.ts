// How an item of a workspace folder is addressed and which names it may have. A key is the workspace's slug,
// then folders, then the file ("~local/Notes/plan.html"); a relative path is the same without the slug, and
// the empty text is the workspace itself. What these functions let through can be joined to a folder of this
// computer: no segment is empty, hidden, a step upwards or anything a supported disk refuses.

export const LOCAL_WORKSPACE_SLUG = '~local';

/** No cloud workspace has this id: one that claims it is left out when the identity is bound. */
export const LOCAL_WORKSPACE_ID = 'local';
export const MAX_KEY = 2048;
export const MAX_DEPTH = 40;
/** Disks take 255 bytes; a temporary sibling adds 21 to the name it stands for. */
export const MAX_NAME_BYTES = 200;
/** Composed, a name has no less than a quarter of its signs. */
const MOST_TYPED = 4 * MAX_NAME_BYTES;
/** Half a surrogate pair counts too: disks store another character in its place. */
export const BAD_CHARS = /[\p{Cc}\p{Cs}<>:"/\\|?*]/u;
/** The names of Windows' devices, alone or before an extension. */
export const RESERVED = /^(?:con|prn|aux|nul|com[1-9¹²³]|lpt[1-9¹²³]|conin\$|conout\$) *(?:\.|$)/i;

/** How one workspace names its items. Hidden names are refused but for the few that it shows. */
export interface KeyRules {
  slug: string;
  shownDotNames: readonly string[];
}

export const LOCAL_KEY_RULES: KeyRules = { slug: LOCAL_WORKSPACE_SLUG, shownDotNames: [] };

/** A refused path or name. "outside" marks a path that would lead out of the workspace folder. */
export class LocalPathError extends Error {
  override name = 'LocalPathError';
  readonly code: 'outside' | undefined;

  constructor(message: string, code?: 'outside') {
    super(message);
    this.code = code;
  }
}

/** Whether a key names something in the workspace on this computer. */
export function isLocalPath(key: string): boolean {
  return key === LOCAL_WORKSPACE_SLUG || key.startsWith(`${LOCAL_WORKSPACE_SLUG}/`);
}

/** Why a name is refused, or null for a name that is accepted. */
export function nameProblem(value: unknown, rules = LOCAL_KEY_RULES): string | null {
  if (typeof value !== 'string') return 'not a name';
  // To compose thousands of accents on one letter takes minutes.
  if (value.length > MOST_TYPED) return 'too long';
  const name = value.normalize('NFC');
  if (!name.trim()) return 'empty';
  if (name === '.' || name === '..') return 'dot segment';
  if (name.startsWith('.') && !rules.shownDotNames.includes(name)) return 'starts with a dot';
  if (BAD_CHARS.test(name)) return 'has a character files cannot have';
  if (/[ .]$/.test(name)) return 'ends in a space or a dot';
  if (RESERVED.test(name)) return 'a reserved name';
  if (isTooLong(name)) return 'too long';
  return null;
}

/** The name in its composed form. Throws a `LocalPathError` with the reason for a refused one. */
export function checkName(name: unknown, rules = LOCAL_KEY_RULES): string {
  const problem = nameProblem(name, rules);
  if (problem) throw new LocalPathError(problem);
  return (name as string).normalize('NFC');
}

export function relFromKey(key: unknown, rules = LOCAL_KEY_RULES): string {
  if (typeof key !== 'string') throw new LocalPathError('not a path');
  if (key.length > MAX_KEY) throw new LocalPathError('path too long');
  const path = withoutOuterSlashes(key);
  if (path === rules.slug) return '';
  if (!path.startsWith(`${rules.slug}/`)) throw new LocalPathError('not a local workspace path');
  const segments = path.slice(rules.slug.length + 1).split('/');
  if (segments.length > MAX_DEPTH) throw new LocalPathError('path too deep');
  return segments.map((segment) => checkName(segment, rules)).join('/');
}

export function keyFromRel(rel: string, rules = LOCAL_KEY_RULES): string {
  return rel ? `${rules.slug}/${rel}` : rules.slug;
}

export function childRel(folder: string, name: unknown, rules = LOCAL_KEY_RULES): string {
  const checked = checkName(name, rules);
  return folder ? `${folder}/${checked}` : checked;
}

export function parentRel(rel: string): string {
  return rel.slice(0, Math.max(0, rel.lastIndexOf('/')));
}

export function baseName(rel: string): string {
  return rel.slice(rel.lastIndexOf('/') + 1);
}

/** The last segment of a path of this computer, whichever separator it uses. */
export function basenameOf(path: string): string {
  return path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
}

/** One leading "/" and every trailing one are dropped; a loop, so that a long run of "/" costs one pass. */
function withoutOuterSlashes(key: string): string {
  const start = key.startsWith('/') ? 1 : 0;
  let end = key.length;
  while (end > start && key[end - 1] === '/') end--;
  return key.slice(start, end);
}

/** A UTF-16 unit takes at most three bytes, so most names need no counting. */
function isTooLong(name: string): boolean {
  return name.length * 3 > MAX_NAME_BYTES && new TextEncoder().encode(name).length > MAX_NAME_BYTES;
}
