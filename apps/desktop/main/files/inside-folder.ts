// From a relative path to a path of this computer that surely lies inside a folder: no link is followed, wherever
// it stands on the way and whatever it points to.
import type { Stats } from 'node:fs';
import { lstat, readdir, realpath } from 'node:fs/promises';
import { join } from 'node:path';
import { LocalPathError } from '#shared/files/local-key.ts';
import { codeOf } from './atomic-write.ts';

/** `rel` is a checked relative path. What doesn't exist yet is fine: a new file has to begin somewhere. */
export async function resolveInside(root: string, rel: string): Promise<string> {
  return (await findInside(root, rel)).path;
}

/** The same, together with what is known of the item; `facts` is null when nothing is there. */
export async function findInside(root: string, rel: string): Promise<{ path: string; facts: Stats | null }> {
  let path = await settled(root);
  if (!rel) return { path, facts: await factsOf(path) };
  const segments = rel.split('/');
  const last = segments.pop()!;
  for (const [index, segment] of segments.entries()) {
    const found = await entryAt(path, segment);
    if (!found) return { path: join(path, ...segments.slice(index), last), facts: null };
    if (!found.facts.isDirectory()) throw new LocalPathError('not a file or a folder');
    path = found.path;
  }
  const found = await entryAt(path, last);
  if (!found) return { path: join(path, last), facts: null };
  if (!found.facts.isDirectory() && !found.facts.isFile()) throw new LocalPathError('not a file or a folder');
  return found;
}

/** The folder itself may stand behind a link: the person put it there. */
async function settled(root: string): Promise<string> {
  try {
    return await realpath(root);
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return root;
    throw error;
  }
}

/** An entry under its name, or under another spelling of it. Refuses a link. */
async function entryAt(folder: string, name: string): Promise<{ path: string; facts: Stats } | null> {
  let path = join(folder, name);
  let facts = await factsOf(path);
  if (!facts && /[^\p{ASCII}]/u.test(name)) {
    path = join(folder, await storedName(folder, name));
    facts = await factsOf(path);
  }
  if (facts?.isSymbolicLink()) {
    throw new LocalPathError('links are not followed in the workspace folder', 'outside');
  }
  return facts && { path, facts };
}

/** What came from another system may be stored in decomposed form, which some disks take for another name. */
async function storedName(folder: string, name: string): Promise<string> {
  const names = await readdir(folder).catch(() => []);
  return names.find((stored) => stored.normalize('NFC') === name) ?? name;
}

async function factsOf(path: string): Promise<Stats | null> {
  try {
    return await lstat(path);
  } catch (error) {
    if (codeOf(error) === 'ENOENT') return null;
    throw error;
  }
}
