// From a relative path to a path of this computer that surely lies inside a folder: no link is followed, wherever
// it stands on the way and whatever it points to.
import { lstatSync, readdirSync, realpathSync, type Stats } from 'node:fs';
import { join } from 'node:path';
import { LocalPathError } from '#shared/files/local-key.ts';
import { codeOf } from './atomic-write.ts';

/** What doesn't exist yet is fine: a new file has to begin somewhere. */
export function resolveInside(root: string, rel: string): string {
  return findInside(root, rel).path;
}

export interface FoundItem {
  path: string;
  /** Null when nothing is there. */
  facts: Stats | null;
}

/**
 * Refuses a path with a step upwards, wherever that stands in it. Doesn't wait: a look at a name takes the system a few microseconds, a trip to another thread ten times as many,
 * and there a save would queue behind every long listing.
 */
export function findInside(root: string, rel: string): FoundItem {
  if (STEP.test(rel)) throw new LocalPathError('dot segment', 'outside');
  let path = rootReal(root);
  if (!rel) return { path, facts: factsOf(path) };
  const segments = rel.split('/');
  const last = segments.pop()!;
  for (const [index, segment] of segments.entries()) {
    const found = entryAt(path, segment);
    if (!found.facts) return { path: join(path, ...segments.slice(index), last), facts: null };
    if (!found.facts.isDirectory()) throw new LocalPathError('not a file or a folder');
    path = found.path;
  }
  const found = entryAt(path, last);
  if (found.facts && !found.facts.isDirectory() && !found.facts.isFile()) {
    throw new LocalPathError('not a file or a folder');
  }
  return found;
}

/** "." or ".." between the separators of any system. */
const STEP = /(?:^|[/\\])\.\.?(?:$|[/\\])/;

/** The folder itself may stand behind a link: the person put it there. */
function rootReal(root: string): string {
  try {
    return realpathSync.native(root);
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return root;
    throw error;
  }
}

/** An entry under its name, or under another spelling of it. Refuses a link. */
function entryAt(folder: string, name: string): FoundItem {
  let path = join(folder, name);
  let facts = factsOf(path);
  if (!facts && !ASCII.test(name)) {
    path = join(folder, storedName(folder, name));
    facts = factsOf(path);
  }
  if (facts?.isSymbolicLink()) {
    throw new LocalPathError('links are not followed in the workspace folder', 'outside');
  }
  if (facts && process.platform === 'win32' && isSecondName(folder, name)) {
    throw new LocalPathError('the second name of something else', 'outside');
  }
  return { path, facts };
}

/** Windows also finds ".git" as "GIT~1", and so whatever is hidden. No folder lists such names, but people may write them, too. */
function isSecondName(folder: string, name: string): boolean {
  if (!/~\d/.test(name)) return false;
  const asked = name.normalize('NFC').toLowerCase();
  return !readdirSync(folder).some((stored) => stored.normalize('NFC').toLowerCase() === asked);
}

/** What came from another system may be stored in decomposed form, which some disks take for another name. */
function storedName(folder: string, name: string): string {
  try {
    return readdirSync(folder).find((stored) => stored.normalize('NFC') === name) ?? name;
  } catch {
    return name;
  }
}

/** Without those that no path opens: of names that differ only in how an accent is stored, `entryAt` finds one. */
export function withoutTwins(names: readonly string[]): readonly string[] {
  if (names.every((name) => ASCII.test(name))) return names;
  const composed = new Set(names);
  const taken = new Set<string>();
  return names.filter((name) => {
    const asked = name.normalize('NFC');
    if (asked === name) return true;
    if (composed.has(asked) || taken.has(asked)) return false;
    taken.add(asked);
    return true;
  });
}

const ASCII = /^\p{ASCII}*$/u;

function factsOf(path: string): Stats | null {
  return lstatSync(path, { throwIfNoEntry: false }) ?? null;
}
