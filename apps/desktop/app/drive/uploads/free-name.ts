// A folder never mixes with one that is there already, or that comes with it: it gets a free name.
import type { DroppedFiles } from './upload-drop.ts';

/** Answers the name that each folder of one upload gets among `taken`. */
export function freeNames(taken: readonly string[]): (wanted: string) => string {
  const used = new Set(taken.map((name) => name.toLowerCase()));
  const given = new Map<string, string>();
  return (wanted) => {
    const known = given.get(wanted);
    if (known !== undefined) return known;
    let free = wanted;
    for (let n = 2; used.has(free.toLowerCase()); n++) free = `${wanted} (${n})`;
    used.add(free.toLowerCase());
    given.set(wanted, free);
    return free;
  };
}

/** The same files, with free names for the folders among them. `taken` are the names where they land. */
export function besideOthers(dropped: DroppedFiles, taken: readonly string[]): DroppedFiles {
  const nameOf = freeNames(taken);
  const named = (path: string, isFolder: boolean): string => {
    const [top = '', ...below] = path.split('/');
    return isFolder || below.length > 0 ? [nameOf(top), ...below].join('/') : path;
  };
  return {
    ...dropped,
    relPaths: dropped.relPaths.map((path) => named(path, false)),
    emptyFolders: dropped.emptyFolders.map((path) => named(path, true)),
  };
}
