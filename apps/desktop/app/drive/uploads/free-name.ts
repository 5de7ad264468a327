// A folder never mixes with one that is there already: it gets a free name.
import type { DroppedFiles } from './upload-drop.ts';

export function freeName(wanted: string, taken: readonly string[]): string {
  const names = new Set(taken.map((name) => name.toLowerCase()));
  let free = wanted;
  for (let n = 2; names.has(free.toLowerCase()); n++) free = `${wanted} (${n})`;
  return free;
}

/** The same files, with free names for the folders among them. `taken` are the names where they land. */
export function besideOthers(dropped: DroppedFiles, taken: readonly string[]): DroppedFiles {
  const named = (path: string, isFolder: boolean): string => {
    const [top = '', ...below] = path.split('/');
    return isFolder || below.length > 0 ? [freeName(top, taken), ...below].join('/') : path;
  };
  return {
    ...dropped,
    relPaths: dropped.relPaths.map((path) => named(path, false)),
    emptyFolders: dropped.emptyFolders.map((path) => named(path, true)),
  };
}
