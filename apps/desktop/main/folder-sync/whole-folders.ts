// What goes to the trash together. Whoever has deleted a folder elsewhere finds it here as one item, too, not as its files.
import { readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';

/**
 * The files by what goes for them: the outermost folder below `root` that holds nothing else, or the file itself where it
 * would be alone in that.
 */
export async function wholeFolders(root: string, files: readonly string[]): Promise<Map<string, string[]>> {
  const going = new Set(files);
  const judged = new Map<string, Promise<boolean>>();
  const isWhole = (folder: string): Promise<boolean> => {
    const answer = judged.get(folder) ?? holdsOnlyThese(folder).catch(() => false);
    judged.set(folder, answer);
    return answer;
  };
  const holdsOnlyThese = async (folder: string): Promise<boolean> => {
    for (const entry of await readdir(folder, { withFileTypes: true })) {
      if (LEFT_BY_SYSTEMS.has(entry.name)) continue;
      const path = join(folder, entry.name);
      if (!going.has(path) && !(entry.isDirectory() && (await isWhole(path)))) return false;
    }
    return true;
  };
  const items = new Map<string, string[]>();
  for (const file of files) {
    let item = file;
    for (let folder = dirname(file); folder !== root && (await isWhole(folder)); folder = dirname(folder))
      item = folder;
    const held = items.get(item);
    if (held) held.push(file);
    else items.set(item, [file]);
  }
  return new Map([...items].map(([item, held]) => [held.length === 1 ? held[0]! : item, held]));
}

/** File managers put these into every folder that somebody looks at. */
const LEFT_BY_SYSTEMS: ReadonlySet<string> = new Set(['.DS_Store', 'Thumbs.db', 'desktop.ini']);
