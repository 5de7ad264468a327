// Lets the person pick files and folders of this computer for the app.
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { type AppWindow, type DesktopHost, NoWindow, type PathRequest } from '../../platform/host.ts';
import { CANCELED, type Failure, failed } from './answers.ts';
import { scanFolder, scanLocalFolder } from './folder-scan.ts';
import type { PickedFolders } from './picked-folders.ts';

const ALL_FILES = { name: 'All Files', extensions: ['*'] };
const HTML_FILES = { name: 'HTML Files', extensions: ['html', 'htm'] };
const IMAGES = { name: 'Images', extensions: ['jpg', 'jpeg', 'png', 'gif', 'svg', 'webp', 'ico', 'bmp'] };
const VIDEOS = { name: 'Videos', extensions: ['mp4', 'webm', 'ogg', 'mov', 'avi'] };

/**
 * `picked` is filled here by 'local:openFolder' alone. Folders chosen for an import by
 * 'dialog:openFolder' are not added to it.
 */
export function installDialogs(
  host: DesktopHost,
  mainWindow: () => AppWindow | null,
  picked: PickedFolders,
): void {
  /** Hands the picked path on. A folder that can't be scanned fails the call itself. */
  async function pick<T>(request: PathRequest, use: (path: string) => T | Promise<T>): Promise<T | Failure> {
    const over = mainWindow();
    if (!over) return failed('No window');
    let path: string | undefined;
    try {
      // The person may close the dialog without choosing. The list is then empty, `path` stays
      // undefined, and the answer is `CANCELED`, which carries no error text.
      [path] = await host.pickPaths(over, request);
    } catch (error) {
      // The window can go between the check above and the dialog. That gets a failure answer just
      // as a missing window does; other errors reject the call.
      if (error instanceof NoWindow) return failed(error.message);
      throw error;
    }
    return path ? use(path) : CANCELED;
  }
  const file = (filePath: string) => ({ success: true as const, filePath });

  host.handle('dialog:openFile', () =>
    pick({ title: 'Open HTML File', choose: 'file', filters: [HTML_FILES, ALL_FILES] }, file),
  );
  host.handle('dialog:saveFile', (_from, defaultPath) => {
    // An empty or missing path would give the dialog no name to start with.
    const start = typeof defaultPath === 'string' && defaultPath ? defaultPath : 'untitled.html';
    return pick({ title: 'Save HTML File', choose: 'save', filters: [HTML_FILES, ALL_FILES], start }, file);
  });
  host.handle('dialog:browseMedia', () =>
    pick({ title: 'Select Media File', choose: 'file', filters: [IMAGES, VIDEOS, ALL_FILES] }, file),
  );
  host.handle('dialog:openFolder', () =>
    pick({ title: 'Import File or Folder', choose: 'either', filters: [ALL_FILES] }, async (path) => {
      // `stat` follows links, so a link to a folder is scanned as a folder. `isFile` tells the
      // screen which of the two answers it got.
      if (!(await stat(path)).isDirectory()) return { ...file(path), isFile: true };
      return { success: true, folderPath: path, tree: await scanFolder(path), isFile: false };
    }),
  );
  host.handle('local:openFolder', () =>
    pick({ title: 'Open Local Folder', choose: 'folder' }, async (folderPath) => {
      // Added before the scan, so the folder counts as picked even when scanning it fails.
      picked.add(folderPath);
      const tree = await scanLocalFolder(folderPath);
      return { success: true, folderPath, tree, folderName: basename(folderPath) };
    }),
  );
}
