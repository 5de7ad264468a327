// Tells a window where its downloads have gone, and shows these in their folder: no other file of this computer.
import { basename, isAbsolute } from 'node:path';
import type { Contents, DesktopHost } from '../../platform/host.ts';

/** Gives the function that follows a window's downloads. */
export function installDownloads(host: DesktopHost): (contents: Contents) => void {
  const told = new Set<unknown>();
  host.handle('shell:showDownload', async (_from, path) => {
    if (!told.has(path)) throw new Error('Only finished downloads are shown');
    await host.showInFolder(String(path));
  });
  return (contents) => {
    contents.on('download', ({ file = '' }) => {
      const filePath = isAbsolute(file) ? file : '';
      if (filePath) told.add(filePath);
      contents.send('download:completed', { filePath, fileName: basename(file) });
    });
  };
}
