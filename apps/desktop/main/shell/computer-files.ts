// Files of this computer that the app's screens make, copy, move, rename and remove, below the home folder.
import { copyFile, lstat, mkdir, readdir, rename, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { DesktopHost } from '../../platform/host.ts';
import { codeOf } from '../files/atomic-write.ts';
import { answered } from './answers.ts';
import { detectMediaFolder } from './media-folder.ts';
import { validateFsPath, validateOwnItem } from './safe-path.ts';

export interface ComputerFilesOptions {
  /** Folders that the person has tied to the cloud: they may lie outside the home folder. */
  tiedFolders?: () => Promise<string[]>;
}

export function installComputerFiles(host: DesktopHost, { tiedFolders }: ComputerFilesOptions = {}): void {
  // `title` arrives already escaped from `createPage`, so it can go straight into the heading.
  host.handle('fs:createFile', (_from, folder, name) =>
    answered(() => createPage(folder, name, (title) => `<h1>${title}</h1>\n<p>New page content.</p>\n`)),
  );

  host.handle('fs:copyOrMoveFile', (_from, source, destination, mode) =>
    answered(async () => {
      const moves = mode === 'move';
      // A move takes the source away from its place, so it must pass the same check as deleting
      // and renaming. A copy only reads it. Every mode other than 'move' copies.
      const from = await (moves ? validateOwnItem(source) : validateFsPath(source));
      const destPath = await validateFsPath(destination);
      // Neither `rename` nor `copyFile` makes missing folders. Both paths have been checked by
      // now, so a refused one leaves no new folder behind.
      await mkdir(dirname(destPath), { recursive: true });
      await (moves ? rename(from, destPath) : copyFile(from, destPath));
      return { destPath };
    }),
  );

  host.handle('fs:detectMediaFolder', (_from, page) =>
    answered(async () => detectMediaFolder(await validateFsPath(page))),
  );

  // A folder that is refused, missing or unreadable gives an empty list with `success: true`; the
  // screen can't tell it from an empty folder.
  host.handle('fs:listDir', async (_from, folder) => {
    try {
      const path = await validateFsPath(folder);
      const entries = await readdir(path, { withFileTypes: true });
      const files = entries.map((entry) => ({
        name: entry.name,
        isDirectory: entry.isDirectory(),
        path: join(path, entry.name),
      }));
      return { success: true, files };
    } catch {
      return { success: true, files: [] };
    }
  });

  host.handle('fs:deleteItem', (_from, path) =>
    answered(async () => {
      // Without `recursive` a folder could not be removed. As `force` is not set, an item that is
      // already gone gives a failure answer.
      await rm(await validateOwnItem(path), { recursive: true });
      return {};
    }),
  );

  host.handle('fs:renameItem', (_from, path, newName) =>
    answered(async () => {
      const from = await validateOwnItem(path);
      // A slash would turn the rename into a move: 'old/a.html' would land in another folder.
      if (typeof newName !== 'string' || !newName || /[/\0]/.test(newName)) throw new Error('Invalid name');
      const newPath = await validateFsPath(join(dirname(from), newName));
      await moveToFree(from, newPath, 'An item with that name already exists');
      return { newPath };
    }),
  );

  host.handle('fs:moveItem', (_from, source, destinationFolder) =>
    answered(async () => {
      const from = await validateOwnItem(source);
      // The folder is checked first, then the full path with the item's name. Moving an item into
      // the folder where it already lies gives `newPath` equal to `from`, which `moveToFree`
      // refuses as taken.
      const newPath = await validateFsPath(join(await validateFsPath(destinationFolder), basename(from)));
      await moveToFree(from, newPath, 'An item with that name already exists in the destination');
      return { newPath };
    }),
  );

  // A tied folder counts only by its exact path; what lies inside it goes through the usual check.
  // A refused path answers `exists: false` instead of failing, and so does a missing one. `lstat`
  // looks at a link itself, so a link whose target is gone still exists.
  host.handle('fs:exists', async (_from, path) => {
    const tied = (await tiedFolders?.().catch(() => [])) ?? [];
    const place = tied.includes(path as string)
      ? (path as string)
      : await validateFsPath(path).catch(() => null);
    return { exists: place !== null && (await lstat(place).then(Boolean, () => false)) };
  });
}

/** Makes a page that must not exist yet. `body` gets the page's title, ready to stand in HTML. */
export async function createPage(
  folder: unknown,
  name: unknown,
  body: (title: string) => string,
): Promise<{ filePath: string; content: string }> {
  if (typeof name !== 'string' || !name) throw new Error('Invalid name');
  const filePath = await validateFsPath(join(await validateFsPath(folder), name));
  // The title is escaped but the file name is not: 'R&D.html' is written under that name, with the
  // title 'R&amp;D'.
  const title = escaped(name.replace('.html', ''));
  const content = `<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="UTF-8">
<title>${title}</title>
</head>
<body>
${body(title)}</body>
</html>
`;
  try {
    // With 'wx' the disk itself refuses a name that is taken, in the same step as making the file.
    // A separate look beforehand would leave a gap in which another program's file could be
    // overwritten.
    await writeFile(filePath, content, { flag: 'wx' });
  } catch (error) {
    throw codeOf(error) === 'EEXIST' ? new Error('File already exists') : error;
  }
  return { filePath, content };
}

/**
 * The ampersand must go first. Done last, it would escape the results of the other steps: '<'
 * would become '&lt;' and then '&amp;lt;'.
 */
function escaped(text: string): string {
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;');
}

/** Another spelling of the item's own name is free, also where a disk takes both for one. */
async function moveToFree(from: string, to: string, taken: string): Promise<void> {
  // A failed look at `to` means the name is free; a failed look at `from` fails the whole move.
  const [item, there] = await Promise.all([lstat(from), lstat(to).catch(() => null)]);
  // Renaming 'Notes' to 'notes' on a disk that ignores case finds the item itself: same `ino` and
  // `dev` under a different spelling, so it goes ahead. The very same spelling is refused.
  if (there && !(from !== to && there.ino === item.ino && there.dev === item.dev)) throw new Error(taken);
  await rename(from, to);
}
